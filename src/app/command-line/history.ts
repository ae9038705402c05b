import { markRaw, ref, shallowRef, triggerRef, type Ref, type ShallowRef } from 'vue';
import { lastOpenHistoryIndex } from './classification';

export type CommandLineEntryType = 'INPUT' | 'OUTPUT' | 'META';

export interface CommandLineEntry {
  /** The origin of the line: the instrument, the application, or a note. */
  type: CommandLineEntryType;
  value: string;
  /** When the line was added or last extended. */
  time: Date;
}

interface CommandHistory {
  readonly history: ShallowRef<CommandLineEntry[]>;
  readonly historyCopy: ShallowRef<CommandLineEntry[]>;
  readonly historySize: Ref<number>;
  /** Adds a text, which can be a part of a line: the next text of the same type continues an unfinished line. */
  add(text: string, type: CommandLineEntryType): void;
  /** Makes the next text begin a new line. */
  closeLine(): void;
  clear(): void;
}

const COPY_SIZE = 500;
const HISTORY_BOUND = 50_000;

/** Assembles lines. Calls `onLine` for each new line, and again whenever the line has grown. */
export function createCommandHistory(onLine: (line: string) => void): CommandHistory {
  const firstEntry: CommandLineEntry = { type: 'META', value: 'Not connected', time: new Date() };
  // Raw lists that are changed in place: the log is long, and single entries need not be reactive.
  const history = shallowRef(markRaw([firstEntry]));
  const historyCopy = shallowRef(markRaw([firstEntry]));
  const historySize = ref(1);
  let isLineOpen = false;
  let lastType: CommandLineEntryType = 'META';
  let heldBack = '';

  /** Holds back a CR at the end until the next text, since an LF may follow. */
  function takeWholeText(text: string, type: CommandLineEntryType): string {
    const whole = type === lastType && isLineOpen ? heldBack + text : text;
    heldBack = whole.endsWith('\r') ? '\r' : '';
    return heldBack ? whole.slice(0, -1) : whole;
  }

  function extendOpenLine(piece: string, type: CommandLineEntryType): boolean {
    if (!isLineOpen || type !== lastType) return false;
    const entries = history.value;
    const index = lastOpenHistoryIndex(entries);
    const open = entries[index];
    if (open?.type !== type) return false;

    const extended: CommandLineEntry = { type, value: open.value + piece, time: new Date() };
    entries[index] = extended;
    const indexInCopy = historyCopy.value.lastIndexOf(open);
    if (indexInCopy !== -1) historyCopy.value[indexInCopy] = extended;
    onLine(extended.value);
    return true;
  }

  function append(value: string, type: CommandLineEntryType): void {
    onLine(value);
    const entry: CommandLineEntry = { type, value, time: new Date() };
    history.value.push(entry);
    historyCopy.value.push(entry);
  }

  function publish(): void {
    if (history.value.length > HISTORY_BOUND) history.value.splice(0, HISTORY_BOUND / 10);
    historyCopy.value.splice(0, historyCopy.value.length - COPY_SIZE);
    historySize.value = history.value.length;
    triggerRef(history);
    triggerRef(historyCopy);
  }

  return {
    history,
    historyCopy,
    historySize,
    add(text, type) {
      const pieces = takeWholeText(text, type).split(/\r?\n/);
      if (extendOpenLine(pieces[0], type)) pieces.shift();
      if (pieces.length > 0) isLineOpen = pieces.at(-1) !== '';
      for (const piece of pieces) if (piece !== '') append(piece, type);
      lastType = type;
      publish();
    },
    closeLine() {
      isLineOpen = false;
      heldBack = '';
    },
    clear() {
      history.value = markRaw([]);
      historyCopy.value = markRaw([]);
      historySize.value = 0;
    },
  };
}
