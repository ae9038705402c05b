// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import savedState from 'pinia-plugin-persistedstate';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createApp, reactive } from 'vue';
import { buildText } from '../../../tests/instrument/records';
import { useCommandLineStore } from './command-line-store';

/**
 * Vitest moves vi.mock above the imports, so the object that its factory uses has to be hoisted as
 * well. Each Link puts its own connection into it.
 */
const stores = vi.hoisted(() => ({ connection: {} }));
vi.mock('../../device', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // The property is read at the time of the call, so a store gets the connection of the Link that
  // was created last.
  useConnectionStore: () => stores.connection,
}));

type Store = ReturnType<typeof useCommandLineStore>;

/**
 * Streams deliver their chunks through promises. Advancing the fake clock by 0 ms lets these
 * finish, so that the log is up to date before the next step of a test.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

/** A connection for which the test supplies the data of both directions. */
class Link {
  /**
   * It has to be reactive, because the store watches isConnected and isReconnecting.
   */
  readonly connection = reactive({
    isConnected: false,
    isReconnecting: false,
    isCommandLineOnly: false,
    activeConnection: null as { type: string } | null,
    device: { getLoggedReadStream: () => this.#copy('input'), getEchoWriter: () => this.#copy('output') },
  });
  /**
   * The writing end of the current stream for each direction. A new connection replaces both
   * entries, so later data goes to the new streams.
   */
  readonly #ends = new Map<string, ReadableStreamDefaultController<Uint8Array>>();

  constructor() {
    stores.connection = this.connection;
  }

  #copy(direction: string) {
    return {
      readStream: new ReadableStream<Uint8Array>({
        // The stream's constructor calls this immediately, so the controller is available as soon
        // as the store has asked for the stream.
        start: (controller) => void this.#ends.set(direction, controller),
      }),
    };
  }

  connect(type = 'NETWORK'): void {
    // The type is set before isConnected, because the store's watcher is synchronous and reads the
    // type at the moment isConnected changes.
    Object.assign(this.connection, { activeConnection: { type }, isConnected: true });
  }

  /**
   * Works only between connect() and drop(): before, there is no controller, and a closed one
   * accepts no data.
   */
  async #send(direction: string, chunk: string | number[]): Promise<void> {
    this.#ends
      .get(direction)!
      .enqueue(typeof chunk === 'string' ? new TextEncoder().encode(chunk) : Uint8Array.from(chunk));
    await settle();
  }

  read = (chunk: string | number[]) => this.#send('input', chunk);
  write = (chunk: string | number[]) => this.#send('output', chunk);

  async drop(): Promise<void> {
    // The streams end before the state changes, so the notes about both directions come before
    // 'Not connected' in the log.
    for (const end of this.#ends.values()) end.close();
    await settle();
    Object.assign(this.connection, { activeConnection: null, isConnected: false });
  }
}

/** Loads the page again, with the data that was saved before. */
function startPage(): Store {
  const pinia = createPinia().use(savedState);
  // Pinia applies its plugins only after it has been installed in an app. Without this line
  // nothing would be saved or restored.
  createApp({}).use(pinia);
  setActivePinia(pinia);
  return useCommandLineStore();
}

const lines = ({ history }: Store) => history.map(({ type, value }) => `${type} ${value}`);

let link: Link;
let store: Store;

beforeEach(() => {
  vi.useFakeTimers();
  // The storage and the link have to be ready before startPage, because the store uses both while
  // it is created.
  localStorage.clear();
  link = new Link();
  store = startPage();
});

afterEach(async () => {
  await vi.runAllTimersAsync(); // saves pending changes, so that they don't affect the next test
  vi.useRealTimers();
});

describe('the command log', () => {
  it('assembles lines from chunks of any size', () => {
    const text = 'abc\r\ndef\r\n\r\nOK\r\n';
    // Tries each position, also between the two characters of a line end: a cut at 4 gives 'abc\r'
    // and '\ndef...'.
    for (let cut = 1; cut < text.length; cut++) {
      store.clearHistory();
      // This text has no line end, yet the input that follows has to start an entry of its own.
      store.addLines('GETALL', 'OUTPUT');
      store.addLines(text.slice(0, cut), 'INPUT');
      store.addLines(text.slice(cut), 'INPUT');
      // No waiting is needed here, because a text is added before addLines returns if no other
      // text is being added. The empty line in the input gets no entry.
      expect(lines(store)).toEqual(['OUTPUT GETALL', 'INPUT abc', 'INPUT def', 'INPUT OK']);
      expect(store.historyCopy).toEqual(store.history);
    }
  });

  it('shows the newest 500 entries and copies any number of them', async () => {
    const writeText = vi.fn();
    vi.stubGlobal('navigator', { clipboard: { writeText } });
    for (let index = 1; index < 501; index++) store.addLines(`line ${index}\r\n`, 'INPUT');
    await vi.runAllTimersAsync(); // after every 50 texts, other tasks get a turn
    // A new store already contains 'Not connected', so 500 added lines make 501 entries. The copy
    // has dropped the oldest one.
    expect([store.historySize, store.history.length, store.historyCopy.length]).toEqual([501, 501, 500]);
    // Both lists share the same entry objects.
    expect(store.historyCopy.at(-1)).toBe(store.history.at(-1));
    await store.copyHistoryToClipboard(2);
    // The leading space marks a line as input.
    expect(writeText).toHaveBeenLastCalledWith(' line 499\n line 500');
    await store.copyHistoryToClipboard();
    // Without a count, all 501 entries are copied, not only the newest 500.
    expect(writeText.mock.lastCall?.[0].split('\n')).toHaveLength(501);
    vi.unstubAllGlobals();
  });

  it('notes the connection and hides binary data in both directions', async () => {
    link.connect();
    await link.write('GETINFO\r\n');
    await link.read([1, 2, 200]);
    await link.read([3, 255]);
    // 0x90 still belongs to the binary data, and the other four bytes are OK with its line end.
    // The three chunks share one label, and the answer right behind them must not be lost.
    await link.read([0x90, 79, 75, 13, 10]);
    await link.read('OK\r\n');
    await link.write([1, 200]);
    await link.write([1, 200]);
    await link.read('OK\r\n');
    await link.drop();
    expect(lines(store)).toEqual([
      'META Not connected',
      'META Connecting...',
      'OUTPUT GETINFO',
      'INPUT <binary data>',
      'INPUT OK',
      'INPUT OK',
      'INPUT <binary data>',
      'INPUT OK',
      'META Disconnected input',
      'META Disconnected output',
      'META Not connected',
    ]);
  });

  // The label repeats the command in lower case. The prefix $PKRV, is skipped when the command is
  // matched, and STARTSPECTRUM matches because it begins with 'start'.
  it.each([
    ['READSYSLOG', '<readsyslog data>'],
    ['$PKRV,START*4F', '<$pkrv,start*4f data>'],
    ['STARTSPECTRUM', '<startspectrum data>'],
  ])('hides the data after %s until the next command', async (command, notice) => {
    link.connect();
    // Removes the notes about the connection, so that only the exchange itself is compared.
    store.clearHistory();
    await link.write(`${command}\r\n`);
    await link.read('a lot of text\r\n');
    await link.write('STOP\r\n');
    await link.read('OK\r\n');
    expect(lines(store)).toEqual([`OUTPUT ${command}`, `INPUT ${notice}`, 'OUTPUT STOP', 'INPUT OK']);
  });

  // The last two commands normally hide what follows them, but a refusal has to stay visible.
  it.each([
    { command: 'UPDATEPOS,DX=5', answer: ['OK'] },
    { command: 'GETERROR', answer: ['103,"Invalid value for argument: CURX","([-10;10])"', 'OK'] },
    { command: 'READSYSLOG', answer: ['ERROR'] },
    { command: 'START', answer: ['ERROR'] },
  ])('shows the answer to $command between the records of a measurement', async ({ command, answer }) => {
    link.connect();
    const record = buildText('7');
    const reply = new TextEncoder().encode([...answer, ''].join('\r\n'));
    store.clearHistory();
    await link.write(`${command}\r\n`);
    // This chunk ends 5 bytes into the second record. The next one brings the rest of it, the
    // reply and a third record, so the reply has to be found between two records without any gap.
    await link.read([...record, ...record.slice(0, 5)]);
    await link.read([...record.slice(5), ...reply, ...record]);
    // The number and place of the labels for hidden data don't matter here.
    const shown = lines(store).filter((line) => !line.endsWith(' data>'));
    expect(shown).toEqual([`OUTPUT ${command}`, ...answer.map((line) => `INPUT ${line}`)]);
  });

  it('shows the next answer completely after a file, even if the file ends within a record', async () => {
    link.connect();
    await link.write('DOWNLOAD,FID=1\r\n');
    // Both records lack their last byte, so the log may still expect more of a record when the
    // next command is written. It must not take the beginning of '-3' for that byte.
    for (const length of [20_000, 5]) await link.read([...buildText('7'.repeat(length)).slice(0, -1)]);
    await link.write('GETALTI,PL\r\n');
    await link.read('-3\r\nOK\r\n');
    expect(lines(store).slice(-3)).toEqual(['OUTPUT GETALTI,PL', 'INPUT -3', 'INPUT OK']);
  });

  it('shows the first answer over a serial line that was silent before', async () => {
    // UART is the type for which the store tells LinkTranscript that the link is serial.
    link.connect('UART');
    await vi.advanceTimersByTimeAsync(2000);
    await link.read('-3\r\nOK\r\n');
    expect(lines(store).slice(-2)).toEqual(['INPUT -3', 'INPUT OK']);
  });

  it('shows the answer that follows a truncated record, when no more data arrives', async () => {
    link.connect();
    await link.write('STOP\r\n');
    // The record lacks its last 50 bytes, so OK arrives where record data is expected. As nothing
    // follows, only the passing of time can show that the record is incomplete.
    await link.read([...buildText('7'.repeat(100)).slice(0, -50), ...new TextEncoder().encode('OK\r\n')]);
    await vi.advanceTimersByTimeAsync(2000);
    expect(lines(store).slice(-3)).toEqual(['OUTPUT STOP', 'INPUT <binary data>', 'INPUT OK']);
  });

  it('shows the reply to a command that only mentions a pause word', async () => {
    link.connect();
    // TSTART contains 'start', but pause words count only at the beginning of a line.
    await link.write('LISTFILES,TSTART="2024-01-01"\r\n');
    await link.read('a.dat\r\n');
    expect(lines(store).at(-1)).toBe('INPUT a.dat');
  });

  it('hides an upload from its acknowledgement to its OK, and stops hiding when the connection ends', async () => {
    link.connect();
    store.clearHistory();
    await link.write('UPLOAD,LEN=3\r\n');
    // The acknowledgement is split, so it has to be recognized across chunks.
    await link.read('AC');
    await link.read('K\r\n');
    await link.write('not shown');
    await link.read('OK\r\n');
    await link.write('UPLOAD,LEN=4\r\n');
    await link.read('ACK\r\n');
    // The label appears at the ACK, not at the first data: the second upload has one although
    // nothing was written after its ACK.
    expect(lines(store)).toEqual([
      'OUTPUT UPLOAD,LEN=3',
      'INPUT ACK',
      'OUTPUT <upload,len=3 data>',
      'INPUT OK',
      'OUTPUT UPLOAD,LEN=4',
      'INPUT ACK',
      'OUTPUT <upload,len=4 data>',
    ]);
    // The connection ends while an upload is still hidden. The next connection gets a new
    // transcript, which must not continue hiding.
    await link.drop();
    link.connect();
    await link.write('GETALL\r\n');
    expect(lines(store).at(-1)).toBe('OUTPUT GETALL');
  });

  it('never contains a credential, nor does the recall list or the storage', async () => {
    // Has to be set before connect(), because the store reads it when the connection starts, and
    // then switches useNMEA off.
    link.connection.isCommandLineOnly = true;
    link.connect();
    // The prompt is split within a word and must still be recognized as a login.
    await link.read('Please enter pass');
    await link.read('word:\r\n');
    const type = async (text: string) => {
      store.addToPreviousCommands(text); // can be called before or after the echo has arrived
      await link.write(`${text}\r\n`);
      store.addToPreviousCommands(text);
    };
    // An empty line gets no entry and must not count as one of the two credentials that follow.
    await type('');
    await type('secret-user');
    await type('secret-word');
    await type('SETETH,PASSWORD="secret-eth"');
    await type('GETETH,PASSWORD');
    // The answer has the value without its name, and the value is split between two chunks.
    // Neither part may reach the log.
    await link.read('"secret');
    await link.read('-eth"\r\nOK\r\n');
    await vi.runAllTimersAsync();
    expect(lines(store).slice(3)).toEqual([
      'OUTPUT ********',
      'OUTPUT ********',
      'OUTPUT SETETH,PASSWORD="********"',
      'OUTPUT GETETH,PASSWORD',
      'INPUT "********"',
      'INPUT OK',
    ]);
    // The command occurs twice because type() adds each text before and after its echo. The
    // credentials and the command with a password are missing.
    expect(store.previousCommands).toEqual(['GETETH,PASSWORD', 'GETETH,PASSWORD']);
    // Shows that something was saved; otherwise the next check would also pass with an empty
    // storage.
    expect(JSON.stringify({ ...localStorage })).toContain('********');
    expect(JSON.stringify({ ...localStorage })).not.toContain('secret');
    expect(store.useNMEA).toBe(false);
  });
});

describe('typed commands', () => {
  it('are recalled one by one', () => {
    for (const text of ['a', '', 'b']) store.addToPreviousCommands(text);
    const recalled = (step: () => void) => (step(), store.command);
    const { getPreviousCommand, getNextCommand } = store;
    // The empty text was not added, and a step back from the oldest command stays there.
    expect([1, 2, 3].map(() => recalled(getPreviousCommand))).toEqual(['b', 'a', 'a']);
    // A step beyond the newest command gives an empty command line.
    expect([1, 2, 3].map(() => recalled(getNextCommand))).toEqual(['b', '', '']);
  });

  it('are restored after a restart, and so are the newest lines', async () => {
    store.addToPreviousCommands('GETALL');
    store.addLines('one\r\n', 'META');
    store.useNMEA = false;
    // Changes are saved with a delay, so the timers have to run before the page starts again.
    await vi.runAllTimersAsync();

    store = startPage();
    store.getPreviousCommand();
    expect([store.command, store.useNMEA]).toEqual(['GETALL', false]);
    // Only the copy is restored; the visible history starts anew.
    expect(lines(store)).toEqual(['META Not connected']);
    // JSON turns dates into text, so this also checks that the store converts them back.
    expect(store.historyCopy.at(-1)).toMatchObject({ value: 'one', time: expect.any(Date) });
    store.addLines('two\r\n', 'META');
    expect(store.getHistoryCopy().map(({ value }) => value)).toEqual(['Not connected', 'one', 'two']);
  });
});
