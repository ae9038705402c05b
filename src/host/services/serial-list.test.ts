/*
 * Tests the two sources of ports that need no hardware: the Linux list, read from a small
 * imitation of the kernel's folders in a temporary folder, and the ports that the user names in a
 * setting.
 */
import { mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, it } from 'vitest';
import { listLinuxPorts, listNamedPorts } from './serial-list';

it('lists the serial ports that the machine really has, with the details of their USB devices', async () => {
  const root = await mkdtemp(path.join(tmpdir(), 'talvane-'));
  const files = {
    'devices/usb1/1-4/idVendor': '0403\n',
    'devices/usb1/1-4/idProduct': '6001\n',
    'devices/usb1/1-4/product': 'FT232R USB UART\n',
    'devices/usb1/1-4/serial': 'A50285BI\n',
    'devices/usb1/1-4/1-4:1.0/ttyUSB0/port_number': '0\n',
    'devices/serial8250/uevent': '',
    'tty/ttyUSB0/dev': '188:0\n',
    'tty/ttyS0/type': '4\n',
    'tty/ttyS1/type': '0\n', // the kernel has an entry for this port, but the machine doesn't have the port
    'tty/tty1/dev': '4:1\n', // a console
  };
  for (const [file, text] of Object.entries(files)) {
    await mkdir(path.join(root, path.dirname(file)), { recursive: true });
    await writeFile(path.join(root, file), text);
  }
  // The link is resolved from tty/ttyUSB0, so "../../" leads to the temporary root. From the real
  // folder, the search for idVendor climbs two levels, past 1-4:1.0 to 1-4, where the details of
  // the USB device are.
  await symlink('../../devices/usb1/1-4/1-4:1.0/ttyUSB0', path.join(root, 'tty/ttyUSB0/device'));
  await symlink('../../devices/serial8250', path.join(root, 'tty/ttyS0/device'));
  // This port has a device like ttyS0, so its type 0 is what excludes it. The console tty1 is left
  // out because it has no device link.
  await symlink('../../devices/serial8250', path.join(root, 'tty/ttyS1/device'));

  const ports = await listLinuxPorts(path.join(root, 'tty'));
  // The order of a folder's entries is not guaranteed, so the ports are sorted before they are
  // compared.
  expect(ports.toSorted((first, second) => first.portId.localeCompare(second.portId))).toEqual([
    { portId: '/dev/ttyS0', portName: 'ttyS0' },
    {
      portId: '/dev/ttyUSB0',
      portName: 'ttyUSB0',
      displayName: 'FT232R USB UART',
      serialNumber: 'A50285BI',
      usbVendorId: 0x0403,
      usbProductId: 0x6001,
    },
  ]);
  expect(await listLinuxPorts(path.join(root, 'missing'))).toEqual([]);
  await rm(root, { recursive: true });
});

it('adds the ports that the user names, except for missing files on systems where ports are files', () => {
  const portIds = (platform: NodeJS.Platform) =>
    listNamedPorts('COM7, /dev/null,', platform).map(({ portId }) => portId);
  // The trailing comma yields an empty name, which is dropped on both systems. COM7 stays on
  // Windows without a check, but on Linux it would have to exist as a file.
  expect(portIds('win32')).toEqual(['COM7', '/dev/null']);
  expect(portIds('linux')).toEqual(['/dev/null']);
});
