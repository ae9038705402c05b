/*
 * Extends the common bottom track record with figures of merit and AHRS values. The configuration
 * group is declared again so that bits 9 and 10 join the shared flags. The new blocks start at
 * beamBlocksEnd, which puts them after velocity and distance, and each is read if its flag is set.
 */
import { defineRecord } from '../../define-record';
import { bit, blocks, cached, group, list, optional, u16 } from '../../layout';
import { ahrsBlock } from '../shared/ahrs-block';
import { beams } from '../shared/profile';
import { BottomTrackRecordBase, beamBlocksEnd, perBeam, sensorsAndBlocks } from './bottom-track-base';

/**
 * Holds just the two flags added here, which is as much of the record as the predicates below
 * need.
 */
interface Contents {
  readonly configuration: Readonly<Record<'hasFigureOfMeritData' | 'hasAhrsData', boolean>>;
}

/** Velocity over the seabed, with the instrument's attitude. */
export class DF20BottomTrackV1 extends defineRecord(
  BottomTrackRecordBase,
  { className: 'DF20BottomTrackV1', validIds: [23], version: 1, idLabels: { 23: 'Bottom Track' } },
  {
    configuration: cached(
      group(2, {
        ...sensorsAndBlocks,
        hasFigureOfMeritData: bit(9, 'Figure of merit data included'),
        hasAhrsData: bit(10, 'AHRS data included'),
      }),
    ),
    ...blocks(beamBlocksEnd, {
      figureOfMeritData: optional(
        (record: Contents) => record.configuration.hasFigureOfMeritData,
        list(0, beams, u16(0), {
          level: 'basic',
          description: 'Figure of merit of each beam',
          storage: perBeam,
        }),
      ),
      ahrsData: optional(
        (record: Contents) => record.configuration.hasAhrsData,
        group(0, ahrsBlock, { level: 'basic' }),
      ),
    }).fields,
  },
) {}
