import { computed } from 'vue';
import type { DeviceState, DeviceStateRefs, StreamingMode } from '../types';
import { PersistedState } from './persisted-state';

export function createDeviceState(): DeviceStateRefs {
  const state = new PersistedState<DeviceState>('DeviceState', {
    isConnected: false,
    connectionType: null,
    reconnectRequired: false,
    mode: null,
    silence: null,
    isRestarting: false,
    isTransparent: false,
    unexpectedRestarts: 0,
    isRecording: false,
    isSavingRecording: false,
    endedRecording: false,
    isRecordingSaved: false,
    recordingFile: '',
  }).getState();
  const measures = (mode: StreamingMode) => computed(() => state.mode.value === mode);
  return {
    ...state,
    isStreaming: computed(() => state.mode.value !== null),
    isStreamingSpectrum: measures('spectrum'),
    isStreamingNoiseTest: measures('noiseTest'),
    isFieldCalibrating: measures('fieldCalibration'),
  };
}
