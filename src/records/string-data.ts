import { parseConfigText } from './config-text';
import { defineRecord } from './define-record';
import { HeaderedRecord } from './headered-record';
import { text } from './layout';
import type { SensorConfigTree } from './types';

/** The instrument's text output as a record: its configuration, a sentence, a comment. Every family has it. */
export class StringData extends defineRecord(
  HeaderedRecord,
  { className: 'StringData', validIds: [160], idLabels: { 160: 'String Data' } },
  {
    string: text(0, (record: { readonly dataSize: number }) => record.dataSize, {
      level: 'basic',
      description: 'String data record.',
    }),
  },
) {
  get sensorConfigTree(): SensorConfigTree | undefined {
    return parseConfigText(this.string);
  }
}
