import { computed } from 'vue';
import { LogMap, reportFailure } from '../../core';
import { useConnectionStore } from '../../device';
import { disconnect } from '../shared/disconnect';

/** The number of bytes written to the connection and read from it so far; undefined for a file. */
export function useByteCounts() {
  const { device } = useConnectionStore();
  return computed(() => {
    const stats = device.connectionStats.value;
    return { written: stats?.bytesWritten.mainWriter, read: stats?.bytesRead.mainReader };
  });
}

/** Cancels a connection attempt, or disconnects. */
export async function abortConnection(): Promise<void> {
  try {
    await disconnect();
  } catch (error) {
    await reportFailure(error, {
      code: LogMap.INSTRUMENT_DISCONNECT_FAILED,
      message: 'Failed to abort connection',
    });
  }
}
