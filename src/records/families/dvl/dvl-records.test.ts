/*
 * Builds records from numbers at given offsets and checks the values read from them, for the two
 * track ids, the altimeter and the depth record. The first three share the bytes and the expected
 * values of the common fields.
 */
import { recordData } from '../../../../tests/records/record-data';
import { testRecord } from '../../../../tests/records/record-tests';
import { DF30AltimeterData } from './altimeter-data';
import { DF21BottomTrack } from './bottom-track';
import { FastPressureDataDF41 } from './fast-pressure-data';

/**
 * The 1234 at byte 12 counts units of 100 µs, so it gives 123 ms and 400 µs. The error word has
 * bits 5 and 15 set. The status word has 2, for break, in its top four bits; of bits 0 to 27 just
 * 1 and 21 are zero.
 */
const fixed = {
  u8: { 0: [3, 36], 6: [124, 0, 1, 2, 3, 4] },
  u16: { 12: 1234, 14: 4 },
  u32: { 2: 300_123, 16: 0x8020, 20: 0x2fff_ffff & ~0b10 & ~(1 << 21) },
};
const commonValues = {
  serialNumber: 300_123,
  dateTime: new Date(Date.UTC(2024, 0, 1, 2, 3, 4, 123)),
  microSeconds: 400,
  numBeams: 4,
  error: { sensorReadFailure: true, tagErrorBeam1InPhase: false, tagErrorBeam4QuadraturePhase: true },
  soundSpeed: 1482.5,
  temperature: -1.25,
  pressure: 5.25,
};
const capacity = {
  less3Capacity: true,
  less6Capacity: false,
  less12Capacity: true,
  previousWakeupState: 'Break',
};

/**
 * Must follow the order of the layout, because the numbers are written without gaps from byte 36.
 */
const trackMembers = [
  ...['velocityBeam', 'distanceBeam', 'fomBeam', 'dt1Beam', 'dt2Beam', 'timeVelBeam'].flatMap((name) =>
    ['1', '2', '3', '4'].map((beam) => name + beam),
  ),
  ...['velocity', 'fom', 'dt1', 'dt2', 'timeVel'].flatMap((name) =>
    ['X', 'Y', 'Z1', 'Z2'].map((axis) => name + axis),
  ),
];
/**
 * Quarters are exact in 32-bit floats, and each of the 44 members gets a different number, so
 * swapped offsets would show.
 */
const trackNumbers = trackMembers.map((_, index) => index - 32.75);

for (const [id, label] of [
  [27, 'Bottom Track'],
  [29, 'Water Track'],
] as const) {
  testRecord(DF21BottomTrack, {
    id,
    label,
    columns: 98,
    data: recordData(212, { ...fixed, f32: { 24: [1482.5, -1.25, 5.25, ...trackNumbers] } }),
    values: {
      ...commonValues,
      status: {
        ...capacity,
        beam1VelocityValid: true,
        beam2VelocityValid: false,
        beam3VelocityValid: true,
        z2FomValid: true,
      },
      ...Object.fromEntries(trackMembers.map((name, index) => [name, trackNumbers[index]])),
    },
  });
}

// The two bytes of 0xff must give 65535, which shows that the quality is read without a sign.
testRecord(DF30AltimeterData, {
  id: 33,
  label: 'Altimeter',
  columns: 36,
  data: recordData(42, { ...fixed, f32: { 24: [1482.5, -1.25, 5.25, 12.5] } })
    .with(40, 0xff)
    .with(41, 0xff),
  values: { ...commonValues, status: capacity, altimeterDistance: 12.5, altimeterQuality: 65_535 },
});

testRecord(FastPressureDataDF41, {
  id: 65,
  label: 'DF41 FastPressureData',
  columns: 1,
  data: recordData(4, { f32: { 0: 50.25 } }),
  values: { depth: 50.25 },
});
