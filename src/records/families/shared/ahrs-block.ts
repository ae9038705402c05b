import { f32, matrix } from '../../layout';

/** The attitude block of some records: 64 bytes. */
export const ahrsBlock = {
  rotationMatrix: matrix(0, [3, 3], f32(0), {
    description: 'AHRS Rotation Matrix [3x3]',
    storage: { dimensions: ['time', 'output', 'input'] },
  }),
  quaternionW: f32(36, 'W quaternion'),
  quaternionX: f32(40, 'X quaternion'),
  quaternionY: f32(44, 'Y quaternion'),
  quaternionZ: f32(48, 'Z quaternion'),
  gyroX: f32(52, { unit: 'deg/s', description: 'Gyro in X direction in degrees pr second' }),
  gyroY: f32(56, { unit: 'deg/s', description: 'Gyro in Y direction in degrees pr second' }),
  gyroZ: f32(60, { unit: 'deg/s', description: 'Gyro in Z direction in degrees pr second' }),
};
