import { expect, test } from 'vitest';
import { instrumentTree, type TreeNode } from './instrument-tree';

function outline(nodes: TreeNode[], indent = ''): string[] {
  return nodes.flatMap(({ label, children = [] }) => [indent + label, ...outline(children, `${indent}  `)]);
}

test('unknown values are shown as missing', () => {
  const tree = instrumentTree({
    fwVersion: { fwString: '5.0.0', fwDvlVersion: 0 },
    connectionInterface: 'SERIAL',
  });
  expect(outline(tree)).toEqual([
    'Firmware',
    '  Version: 5.0.0',
    '  DVL: 0_- - -',
    '  Boot loader: - - -',
    '  FPGA: - - -',
    'Hardware',
    '  Analog: - - -',
    '  Digital: - - -',
    '  Interface: SERIAL',
  ]);
});

test('contains every setting, with unique ids', () => {
  const config = {
    ahrs: { dataStream: 'ON', mode: 0, isFixed: false, hardIron: [1, 2, 3], nothing: null },
    imu: { dataStream: 'ON' },
  };
  const [settings] = instrumentTree({ connectionInterface: 'NETWORK', config }).slice(-1);
  expect(outline([settings])).toEqual([
    'Config',
    '  ahrs',
    '    dataStream: ON',
    '    mode: 0',
    '    isFixed: false',
    '    hardIron',
    '      <ARRAY>',
    '  imu',
    '    dataStream: ON',
  ]);
  const [ahrs, imu] = settings.children!;
  expect(ahrs.children![0].id).not.toBe(imu.children![0].id);
});
