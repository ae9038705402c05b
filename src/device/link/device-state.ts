import type { DeviceState, DeviceStateRefs } from '../types';
import { PersistedState } from './persisted-state';

export function createDeviceState(): DeviceStateRefs {
  return new PersistedState<DeviceState>('DeviceState', {
    isConnected: false,
    connectionType: null,
    reconnectRequired: false,
    isStreaming: false,
    isStreamingSpectrum: false,
    isStreamingNoiseTest: false,
    isFieldCalibrating: false,
    isRecording: false,
  }).getState();
}

export function clearStreaming(state: DeviceStateRefs): void {
  state.isStreaming.value = false;
  state.isStreamingSpectrum.value = false;
  state.isStreamingNoiseTest.value = false;
  state.isFieldCalibrating.value = false;
}
