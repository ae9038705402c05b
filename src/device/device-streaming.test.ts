import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { expectErrors } from '../../tests/expected-errors';
import { savedDive } from '../../tests/file-pickers';
import { bytesOf, FakeConnection, textOf } from '../../tests/device/fake-connection';
import * as core from '../core';
import type { Device, FileDescriptor, PumpEvent, RecordingFile, FrameSplitter } from './types';
import { createDevice } from './device';

let link: FakeConnection;
let device: Device;
beforeEach(async () => {
  vi.useFakeTimers();
  link = new FakeConnection();
  device = createDevice();
  await device.setConnection(link.descriptor);
  device.start();
});
afterEach(async () => {
  await device.disconnect();
  await vi.advanceTimersByTimeAsync(0);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const turn = () => vi.advanceTimersByTimeAsync(0);

/** A stage that treats each chunk as a frame. */
function createStage(): FrameSplitter {
  return {
    cut: (data) => [{ className: textOf(data), classId: 0, data }],
    finish: () => [],
    bytesPassedOver: 0,
  };
}

describe('data pump', () => {
  it('delivers every frame from the call until it is ended', async () => {
    const frames: string[] = [];
    const collect = ({ data }: PumpEvent) => void frames.push(data!.className);
    const pump = device.startDataParser(createStage(), collect);
    link.receive('a');
    link.receive('b');
    await turn();
    await expect(device.startDataParser(createStage(), collect)).rejects.toThrow('Parser is already active');
    device.endDataParser();
    await pump;
    // Cleaning up the old pump must not affect the new one.
    void device.startDataParser(createStage(), collect);
    link.receive('c');
    await turn();
    expect(frames).toEqual(['a', 'b', 'c']);
  });

  it('reports a failure to its consumer once, and frees the connection', async () => {
    expectErrors('unreadable');
    const events: PumpEvent[] = [];
    const failure = new Error('unreadable');
    const pump = device.startDataParser(createStage(), (event) => {
      events.push(event);
      if (event.data) throw failure;
      return undefined;
    });
    link.receive('a');
    await pump;
    expect(events).toMatchObject([{ data: { className: 'a' } }, { error: failure }]);
    await vi.advanceTimersByTimeAsync(250);
    expect(device.connectionStats.value?.listeners.mainReader).toBe(0);
  });
});

describe('playback', () => {
  const day = 86_400_000;

  async function openFile(fileConnection: ReadableStream<Uint8Array>): Promise<void> {
    const descriptor: FileDescriptor = {
      type: 'FILE',
      connectOptions: { filePath: 'test' },
      fileConnection,
      disconnectAll: async () => {},
    };
    await device.setConnection(descriptor);
  }

  /** Plays records with the given times (null: no time), and returns when each record was delivered. */
  async function play(times: (number | null)[], lastsMs: number): Promise<number[]> {
    await openFile(
      new ReadableStream({
        start: (controller) => times.forEach((time) => controller.enqueue(bytesOf(String(time)))),
      }),
    );
    const start = Date.now();
    const moments: number[] = [];
    void device.startDataParser(createStage(), ({ data }) => {
      moments.push(Date.now() - start);
      return data!.className === 'null' ? undefined : Number(data!.className);
    });
    await vi.advanceTimersByTimeAsync(lastsMs);
    expect(await device.stop()).toBe(true);
    return moments;
  }

  it.each<[what: string, times: (number | null)[], moments: number[]]>([
    ['an ordinary recording', [1000, 1100, 1100, 1300, 1600, 1700], [0, 0, 100, 100, 300, 600]],
    ['records without a time', [null, null, null], [0, 10, 20]],
    ['a clock that is set back', [5000, 6000, 100, 300, 400], [0, 0, 1000, 1000, 1200]],
    ['a gap of a month', [0, 30 * day, 30 * day + 5], [0, 0, 30 * day]],
    ['a clock that is set for the first time', [0, 100, 20_000 * day, 20_000 * day + 5], [0, 0, 100, 100]],
  ])('has the right pace for %s', async (_what, times, moments) => {
    expect(await play(times, 31 * day)).toEqual(moments);
  });

  it('notifies the user of a long gap, and can be stopped immediately during it', async () => {
    const told = vi.spyOn(core, 'genericLog');
    expect(await play([0, 2 * day, 3 * day], 1000)).toEqual([0, 0]);
    expect(told).toHaveBeenLastCalledWith(expect.stringContaining('continues in 2 days'), {
      notifyUser: true,
    });
  });

  it('reports a file that becomes unreadable', async () => {
    expectErrors('gone');
    const failure = new Error('gone');
    await openFile(new ReadableStream({ pull: (controller) => controller.error(failure) }));
    const onEvent = vi.fn();
    void device.startDataParser(createStage(), onEvent);
    await turn();
    expect(onEvent.mock.calls).toEqual([[{ error: failure }]]);
  });

  it('also plays records that can only be found at the end of the file', async () => {
    await openFile(new Blob(['a']).stream());
    const played: string[] = [];
    const stage = { ...createStage(), finish: () => createStage().cut(bytesOf('z')) };
    void device.startDataParser(stage, ({ data }) => void played.push(data!.className));
    await vi.waitFor(() => expect(played).toEqual(['a', 'z']));
  });

  it('reports a file without records', async () => {
    const told = vi.spyOn(core, 'reportFailure').mockResolvedValue();
    await openFile(new Blob(['a letter']).stream());
    void device.startDataParser({ ...createStage(), cut: () => [] }, () => undefined);
    await vi.waitFor(() => expect(told).toHaveBeenCalledOnce());
    expect(told).toHaveBeenCalledWith('The file contains no instrument data', expect.anything());
  });
});

/** A file on a slow disk. */
function createFile(writeMs = 0) {
  const file = {
    content: '',
    isClosed: false,
    failure: undefined as Error | undefined,
    async write(bytes: Uint8Array) {
      await new Promise((resolve) => setTimeout(resolve, writeMs));
      if (file.failure) throw file.failure;
      file.content += textOf(bytes);
    },
    async close() {
      file.isClosed = true;
    },
  } satisfies RecordingFile & Record<string, unknown>;
  return file;
}

describe('recorder', () => {
  beforeEach(() => device.activity.follow('standard'));

  it('saves every byte that arrived before the stop, even on a slow disk', async () => {
    const file = createFile(1000);
    device.startRecorder(file);
    for (const text of ['a', 'b', 'c']) link.receive(text);
    await turn();
    const saved = device.stopRecorder();
    link.receive('too late');
    expect(device.isRecording).toBe(false);
    expect(() => device.startRecorder(createFile())).not.toThrow();
    await vi.advanceTimersByTimeAsync(10_000);
    await saved;
    expect(file).toMatchObject({ content: 'abc', isClosed: true });

    const { isSavingRecording } = device.state;
    expect(isSavingRecording.value).toBe(false);
    const next = device.stopRecorder();
    expect(isSavingRecording.value).toBe(true);
    await next;
    expect(isSavingRecording.value).toBe(false);
  });

  it.each([
    ['saves what has arrived', undefined, 'ab'],
    ['does not count as saved on a full disk', new Error('full'), ''],
  ])('%s if the connection is lost', async (_what, failure, content) => {
    expectErrors('full');
    const file = createFile(1000);
    file.failure = failure;
    device.startRecorder(file);
    link.receive('a');
    link.receive('b');
    link.drop();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(file).toMatchObject({ content, isClosed: true });
    expect(device.isRecording).toBe(false);
    expect(device.state.isRecordingSaved.value).toBe(!failure);
  });

  it.each<[end: string, stop: () => unknown, isShown: boolean]>([
    ['the user stops it', () => device.stopRecorder(), false],
    ['the user disconnects', () => device.disconnect(), false],
    ['the connection is lost, which a dialog reports', () => link.drop(), true],
  ])('reports the file of a recording if %s', async (_end, stop, isShown) => {
    const report = vi.spyOn(core, 'reportSavedFile').mockResolvedValue('dive.talvane (1 B)');
    device.startRecorder({ ...createFile(), handle: savedDive });
    link.receive('a');
    await turn();
    stop();
    await vi.advanceTimersByTimeAsync(1000);
    expect(report.mock.calls).toEqual([['The recording', savedDive, isShown]]);
    expect(device.state.recordingFile.value).toBe('dive.talvane (1 B)');
  });

  it('writes nothing before the measurement starts, and then everything from the first record on', async () => {
    await device.disconnect();
    await device.setConnection((link = new FakeConnection()).descriptor);
    device.start();
    device.activity.follow(null);
    const file = createFile();
    device.startRecorder(file);
    link.receive('reply');
    link.answer = () => 'OK\r\nfirst ';
    await device.executeStringCommandWaitAck('START\r\n');
    link.receive('data');
    await vi.advanceTimersByTimeAsync(10);
    await device.stopRecorder();
    expect(file.content).toBe('OK\r\nfirst data');
  });

  it('stops and closes the file if the disk fails', async () => {
    expectErrors('full');
    const file = createFile();
    device.startRecorder(file);
    expect(() => device.startRecorder(createFile())).toThrow('Is already recording');
    file.failure = new Error('full');
    link.receive('a');
    await vi.advanceTimersByTimeAsync(10);
    expect(file.isClosed).toBe(true);
    expect(device.isRecording).toBe(false);
    await expect(device.stopRecorder()).rejects.toThrow('Is not recording');
  });
});

describe('stop', () => {
  async function stop(answer: (text: string) => string | undefined) {
    link.answer = answer;
    device.activity.follow('standard');
    const start = Date.now();
    const stopping = device.stop().then(
      () => 'stopped',
      (error: Error) => error.message,
    );
    await vi.advanceTimersByTimeAsync(20_000);
    return { result: await stopping, isStreaming: device.isStreaming, took: Date.now() - start };
  }

  it.each<
    [what: string, answers: Record<string, string>, result: unknown, isStreaming: boolean, sent: string[]]
  >([
    ['accepted', { STOP: 'OK\r\n' }, 'stopped', false, ['STOP']],
    [
      'refused because the measurement has already ended',
      { STOP: 'ERROR\r\n', GETERROR: '"no"\r\nOK\r\n', ID: '"x",1\r\nOK\r\n' },
      'stopped',
      false,
      ['STOP', 'GETERROR', 'ID'],
    ],
    ['unanswered', {}, expect.stringContaining('Timed out in 4000 ms.'), true, ['STOP', 'ID', 'ID']],
  ])('leaves the correct state if STOP is %s', async (_what, answers, result, isStreaming, sent) => {
    expectErrors('STOP failed');
    expect(await stop((text) => answers[text.trim()])).toMatchObject({ result, isStreaming });
    expect(link.written).toEqual(sent.map((line) => `${line}\r\n`));
  });

  it('fails if the instrument refuses STOP and continues to measure', async () => {
    const refuse = (text: string) => (text === 'GETERROR\r\n' ? 'Busy\r\nOK\r\n' : 'ERROR\r\n');
    expect(await stop(refuse)).toMatchObject({
      result: expect.stringMatching(/still measuring: .*Busy/),
      isStreaming: true,
    });
  });

  it('does not mistake a lost connection for a measurement that continues', async () => {
    expectErrors('STOP failed');
    const { result } = await stop((text) => {
      if (text === 'STOP\r\n') return 'ERROR\r\n';
      link.drop();
      return undefined;
    });
    expect(result).not.toContain('still measuring');
  });

  it('closes the recording first', async () => {
    const file = createFile(100);
    device.activity.follow('standard');
    device.startRecorder(file);
    link.receive('a');
    await turn();
    let wasClosed = false;
    await stop(() => {
      wasClosed = file.isClosed;
      return 'OK\r\n';
    });
    expect([wasClosed, file.content]).toEqual([true, 'a']);
  });

  it('does not wait forever for a disk that hangs, and neither does disconnecting', async () => {
    link.answer = () => 'OK\r\n';
    device.activity.follow('standard');
    device.startRecorder({ write: () => new Promise(() => {}), close: async () => {} });
    link.receive('a');
    const stopped = device.stop();
    await vi.advanceTimersByTimeAsync(40_000);
    expect([await stopped, link.written]).toEqual([true, ['STOP\r\n']]);
    const disconnected = device.disconnect();
    await vi.advanceTimersByTimeAsync(40_000);
    expect(await disconnected).toBe(true);
  });

  it('does not change the state of a connection that was opened in the meantime', async () => {
    link.answer = () => 'OK\r\n';
    const stopping = device.stop();
    await vi.advanceTimersByTimeAsync(500);
    await device.setConnection(new FakeConnection().descriptor);
    device.activity.follow('standard');
    await vi.advanceTimersByTimeAsync(5000);
    await stopping;
    expect(device.isStreaming).toBe(true);
  });
});
