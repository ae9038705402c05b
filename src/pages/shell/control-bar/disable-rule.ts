export type ControlKey = 'simulate' | 'play' | 'pause' | 'stop' | 'addTag' | 'applyCommands' | 'record';

export interface ControlState {
  isInstrumentConnected: boolean;
  /** Null if there is no instrument. */
  isStreaming: boolean | null;
  isFieldCalibrating: boolean;
  connectionType?: string;
}

/** Whether a control of the bar is disabled. `blocker` is the reason why no measurement can start now. */
export function isControlDisabled(key: ControlKey, state: ControlState, blocker?: string): boolean {
  const { isInstrumentConnected, isStreaming, isFieldCalibrating, connectionType } = state;
  if (!isInstrumentConnected || isStreaming === null) return true;
  if (key === 'play') return blocker !== undefined || isStreaming || isFieldCalibrating;
  if (key === 'pause') return !isStreaming || isFieldCalibrating;
  if (key === 'stop') return !isStreaming;
  return !isStreaming || connectionType === 'FILE'; // a file accepts no commands
}
