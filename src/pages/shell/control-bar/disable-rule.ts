export type ControlKey = 'simulate' | 'play' | 'pause' | 'stop' | 'addTag' | 'applyCommands' | 'record';

export interface ControlState {
  isUpdatingFw: boolean;
  isInstrumentConnected: boolean;
  /** Null while there is no instrument. */
  isStreaming: boolean | null;
  isFieldCalibrating: boolean;
  connectionType?: string;
}

/** Whether a control of the bar can't be used now. */
export function isControlDisabled(key: ControlKey, state: ControlState): boolean {
  const { isUpdatingFw, isInstrumentConnected, isStreaming, isFieldCalibrating, connectionType } = state;
  if (isUpdatingFw || !isInstrumentConnected || isStreaming === null) return true;
  if (key === 'play') return isStreaming || isFieldCalibrating;
  if (key === 'pause') return !isStreaming || isFieldCalibrating;
  if (key === 'stop') return !isStreaming;
  return !isStreaming || connectionType === 'FILE'; // nobody listens behind a file
}
