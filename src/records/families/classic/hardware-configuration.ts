/*
 * Declares the layout of the hardware configuration, with offsets counted from the first byte
 * after the record header. The abstract class holds the common members, and the concrete one adds
 * the id, the fixed length and the members that differ. Some members deliberately read the same
 * bytes, such as `configRaw` and `config`, or different bits of one word.
 */
import { defineRecord, withFields } from '../../define-record';
import { bit, bits, cached, group, i16, omitFromObject, rawBytes, text, u16, u8 } from '../../layout';
import { ClassicRecord } from './classic-record';

/**
 * Shared by `ctdPower` and `foobar`, which both read bits 1-2 of the status and thus give the same
 * text. The fourth code, 3, has no entry and falls back to '5V'.
 */
const ctdPower = { texts: ['5V', 'BATT', '12V'], otherText: '5V' };

/**
 * Used as it is by the concrete class, and with further lines by the abstract one.
 */
const hardwareRevisions = [
  'PIC code version number',
  'Old:\tRev A0 = 00',
  'Rev A1 = 01',
  'Rev B1 = 11',
  'Rev B4 = 14',
  'Rev C1 = 21',
];

/** Description of the instrument's electronics. */
export abstract class HardwareConfigurationRecord extends withFields(ClassicRecord, {
  acSerialNo: text(0, 8, 'Instrument type and serial number'),
  gravikSerialNo: u16(8, 'Gravik serial number'),
  gravikFWversion: text(10, 4, 'gravik firmware version'),
  configRaw: omitFromObject(rawBytes(14, 2, 'Head configuration raw byte array')),
  config: group(14, {
    recorderInstalled: bit(0, 'Recorder installed'),
    compassInstalled: bit(1, 'Compass installed'),
    newCompass: bit(2, 'New compass'),
    immInstalled: bit(3, 'IMM installed'),
    gravikInstalled: bit(4, 'Gravik installed'),
    gravikHwVersion: bits(6, 3, 'Gravik HW version: 0-15'),
    sdWriteProtected: bit(9, 'SD status: SD card write protected'),
    sdInserted: bit(10, 'SD card inserted (0=no,1=yes)'),
    sdReady: bit(11, 'SD card ready (0=no,1=yes)'),
    sdType: bits(12, 1, { texts: ['SD', 'SDHC'], type: 'Bit', description: 'SD card type (1-SDHC, 0-SD)' }),
    sdSupported: bit(13, 'SD card supported'),
    imuModel: bit(14, 'IMU model 3DM-CV5-25 installed'),
  }),
  anaIn1A1: u16(16, 'analog input #1 calibration a1'),
  picVersion: u16(18, 'PIC code version number'),
  hwRevision: u16(20, [
    ...hardwareRevisions,
    'Dravonel: 4 bit:',
    'Rev - = 0000',
    'Rev A = 0001',
    'Rev B = 0010',
    'Rev C = 0011',
  ]),
  recSize: u16(22, { times: 65_536, description: 'Recorder size' }),
  status: cached(
    group(
      24,
      {
        velocityRange: bits(0, 1, {
          texts: ['normal', 'high'],
          type: 'Bit',
          description: ['Velocity range.', '0=normal, 1=high velocity range'],
        }),
        ctdPower: bits(1, 2, {
          ...ctdPower,
          description: ['bit 1-2 (2 bits): CTD power.', '00=5V, 01=BATT, 10=12V'],
        }),
        enableAnalogInputCalibration: bit(3, ['Analog input calibration', '0=disable, 1=enable']),
        foobar: bits(1, 2, { ...ctdPower, description: 'SD recorder size 4 MSB' }),
      },
      { bytes: 2 },
    ),
  ),
  fWid: u16(26, {
    texts: { 0x4321: 'AST', 0x6767: 'HR', 0x5678: 'VM&UVRA', 0x89ab: 'AST&WAVE', 0xc7a4: 'AST&ICE' },
    otherText: 'UNKNOWN',
    description: [
      'Firmware id',
      '0x4321: AST firmware',
      '0x6767: HR firmware',
      '0x5678: VM UVRA firmware',
      '0x89ab: AST & Wave processing firmware',
      '0xc7a4: AST & Ice processing firmware',
    ],
  }),
  syncDataOutput: u8(30, { unit: 's', description: 'sync high before data output (seconds)' }),
  syncPowerDown: u8(31, { unit: 's', description: 'delay powerdown after data output (seconds)' }),
  anaIn2A0: i16(32, { unit: 's', description: 'delay powerdown after data output (seconds)' }),
  serialDelay: u16(34, {
    // Keeps the low 12 bits, so the delay is at most 4095: a stored 0x23f1 gives 0x3f1 = 1009.
    // `serialResends` does the opposite with its word and keeps the top four bits: 0xa000 gives
    // 10.
    convert: (stored) => stored & 0xfff,
    unit: 'ms',
    description: 'serial delay (Rx/Tx command respons) (msec)',
  }),
  serialResends: u16(36, { convert: (stored) => stored >> 12, unit: 'ms', description: 'number of resends' }),
  fwVersion: text(38, 4, 'firmware version'),
}) {}

/**
 * Redeclares `hwRevision` at the same offset, so only its description changes. The fixed length of
 * 48 is the 4-byte header, 42 bytes of data, which end with the four characters of `fwVersion` at
 * 38, and the 2-byte checksum.
 */
export class HardwareConfigurationDefault extends defineRecord(
  HardwareConfigurationRecord,
  {
    className: 'HardwareConfigurationDefault',
    validIds: [5],
    validStructSize: 48,
    idLabels: { 5: 'Hardware Configuration' },
  },
  {
    hwRevision: u16(20, hardwareRevisions),
    anaIn1A0: i16(28, 'analog input #1 calibration a0'),
    // The instrument stores both values in the same word.
    anaIn2A1: i16(28, 'analog input #2 calibration a0'),
  },
) {}
