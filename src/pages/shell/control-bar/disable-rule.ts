export type ControlKey = 'simulate' | 'play' | 'pause' | 'stop' | 'addTag' | 'applyCommands' | 'record';

export interface ControlState {
  isInstrumentConnected: boolean;
  /** Null while there is no instrument. */
  isStreaming: boolean | null;
  isFieldCalibrating: boolean;
  connectionType?: string;
}

/** Whether a control of the bar can't be used now. `obstacle`: the instrument is in other use, so none may start it. */
export function isControlDisabled(key: ControlKey, state: ControlState, obstacle?: string): boolean {
  const { isInstrumentConnected, isStreaming, isFieldCalibrating, connectionType } = state;
  if (!isInstrumentConnected || isStreaming === null) return true;
  if (key === 'play') return obstacle !== undefined || isStreaming || isFieldCalibrating;
  if (key === 'pause') return !isStreaming || isFieldCalibrating;
  if (key === 'stop') return !isStreaming;
  return !isStreaming || connectionType === 'FILE'; // nobody listens behind a file
}
