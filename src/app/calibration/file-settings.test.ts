/*
 * Checks that a configuration text is read by field position, including a quoted comma, and that
 * unreadable values such as M13=x become 0.
 */
import { expect, it } from 'vitest';
import { ironOf, parseFileSettings } from './file-settings';

it('reads the settings from the file, and 0 for missing values', () => {
  const lines = [
    'ID,STR="Talvane 1000, port",SN=300000',
    'GETINST,TYPE="NAV",ROTXY=45,ROTYZ=1.5,ROTXZ=-2,LED="ON"',
    'GETMAGCAL,HX=0.1,HY=-0.2,HZ=0.3,M11=1.1,M12=0.1,M13=x,M21=0.2,M22=1,M23=0,M31=0,M32=0,M33=0.9',
  ];
  expect(parseFileSettings(lines.join('\r\n'))).toEqual({
    instrumentName: 'Talvane 1000, port',
    serialNumber: 300000,
    rotXY: 45,
    rotYZ: 1.5,
    rotXZ: -2,
    iron: ironOf([0.1, -0.2, 0.3], [1.1, 0.1, 0, 0.2, 1, 0, 0, 0, 0.9]),
  });
  // Only the ID line is left, so the matrix becomes nine zeros and not the identity.
  const { iron, rotXY } = parseFileSettings(lines[0]);
  expect([iron, rotXY]).toEqual([ironOf([0, 0, 0], Array(9).fill(0)), 0]);
});
