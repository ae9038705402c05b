import { defineRecord } from '../define-record';
import { bit, cached, f32, flags, fromOffsetOfData } from '../layout';
import { axes } from './axes';
import { TalvaneRecord } from './talvane-record';

/** One sample of the inertial measurement unit. */
export class ImuData extends defineRecord(
  TalvaneRecord,
  { className: 'ImuData', validIds: [130], idLabels: { 130: 'IMU' } },
  {
    status: cached(
      flags(12, {
        isValid: bit(0, 'Indicates if IMU data is valid or not.'),
        hasChecksumError: bit(15, 'Checksum error on SPI read'),
        hasDataPathOverrun: bit(17, 'Data path is overrun [DIAG_STAT 1]'),
        hasFlashUpdateFailure: bit(18, 'Flash memory update failure. A 1 indicates error [DIAG_STAT 2]'),
        hasSpiComError: bit(19, 'SPI communication error. A 1 indicates error [DIAG_STAT 3]'),
        hasLowVoltage: bit(
          20,
          'Standby mode. A 1 indicates insufficient voltage. The IMU will restart when when VDD>2.8V for 250ms. [DIAG_STAT 4]',
        ),
        hasSensorFailure: bit(
          21,
          'Sensor failure. A 1 indicates a failure in at least one sensor after self test. [DIAG_STAT 5]',
        ),
        hasMemoryFailure: bit(
          22,
          'Memory failure. A 1 indicates a failure in flash memory of IMU [DIAG_STAT 6]',
        ),
        hasClockError: bit(23, 'Clock synchronization error [DIAG_STAT 7]'),
        hasGyro1Failure: bit(
          24,
          'Gyroscope 1 failure. A 1 indicates failure of gyroscope 1 after self test. [DIAG_STAT 8]',
        ),
        hasGyro2Failure: bit(
          25,
          'Gyroscope 2 failure. A 1 indicates failure of gyroscope 2 after self test. [DIAG_STAT 9]',
        ),
        hasAccelerometerFailure: bit(
          26,
          'Accelerometer failure. A 1 indicates failure of accelerometer after self test. [DIAG_STAT 10]',
        ),
      }),
    ),
    ...fromOffsetOfData({
      accelerometer: axes(0, { level: 'basic', unit: 'm/s^2' }),
      gyro: axes(12, { level: 'basic', unit: 'rad/s' }),
      temperature: f32(24, { unit: '°C', description: 'Temperature in IMU' }),
    }),
  },
) {}
