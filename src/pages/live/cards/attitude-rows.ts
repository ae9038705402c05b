import type { PlainRecord } from '../../../device';
import { width6ch, row, type CardRow, type CardSection } from '../../shared/card/rows';

type Attitude = PlainRecord<'AhrsDataV2'>['ahrsData'];

export const eulerRows = ({ heading, pitch, roll }: Attitude): CardRow[] => [
  row('Heading', heading, { digits: 1, unit: '°' }),
  row('Pitch', pitch, { digits: 1, unit: '°' }),
  row('Roll', roll, { digits: 1, unit: '°' }),
];

export const quaternionRows = (attitude: Attitude): CardRow[] => [
  row('Quaternion W', attitude.quaternionW, { digits: 4 }),
  row('Quaternion X', attitude.quaternionX, { digits: 4 }),
  row('Quaternion Y', attitude.quaternionY, { digits: 4 }),
  row('Quaternion Z', attitude.quaternionZ, { digits: 4 }),
];

export const qualityRows = ({ fomAhrs, fomFc1 }: { fomAhrs: number; fomFc1: number }): CardRow[] => [
  row('Quality of AHRS', fomAhrs, { digits: 4, description: 'Figure of Merit. 0 if not running' }),
  row('Quality of fieldcal', fomFc1, { digits: 4, description: 'Outputs 0 if hard iron is not estimated' }),
];

export const rotationSection = ({ rotationMatrix }: Attitude): CardSection => ({
  title: 'Rotation matrix',
  advancedRows: rotationMatrix.map((line) => row('', line, { digits: 3, ...width6ch })),
});
