import { defineRecord } from '../define-record';
import { bit, cached, f32, flags, fromOffsetOfData, matrix } from '../layout';
import { axes } from './axes';
import { TalvaneRecord } from './talvane-record';

/** Progress of the compass calibration that runs on the instrument. */
export class FieldCalibrationData extends defineRecord(
  TalvaneRecord,
  { className: 'FieldCalibrationData', validIds: [139], idLabels: { 139: 'Field Calibration' } },
  {
    status: cached(flags(12, { pointUsedInEstimation: bit(0, '') })),
    ...fromOffsetOfData({
      hardIron: axes(0, { unit: 'gauss' }),
      softIronMatrix: matrix(12, [3, 3], f32(0), 'A 3x3 soft iron matrix (s_axis) in row-major order.'),
      newPoint: axes(48, {}, ['', '', '']),
      fom: f32(60, 'Figure of merit.'),
      coverage: f32(64, ''),
    }),
  },
) {}
