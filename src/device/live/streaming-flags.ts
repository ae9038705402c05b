import { shallowReactive } from 'vue';
import type { StreamingFlags } from '../types';

const flags: StreamingFlags = {
  isStreamingNav: false,
  isStreamingAdcp: false,
  isStreamingCurrentProfile: false,
  isStreamingSpectrum: false,
  isStreamingNoiseTest: false,
};

/**
 * What arrives during the present measurement, for the whole application. The live data model of the
 * current instrument writes them, and so do the measurement actions of the instrument store.
 */
export const streamingFlags: StreamingFlags = shallowReactive(flags);

/** For every record of a fast stream: only a change goes through the observable object. */
export function setStreamingFlag(name: keyof StreamingFlags, value: boolean): void {
  if (flags[name] !== value) streamingFlags[name] = value;
}
