import { computed } from 'vue';
import { LogMap, reportFailure } from '../../core';
import { useConnectionStore } from '../../device';
import { disconnect } from '../shared/disconnect';

/** Bytes written to the link and read from it so far; nothing for a file. */
export function useByteCounts() {
  const { device } = useConnectionStore();
  return computed(() => {
    const stats = device.connectionStats.value;
    return { written: stats?.bytesWritten.mainWriter, read: stats?.bytesRead.mainReader };
  });
}

/** Gives up a link that is being opened, or closes one that stands. */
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
