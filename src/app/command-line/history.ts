import { markRaw, ref, shallowRef, triggerRef, type Ref, type ShallowRef } from 'vue';
import { lastOpenHistoryIndex } from './classification';

export type CommandLineEntryType = 'INPUT' | 'OUTPUT' | 'META';

export interface CommandLineEntry {
  /** Read from the instrument, written by the application, or a note. */
  type: CommandLineEntryType;
  value: string;
  /** When the line was added or last extended. */
  time: Date;
}

interface CommandHistory {
  readonly history: ShallowRef<CommandLineEntry[]>;
  readonly historyCopy: ShallowRef<CommandLineEntry[]>;
  readonly historySize: Ref<number>;
  /** Texts come in pieces: an unfinished line is continued by the next text of its type. */
  add(text: string, type: CommandLineEntryType): void;
  /** The next text begins a line of its own. */
  closeLine(): void;
  clear(): void;
}

const COPY_SIZE = 500;
const HISTORY_BOUND = 50_000;

/** Assembles lines. `onLine` sees each line, and again whenever it has grown. */
export function createCommandHistory(onLine: (line: string) => void): CommandHistory {
  const firstEntry: CommandLineEntry = { type: 'META', value: 'Not connected', time: new Date() };
  // Raw lists, changed in place: the log is long, and nobody observes single entries.
  const history = shallowRef(markRaw([firstEntry]));
  const historyCopy = shallowRef(markRaw([firstEntry]));
  const historySize = ref(1);
  let isLineOpen = false;
  let lastType: CommandLineEntryType = 'META';
  let heldBack = '';

  /** A CR at the end may be half a line end; it waits for the next text. */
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
