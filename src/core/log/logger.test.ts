// @vitest-environment happy-dom
import { IDBFactory } from 'fake-indexeddb';
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { reactive } from 'vue';
import { provideLogContext } from './log-context';
import { appPackageInfo } from '../package-info';
import { trackEvent, trackException } from '../telemetry/telemetry';
import { publishLogger, reportFailure } from './log';
import { LogMap } from './log-map';
import { exportLogs } from './export-logs';
import { createLogStore } from './log-store';
import { createLogger } from './logger';
import type { AppLogger, LogOptions, LogRecord, NotifyMessage } from './types';

// Vitest moves this call above the imports, so the logger gets the mocks too: nothing is sent, and
// the tests can read the calls.
vi.mock('../telemetry/telemetry', () => ({ trackEvent: vi.fn(), trackException: vi.fn() }));

const dayMs = 86_400_000;

let logger: AppLogger;

async function stored(): Promise<LogRecord[]> {
  // A logger without a log store has no `getFrom`, which gives an empty list here. Without a
  // request, `findLogs` returns every record, oldest first, and those of the same millisecond in
  // the order of their ids.
  return (await logger.getFrom?.()) ?? [];
}

const sentExceptions = () =>
  vi.mocked(trackException).mock.calls.map(([error, { code }]) => [error.message, code]);

beforeEach(async () => {
  // A new factory means an empty database for each test, so ids start at 1 again. It must be in
  // place before the logger opens its database.
  vi.stubGlobal('indexedDB', new IDBFactory());
  for (const channel of ['log', 'error', 'warn', 'debug'] as const) {
    // Keeps the output quiet and records the calls, which the test of the secrets reads.
    vi.spyOn(console, channel).mockImplementation(() => undefined);
  }
  logger = await createLogger();
});

afterEach(() => {
  // Until it is disposed, a logger listens to the errors of the window, and would also log those
  // that later tests raise.
  logger.dispose();
  // The context is a variable of its module and would otherwise last into the next test.
  provideLogContext(undefined);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // The telemetry mocks are created once for all tests here, so their calls must not carry over to
  // a test that counts them.
  vi.clearAllMocks();
});

describe('a log call', () => {
  it('stores a record with the application, the connection and the instrument', async () => {
    // Reactive objects are proxies, which IndexedDB cannot clone. The record can be stored because
    // `cleanCopy` unwraps them.
    const instrument = reactive({
      id: { instrumentName: 'Talvane 42', serialNumber: 42 },
      fwVersion: { fwString: '5.0.0' },
    });
    provideLogContext({
      instrument,
      connection: reactive({ type: 'NETWORK', options: { host: '10.0.0.1' } }),
    });
    // The bridge is looked up for each record until it has answered, so it can still be set after
    // the logger was created.
    vi.stubGlobal('osBridge', { getOs: async () => ({ platform: 'linux' }) });

    await logger.genericLog('Connected', { code: LogMap.INSTRUMENT_CONNECT_OK }, { port: 9000 });

    const [record] = await stored();
    // Further fields, such as `when` and `userAgent`, are ignored by this comparison.
    expect(record).toMatchObject({
      code: 100,
      message: 'Connected',
      type: 'LOG',
      level: 'INFO',
      appName: 'korvel-talvane',
      appVersion: appPackageInfo.version,
      connectionOptions: { type: 'NETWORK', options: { host: '10.0.0.1' } },
      instrumentInfo: {
        id: 'Talvane 42',
        serialNumber: 42,
        family: 'QV3HS',
        type: 'Talvane',
        fwVersion: { fwString: '5.0.0' },
      },
      osInfo: { platform: 'linux' },
      id: 1,
    });
    // The comparison above would not notice an extra field. The instrument has no `hwVersion`, so
    // `hardware` must be absent.
    expect(record.instrumentInfo).not.toHaveProperty('hardware');
    // The properties of the call are sent beside its code and level.
    expect(trackEvent).toHaveBeenCalledWith('Connected', { code: 100, level: 'INFO', port: 9000 });
  });

  it('is stored without the operating system if the host does not return it', async () => {
    // `addLog` waits for this lookup, so a rejection that got through would lose the record.
    vi.stubGlobal('osBridge', { getOs: () => Promise.reject(new Error('gone')) });
    await logger.genericLog('Still here');
    expect(await stored()).toMatchObject([{ message: 'Still here' }]);
  });

  // The causes follow `errorCauseText`: an error gives its message, a record its JSON form.
  // `JSON.stringify` throws for 1n, so its text "1" is kept. Without a cause, the field is
  // "Unknown".
  it.each<[what: string, error: unknown, options: LogOptions, expected: Partial<LogRecord>]>([
    ['a text', 'No reply', {}, { message: 'No reply', cause: 'Unknown', code: 1000 }],
    ['neither text nor error', { no: 'error' }, {}, { message: 'Unknown error' }],
    ['an error with its cause', new Error('a', { cause: new Error('b') }), {}, { cause: 'b' }],
    ['a record as cause', new Error('a', { cause: { b: 1 } }), {}, { cause: '{"b":1}' }],
    ['a cause without JSON form', new Error('a', { cause: 1n }), {}, { cause: '1' }],
    ['the text that the user saw', 'raw', { notifyOptions: { message: 'Plain' } }, { message: 'Plain' }],
  ])('keeps %s', async (_what, error, options, expected) => {
    await logger.genericError(error, options);
    const [record] = await stored();
    expect(record).toMatchObject({ type: 'ERROR', level: 'ERROR', ...expected });
    // A text has no stack of its own, but its record must still have one.
    expect(record.stack).toContain('Error');
  });

  it('sends every record of level ERROR with the generic code, in addition to the telemetry item of the call', async () => {
    await logger.genericError('a', { code: LogMap.COMMAND_ERROR });
    await logger.genericError('b', { code: LogMap.COMMAND_ERROR, copyInsight: false });
    await logger.genericError('c', { code: LogMap.COMMAND_ERROR, level: 'INFO' });
    await logger.genericLog('d', { level: 'ERROR', copyInsight: false });
    // "a" is sent twice: with 1000 for its level, and with its own 1051. `copyInsight: false`
    // drops only the second item, as for "b", and the level INFO only the first, as for "c". "d"
    // shows that a plain log call of level ERROR is sent as an exception too.
    expect(sentExceptions()).toEqual([
      ['a', 1000],
      ['a', 1051],
      ['b', 1000],
      ['c', 1051],
      ['d', 1000],
    ]);
  });

  it('notifies the user and waits for all listeners', async () => {
    const shown: NotifyMessage[] = [];
    // Adds the message only after a pause, so `shown` is complete in time only if the logger waits
    // for the promise of the listener.
    logger.addEventListener('notify', async (message) => {
      await Promise.resolve();
      shown.push(message);
    });
    // A failing listener must neither keep the message from the other one nor make the log call
    // reject.
    logger.addEventListener('notify', () => Promise.reject(new Error('broken listener')));
    await logger.genericLog('Done', { notifyUser: true });
    await logger.genericLog('Quiet');
    await logger.genericError('raw', {
      notifyUser: true,
      notifyOptions: { message: 'Careful', color: 'warning' },
    });
    // "Quiet" is stored but not shown, hence two messages and three records. The color "warning"
    // also sets the type, and the message in the options replaces "raw".
    expect(shown).toEqual([
      { type: 'positive', message: 'Done' },
      { type: 'warning', message: 'Careful', color: 'warning' },
    ]);
    expect(await stored()).toHaveLength(3);
  });

  it('reports a failure once, with advice, and does not report what the user canceled', async () => {
    const shown: NotifyMessage[] = [];
    logger.addEventListener('notify', (message) => void shown.push(message));
    // `reportFailure` writes to the published logger, not to the variable of this test. The
    // listener above would hear nothing without this line.
    publishLogger(logger);
    const advice = 'Try again.';
    await reportFailure(new Error('raw'), { code: LogMap.SAVE_ZIP_ERROR, message: 'Not saved', advice });
    // Without a message, the user sees the text of the failure itself, and without a code, the
    // record gets the generic one.
    await reportFailure('No data arrives', {});
    // An AbortError counts as canceled, so it leaves neither a message nor a record.
    await reportFailure(new DOMException('', 'AbortError'), { message: 'Not saved' });
    expect(shown).toEqual([
      { type: 'negative', message: 'Not saved', caption: advice },
      { type: 'negative', message: 'No data arrives' },
    ]);
    expect((await stored()).map(({ code, message }) => [code, message])).toEqual([
      [LogMap.SAVE_ZIP_ERROR, 'Not saved'],
      [LogMap.GENERIC_ERROR, 'No data arrives'],
    ]);
  });

  it('masks secrets everywhere', async () => {
    const secret = 'hunter2';
    // The secret takes two forms: inside a text, and below as a field whose name says that it is a
    // password.
    const command = `SETETH,PASSWORD="${secret}"`;
    const shown: NotifyMessage[] = [];
    logger.addEventListener('notify', (message) => void shown.push(message));
    const cause = { password: secret };
    await logger.genericError(new Error(`${command} failed`, { cause }), { notifyUser: true });
    // The message has nothing to mask here. `withoutSecrets` must therefore compare the cause as
    // well, or it would return the original error.
    await logger.genericError(new Error('Only the cause tells', { cause }));
    await logger.genericLog(
      command,
      { copyConsole: true, notifyUser: true },
      { config: { password: secret } },
    );
    // The message, stack and cause of an error are not enumerable, and `JSON.stringify` would skip
    // them. They are picked out so that the checks below can see them.
    const told = [
      shown,
      vi.mocked(trackEvent).mock.calls,
      vi
        .mocked(trackException)
        .mock.calls.map(([{ message, stack }, properties]) => [message, stack, properties]),
      vi.mocked(console.error).mock.calls.map(([{ message, stack, cause }]) => [message, stack, cause]),
      vi.mocked(console.log).mock.calls,
      await stored(),
    ];
    for (const place of told) {
      // Proves that something with a mask arrived in each place. An empty list would pass the
      // second check alone.
      expect(JSON.stringify(place)).toContain('********');
      expect(JSON.stringify(place)).not.toContain(secret);
    }
  });
});

describe('uncaught errors', () => {
  // The event and its error have different messages, which shows that the record takes the one of
  // the event.
  const raise = (lineno: number, colno: number) =>
    window.dispatchEvent(
      new ErrorEvent('error', {
        message: 'x is undefined',
        filename: 'a.js',
        lineno,
        colno,
        error: new Error('x'),
      }),
    );

  it('are logged once if the same error repeats', async () => {
    // Only a direct repetition is dropped. The columns 5, 5, 5, 6, 5 leave 5, 6, 5, because the
    // last error follows a different one.
    for (const column of [5, 5, 5, 6, 5]) raise(1, column);
    // Dispatching does not wait for the database, so the records are polled.
    await vi.waitFor(async () => expect(await stored()).toHaveLength(3));
    expect((await stored()).map(({ colno }) => colno)).toEqual([5, 6, 5]);
    expect((await stored())[0]).toMatchObject({
      code: 1000,
      message: 'x is undefined',
      source: 'a.js',
      lineno: 1,
    });
    // After this, errors of the window are no longer logged, but direct calls still are: "last" is
    // the fourth record.
    logger.dispose();
    raise(9, 9);
    await logger.genericLog('last');
    expect(await stored()).toHaveLength(4);
  });

  it('in promises are logged with their reason', async () => {
    // A promise can also be rejected without a reason. The record then gets a fixed text.
    for (const reason of [new Error('late'), undefined]) {
      window.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason }));
    }
    await vi.waitFor(async () => expect(await stored()).toHaveLength(2));
    const records = await stored();
    // The message of a record can be an error or a text, and `String` makes both comparable.
    expect(records.map(({ code, message }) => [code, String(message)])).toEqual([
      [1001, 'Error: late'],
      [1001, 'Error in promise'],
    ]);
    expect(sentExceptions()).toContainEqual(['late', 1001]);
  });
});

describe('the log store', () => {
  // `fields` comes last, so it can replace any default, even the message.
  const record = (message: string, when: Date, fields: Partial<LogRecord> = {}): LogRecord => ({
    code: 1,
    message,
    type: 'LOG',
    level: 'INFO',
    appName: 'test',
    appVersion: '1',
    when,
    ...fields,
  });

  it('deletes records that are 30 days old, and none that is a millisecond younger', async () => {
    const now = new Date('2026-03-31T12:00:00Z');
    // Only `Date` stands still. Faked timers would also stop fake-indexeddb, which schedules its
    // work with them.
    vi.useFakeTimers({ now, toFake: ['Date'] });
    const store = await createLogStore({ dbName: 'ages' });
    // Exactly on the limit, which is part of the deleted range. The next record is one millisecond
    // inside the allowed age.
    await store.addLog(record('old', new Date(now.getTime() - 30 * dayMs)));
    await store.addLog(record('young', new Date(now.getTime() - 30 * dayMs + 1)));
    // Gets id 3, so the ids to delete are 1 and 3. `purgeBatch` must delete them as two ranges,
    // because one range from 1 to 3 would take "young" with it.
    await store.addLog(record('older', new Date(now.getTime() - 40 * dayMs)));
    // Old records are deleted only when a store is opened, so the same database is opened again.
    const reopened = await createLogStore({ dbName: 'ages' });
    expect(await reopened.getAllLogs()).toMatchObject([{ message: 'young' }]);
    expect(reopened.logUUID).toBe(store.logUUID);
    await reopened.clearAllLogs();
    expect(await reopened.getSize()).toBe(0);
    // The log id is kept apart from the records and survives clearing them.
    expect((await createLogStore({ dbName: 'ages' })).logUUID).toBe(store.logUUID);
    vi.useRealTimers();
  });

  it('finds records by any field and start date, in both directions', async () => {
    const store = await createLogStore({ dbName: 'find' });
    const now = Date.now();
    // 7 and 30 have no common divisor, so the offsets 0, 7, 14, 21, 28, 5 and so on reach each
    // value from 0 to 29 once.
    for (let index = 0; index < 30; index++) {
      const fields = { level: index % 2 ? 'ERROR' : 'INFO', code: index % 3 ? 1000 : 51 } as const;
      // The records are not written in the order of their times.
      await store.addLog(record(`${(index * 7) % 30}`, new Date(now + ((index * 7) % 30)), fields));
    }
    const all = await store.getAllLogs();
    expect(all.map(({ message }) => Number(message))).toEqual([...Array(30).keys()]);

    // The start date itself is included, which leaves the 26 records from 4 to 29.
    const fromDate = new Date(now + 4);
    // Covers each way through `select`: no filter, each index, an index with a remaining condition
    // (`type` with `level`), and a check of every record (`message`). The text "1000" uses the
    // index but equals no numeric code. `toString` is inherited and not a field of a record, so it
    // must match nothing, and an undefined level cannot use an index.
    for (const filter of [
      undefined,
      {},
      { level: 'ERROR' },
      { code: 1000 },
      { code: '1000' },
      { level: 'ERROR', code: 51 },
      { type: 'LOG', level: 'INFO' },
      { message: '7' },
      { toString: undefined },
      { level: undefined },
    ]) {
      // The expected result comes from plain filtering of all records, without any index.
      const matching = all.filter(
        (entry) =>
          entry.when >= fromDate &&
          Object.entries(filter ?? {}).every(
            ([field, value]) => Object.hasOwn(entry, field) && entry[field as keyof LogRecord] === value,
          ),
      );
      const criteria = { fromDate, filter };
      expect(await store.getSize(criteria)).toBe(matching.length);
      // Skips two matches and takes five. With remaining conditions, `findLogs` must count
      // matches, not records passed.
      expect(await store.getFrom({ ...criteria, fromIndex: 2, size: 5 })).toEqual(matching.slice(2, 7));
      // Backwards, the skipped record is the newest match.
      expect(await store.getFrom({ ...criteria, fromIndex: 1, direction: 'prev' })).toEqual(
        matching.toReversed().slice(1),
      );
    }
  });

  it('exports every record once, in the order of time, and errors as their text', async () => {
    const store = await createLogStore({ dbName: 'export' });
    const moment = Date.now();
    // Written first but latest in time, so the export must end at the newest record and not at the
    // present.
    await store.addLog(record('last', new Date(moment + 3_600_000))); // the computer's clock was set back since
    // More records with the same time than one batch contains.
    for (let index = 0; index < 600; index++) await store.addLog(record(`${index}`, new Date(moment)));
    // Written last but earliest in time. The error in `message` must appear in the JSON as its
    // text.
    await store.addLog(record('first', new Date(moment - 1), { message: new Error('Broken') }));
    const onProgress = vi.fn();
    // Called directly, without the worker that the store would start.
    const exported = JSON.parse(await (await exportLogs({ databaseName: 'export' }, { onProgress })).text());
    // The first batch holds "Broken" and 499 records of the shared time. The second query starts
    // at that time again, asks for 500 + 499 and skips the 499 known ones, which leaves 101 and
    // "last". That makes 602 in all, with none lost or repeated.
    const expected = ['Broken', ...Array.from({ length: 600 }, (_, index) => `${index}`), 'last'];
    expect(exported.map(({ message }: LogRecord) => message)).toEqual(expected);
    expect(onProgress).toHaveBeenLastCalledWith(1);
  });

  it('stores the text of values that the database cannot clone', async () => {
    const store = await createLogStore({ dbName: 'odd' });
    const circle: Record<string, unknown> = { name: 'circle' };
    // `cleanCopy` finds the circle on its path and puts the text of the object in its place.
    circle.self = circle;
    // The function becomes its source text, the date is cloned as a date, and `none` is left out.
    const cause = reactive({ run: () => 1, circle, when: new Date(0), list: [{ a: 1 }], none: undefined });
    await store.addLog(record('odd', new Date(), { cause }));
    expect((await store.getAllLogs())[0].cause).toEqual({
      run: '() => 1',
      circle: { name: 'circle', self: '[object Object]' },
      when: new Date(0),
      list: [{ a: 1 }],
    });
  });

  it('can be missing: the logger still notifies the user and telemetry', async () => {
    // Opening the database fails, and `createLogger` must still return a logger.
    vi.stubGlobal('indexedDB', {
      open: () => {
        throw new Error('no database');
      },
    });
    // `afterEach` disposes only the logger that the variable then holds, so the first one is
    // disposed here.
    logger.dispose();
    logger = await createLogger();
    const listener = vi.fn();
    logger.addEventListener('notify', listener);
    await logger.genericLog('Hello', { notifyUser: true });
    // The methods of the store are absent, not merely empty, which is why `stored` calls `getFrom`
    // optionally.
    expect(logger).not.toHaveProperty('getFrom');
    expect(logger.logUUID).toBe('-1');
    expect(listener).toHaveBeenCalledOnce();
    expect(trackEvent).toHaveBeenCalledOnce();
  });
});
