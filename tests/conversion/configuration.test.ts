import { expect, it } from 'vitest';
import { readCalibrationFile } from '../../src/calibration';
import { readConfiguration, scan } from '../../src/conversion';
import { buildImu, buildMagnetometer, buildText, withWrongDataChecksum } from '../instrument/records';

const data = [buildImu(), buildMagnetometer()];
const tag = buildText('TAG,NAME="ID, wreck"');
const word = buildText('IDLE, waiting for the crane');
const configuration = (serialNumber: number) => `ID,STR="Port, aft",SN=${serialNumber}\r\nGETINST,ROTXY=1`;
const edited = '# by Ann\r\nID,SN=1';

it.each([
  ['only tags', [...data, tag, word], '', ''],
  ['a tag before the configuration', [tag, ...data, buildText(configuration(1))], configuration(1)],
  ['an edited one that begins otherwise', [buildText(edited), ...data, tag], edited],
  [
    'one that begins with the clock',
    [...data, buildText('\u0010GETCLOCKSTR,TIME="now"')],
    'GETCLOCKSTR,TIME="now"',
  ],
  [
    'a damaged one before a sound one',
    [withWrongDataChecksum(buildText(configuration(1))), ...data, buildText(configuration(2)), tag],
    configuration(2),
  ],
  [
    'two recordings that were joined',
    [buildText(configuration(1)), ...data, buildText(configuration(2)), ...data, tag],
    configuration(1),
    configuration(2),
  ],
])(
  'editor, converter and calibration agree on a recording with %s',
  async (_what, records, first, last = first) => {
    const file = new Blob([Buffer.concat(records)]);
    const { text } = await readConfiguration(file);
    expect(text).toBe(first && `${first}\r\n`);
    expect((await scan({ files: [file] })).stringData).toBe(first);
    expect((await readCalibrationFile(file)).samples.stringConfig.replace('\u0010', '')).toBe(last);
  },
);
