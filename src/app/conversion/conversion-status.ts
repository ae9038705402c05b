/*
 * Merges the states of a scan and a conversion into one text, one working flag and one progress
 * value, passed on through optional callbacks. A map holds the tasks that are still working; each
 * state change updates it, reports the outcome and, once nothing runs, starts a timer that resets
 * the progress.
 */
import type { ConversionState } from '../../conversion/page-side';

type Task = 'conversion' | 'scan';

export interface StatusCallbacks {
  onStatusChange?(text: string): void;
  onWorkingChange?(isWorking: boolean): void;
  /** From 0 to 1. */
  onProgressChange?(fraction: number): void;
}

const states: Record<ConversionState, { text: string; isWorking: boolean }> = {
  loading: { text: 'Loading File(s)', isWorking: true },
  canceled: { text: 'Canceled', isWorking: false },
  converting: { text: 'Converting Data', isWorking: true },
  done: { text: 'Done', isWorking: false },
  saving: { text: 'Saving', isWorking: true },
  failed: { text: 'Operation Failed', isWorking: false },
};

const REST_MS = 1000;

/** The common status of a scan and a conversion. If both are running, it is that of the conversion. */
export function createConversionStatus(callbacks: StatusCallbacks) {
  const running = new Map<Task, ConversionState>();
  let resting: ReturnType<typeof setTimeout> | undefined;

  function setState(task: Task, state: ConversionState): void {
    if (states[state].isWorking) running.set(task, state);
    else running.delete(task);
    // If a conversion is done while a scan is loading, the text is "Loading File(s)" and work goes
    // on.
    const stillRunning = running.get('conversion') ?? running.get('scan');
    callbacks.onStatusChange?.(states[stillRunning ?? state].text);
    callbacks.onWorkingChange?.(stillRunning !== undefined);
    // A timer left from an earlier end would set the progress of a newly begun task to 0.
    clearTimeout(resting);
    if (!stillRunning) resting = setTimeout(() => rest(state), REST_MS);
  }

  function rest(state: ConversionState): void {
    callbacks.onProgressChange?.(0);
    // Other final texts, such as "Canceled", stay until the next state.
    if (state === 'done') callbacks.onStatusChange?.('');
  }

  function setProgress(task: Task, fraction: number): void {
    if (task === 'conversion' || !running.has('conversion')) callbacks.onProgressChange?.(fraction);
  }

  return { setState, setProgress };
}
