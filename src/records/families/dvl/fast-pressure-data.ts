import { defineRecord } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import { f32 } from '../../layout';

/** Contains only a depth. Position records have the same id, but are longer. */
export class FastPressureDataDF41 extends defineRecord(
  HeaderedRecord,
  {
    className: 'FastPressureDataDF41',
    validIds: [65],
    validDataSize: 4,
    idLabels: { 65: 'DF41 FastPressureData' },
  },
  { depth: f32(0, { level: 'basic', unit: 'm', description: 'Depth below the surface' }) },
) {}
