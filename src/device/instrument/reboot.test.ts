import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeConnection } from '../../../tests/device/fake-connection';
import { createDevice } from '../device';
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

const DAMAGED = '\r\nKORVEL AS\r\nKosvel Talvane1000\r\n';

/** `questions`: the keywords of the questions whether the instrument has started. `unanswered`: how many it ignores. */
test.each([
  { name: 'a banner in pieces', chunks: ['Boot 1.2\r\nKorvel Mera', 'vo XRT1000\r\n'], end: 'back' },
  { name: 'the other model', chunks: ['Korvel Talvane1000'], end: 'back' },
  {
    name: 'a late banner',
    chunks: ['.'.repeat(1100), 'Korvel Talvane1000'],
    end: 'No banner in the boot text',
  },
  { name: 'a lost banner', chunks: ['Boot 1.2\r\n'], questions: ['ID'], end: 'back' },
  { name: 'a damaged banner', chunks: [DAMAGED], questions: ['ID'], end: 'back' },
  {
    name: 'a damaged banner and a lost question',
    chunks: [DAMAGED],
    questions: ['ID', 'ID', 'GETERROR'], // the answer to ID may be the late one to the first question
    unanswered: 1,
    end: 'back',
  },
  {
    name: 'a damaged banner and silence',
    chunks: [DAMAGED],
    questions: ['ID', 'ID', 'ID', 'ID'], // after 5 s, and at the end
    unanswered: Infinity,
    end: 'REBOOT: Timed out in 90000 ms.',
  },
])('$name: $end, and no command is sent before', async ({ chunks, end, questions = [], unanswered = 0 }) => {
  let ignored = 0;
  const answers: Record<string, string> = {
    'ID\r\n': '"Talvane1000",300000\r\nOK\r\n',
    'GETERROR\r\n': '0,"",""\r\nOK\r\n',
  };
  line.answer = (text) => (text in answers && ignored++ >= unanswered ? answers[text] : undefined);
  device.setSerialNumber(300_000, false);
  const rebooting = rebootBy(({ send }) => send('REBOOT\r\n'), { device }).then(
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
  const asked = questions.map((keyword) => `${keyword}\r\n`);
  expect(line.written).toEqual(['REBOOT\r\n', ...asked, 'NEXT\r\n']);
});
