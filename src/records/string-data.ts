import { parseConfigText } from './config-text';
import { defineRecord } from './define-record';
import { HeaderedRecord } from './headered-record';
import { text } from './layout';
import type { SensorConfigTree } from './types';

/** A text from the instrument: its configuration, a sentence or a comment. All families have this record. */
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
