import { StringData } from '../../string-data';
import type { RecordClassMap } from '../../types';
import { CurrentProfileDataV7 } from '../shared/current-profile-data';
import { VelocityDataV3 } from '../shared/velocity-data';
import { KorvelDataFormat8 } from '../bexlin2/korvel-data-format-8';
import { DF30AltimeterData } from '../dvl/altimeter-data';
import { DF21BottomTrack } from '../dvl/bottom-track';
import { DF20BottomTrackV1 } from '../halvestra/bottom-track-v1';
import { DF20BottomTrackV9 } from '../halvestra/bottom-track-v9';
import { EchosounderDataV3 } from '../halvestra/echosounder-data';
import { EchosounderRawData } from '../halvestra/echosounder-raw-data';
import { SpectrumDataV3 } from '../shared/spectrum-data';
import { WaveData } from '../shared/wave-data';
import { GnssData } from '../shared/gnss-data';

/** One class for each kind of record of the profilers' common platform. */
export const allProfilerDataTypes = {
  CurrentProfileDataV7,
  DF20BottomTrackV1,
  DF20BottomTrackV9,
  DF21BottomTrack,
  DF30AltimeterData,
  EchosounderDataV3,
  EchosounderRawData,
  GnssData,
  KorvelDataFormat8,
  SpectrumDataV3,
  StringData,
  VelocityDataV3,
  WaveData,
} as const satisfies RecordClassMap;
