import type { PlainRecord } from '../../../device';
import { columns6, row, type CardRow, type CardSection } from '../../shared/card/rows';

type Attitude = PlainRecord<'AhrsDataV2'>['ahrsData'];

export const eulerRows = ({ heading, pitch, roll }: Attitude): CardRow[] => [
  row('Heading', heading, 1, '°'),
  row('Pitch', pitch, 1, '°'),
  row('Roll', roll, 1, '°'),
];

export const quaternionRows = (attitude: Attitude): CardRow[] => [
  row('Quaternion W', attitude.quaternionW, 4),
  row('Quaternion X', attitude.quaternionX, 4),
  row('Quaternion Y', attitude.quaternionY, 4),
  row('Quaternion Z', attitude.quaternionZ, 4),
];

export const qualityRows = ({ fomAhrs, fomFc1 }: { fomAhrs: number; fomFc1: number }): CardRow[] => [
  row('Quality of AHRS', fomAhrs, 4, undefined, { description: 'Figure of Merit. 0 if not running' }),
  row('Quality of fieldcal', fomFc1, 4, undefined, {
    description: 'Outputs 0 if hard iron is not estimated',
  }),
];

export const rotationSection = ({ rotationMatrix }: Attitude): CardSection => ({
  title: 'Rotation matrix',
  advancedRows: rotationMatrix.map((line) => row('', line, 3, undefined, columns6)),
});
