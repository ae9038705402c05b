import { existsSync } from 'node:fs';
import { readFile, readdir, realpath } from 'node:fs/promises';
import path from 'node:path';
import type { SerialPortEntry, SerialPortInfo } from '../bridge-types';

/** The id of a port is its path, so a port that was chosen once is found again. */
export type ListedPort = SerialPortEntry & SerialPortInfo;

export async function listSerialPorts(): Promise<ListedPort[]> {
  const ports = process.platform === 'linux' ? await listLinuxPorts() : await listOtherPorts();
  const listed = new Set(ports.map(({ portId }) => portId));
  return [...ports, ...listNamedPorts().filter(({ portId }) => !listed.has(portId))];
}

/** No system lists pseudo-terminals and other virtual ports, so the user can name them in a setting. */
export function listNamedPorts(
  names = process.env.TALVANE_SERIAL_PORTS ?? '',
  platform = process.platform,
): ListedPort[] {
  // On Windows, ports are not files, so it can't be checked whether they exist.
  const isThere = (name: string) => name !== '' && (platform === 'win32' || existsSync(name));
  return names
    .split(',')
    .map((name) => name.trim())
    .filter(isThere)
    .map((name) => ({ portId: name, portName: shortName(name), displayName: 'Virtual port' }));
}

/** Reads the kernel's list, because the library's own list needs a program that some machines don't have. */
export async function listLinuxPorts(root = '/sys/class/tty'): Promise<ListedPort[]> {
  const names = await readdir(root).catch(() => []);
  const ports = await Promise.all(names.map((name) => describeLinuxPort(root, name)));
  return ports.filter((port) => port !== undefined);
}

async function describeLinuxPort(root: string, name: string): Promise<ListedPort | undefined> {
  // Consoles and pseudo-terminals have no device. The kernel also has entries for built-in ports that the
  // machine might have. Entries of missing ports have type 0.
  const device = await realpath(path.join(root, name, 'device')).catch(() => undefined);
  if (!device || (await readText(path.join(root, name, 'type'))) === '0') return undefined;

  const usb = await findUsbDevice(device);
  const product = usb && (await readText(path.join(usb, 'product')));
  const serialNumber = usb && (await readText(path.join(usb, 'serial')));
  const vendorId = usb && (await readText(path.join(usb, 'idVendor')));
  const productId = usb && (await readText(path.join(usb, 'idProduct')));
  return {
    portId: `/dev/${name}`,
    portName: name,
    ...(product && { displayName: product }),
    ...(serialNumber && { serialNumber }),
    ...(vendorId && { usbVendorId: parseInt(vendorId, 16) }),
    ...(productId && { usbProductId: parseInt(productId, 16) }),
  };
}

/** The USB device is some levels above its port in the tree of devices. */
async function findUsbDevice(device: string): Promise<string | undefined> {
  for (let folder = device; folder !== path.dirname(folder); folder = path.dirname(folder)) {
    if (await readText(path.join(folder, 'idVendor'))) return folder;
  }
  return undefined;
}

async function readText(file: string): Promise<string | undefined> {
  const text = await readFile(file, 'utf8').catch(() => undefined);
  return text?.trim() || undefined;
}

/**
 * Loads the package that lists the ports, unless the system's list doesn't need it. The package has many files, and the
 * page waits only one second for its first list.
 */
export async function preloadSerialPorts(): Promise<void> {
  if (process.platform !== 'linux') await import('serialport').catch(() => {}); // reported when a port is needed
}

async function listOtherPorts(): Promise<ListedPort[]> {
  const { SerialPort } = await import('serialport');
  const ports = await SerialPort.list();
  return ports.map((port) => ({
    portId: port.path,
    portName: shortName(port.path),
    displayName: 'friendlyName' in port ? String(port.friendlyName) : port.manufacturer,
    serialNumber: port.serialNumber,
    usbVendorId: port.vendorId ? parseInt(port.vendorId, 16) : undefined,
    usbProductId: port.productId ? parseInt(port.productId, 16) : undefined,
  }));
}

function shortName(portPath: string): string {
  return portPath.replace(/^\/dev\//, '');
}
