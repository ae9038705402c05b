/*
 * Maps the names of this family's record classes to the classes, including those it shares with
 * other families.
 */
import { StringData } from '../../string-data';
import type { RecordClassMap } from '../../types';
import { VelocityDataV3 } from '../shared/velocity-data';
import { SpectrumDataV3 } from '../shared/spectrum-data';
import { WaveData } from '../shared/wave-data';
import { DF20BottomTrackV1 } from './bottom-track-v1';
import { DF20BottomTrackV9 } from './bottom-track-v9';
import { EchosounderDataV3 } from './echosounder-data';
import { EchosounderRawData } from './echosounder-raw-data';

/**
 * The satisfies check keeps each entry's exact class type. Both bottom track classes declare id 23
 * and differ in their version.
 */
export const halvestraDataTypes = {
  DF20BottomTrackV1,
  DF20BottomTrackV9,
  EchosounderDataV3,
  EchosounderRawData,
  SpectrumDataV3,
  StringData,
  VelocityDataV3,
  WaveData,
} as const satisfies RecordClassMap;
