import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeConnection } from '../../../tests/device/fake-connection';
import { createDevice } from '../link/device';
import type { Device } from '../types';
import { rebootBy } from './reboot';

let line: FakeConnection;
let device: Device;

beforeEach(async () => {
  vi.useFakeTimers();
  line = new FakeConnection();
  device = createDevice();
  await device.setConnection({
    type: 'UART',
    connectOptions: { baudRate: 115200, portName: '', portId: '', portType: 422 },
    commandConnection: line,
    disconnectAll: () => line.disconnect(),
  });
  device.start();
});

afterEach(async () => {
  await device.disconnect();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  { name: 'a banner in pieces', chunks: ['Boot 1.2\r\nKorvel Mera', 'vo XRT1000\r\n'], end: 'back' },
  { name: 'the other model', chunks: ['Korvel Talvane1000'], end: 'back' },
  {
    name: 'a late banner',
    chunks: ['.'.repeat(1100), 'Korvel Talvane1000'],
    end: 'No banner in the boot text',
  },
  { name: 'silence', chunks: ['Boot 1.2\r\n'], end: 'REBOOT: Timed out in 90000 ms.' },
])('$name: $end, and no command is sent before', async ({ chunks, end }) => {
  const rebooting = rebootBy(({ send }) => send('REBOOT\r\n'), device).then(
    () => 'back',
    (error: Error) => error.message,
  );
  const next = device.executeStringCommand('NEXT\r\n');
  await vi.advanceTimersByTimeAsync(0);
  for (const chunk of chunks) line.receive(chunk);
  await vi.advanceTimersByTimeAsync(900); // right after the boot message, the instrument accepts no command
  expect(line.written).toEqual(['REBOOT\r\n']);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(await rebooting).toBe(end);
  await next;
  expect(line.written).toEqual(['REBOOT\r\n', 'NEXT\r\n']);
});
