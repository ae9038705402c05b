/*
 * Describes an echogram as a profiler status record with its own cell count and frequency,
 * followed at offsetOfData by one amplitude for each cell.
 */
import { defineRecord } from '../../define-record';
import { fromOffsetOfData, i16, list, u16 } from '../../layout';
import { ProfilerStatusRecord } from '../shared/profiler-status-record';

/** One echogram. */
export class EchosounderDataV3 extends defineRecord(
  ProfilerStatusRecord,
  { className: 'EchosounderDataV3', validIds: [28], idLabels: { 28: 'Echo Sounder' } },
  {
    numberOfCells: u16(30, { level: 'basic', name: 'nCells', description: 'Number of echosounder cells' }),
    // Uses the bytes of the ambiguity velocity, which an echogram does not have.
    echosounderFrequency: u16(52, {
      times: 100,
      level: 'basic',
      unit: 'Hz',
      description: 'Echosounder frequency',
    }),
    ...fromOffsetOfData({
      echosounderData: list(
        0,
        (record: { readonly numberOfCells: number }) => record.numberOfCells,
        i16(0, { times: 0.01 }),
        {
          level: 'basic',
          unit: 'dB',
          description: ['Amplitude of each cell', 'Each stored increment represents 0.01 dB.'],
          // Start, step and count of the distance axis: the first cell is placed at the blanking
          // distance and the next ones a cell size apart. Blanking and cell size are inherited,
          // while the count is the one declared above.
          storage: (record: Readonly<Record<'blanking' | 'cellSize' | 'numberOfCells', number>>) => ({
            lastDimStartStepCount: [record.blanking, record.cellSize, record.numberOfCells],
          }),
        },
      ),
    }),
  },
) {}
