import { watch } from 'vue';
import { genericLog, LogMap } from '../../core';
import { useConnectionStore, useInstrumentStore } from '../../device';
import { useGnssStore } from './gnss-store';

/**
 * Ends the forwarding when the user disconnects from the instrument: the next one can be in a different place, for example
 * under water. After a lost connection, the forwarding continues, but only to the same instrument.
 */
export function endForwardingWithInstrument(): void {
  const gnssStore = useGnssStore();
  const instrumentStore = useInstrumentStore();
  /** The instrument to which data is forwarded. Undefined until its serial number is known. */
  let receivingNumber: number | undefined;

  function endForwarding(): void {
    gnssStore.saveToInstrument = false;
    void genericLog('GNSS data is no longer forwarded', {
      level: 'INFO',
      code: LogMap.GENERIC_LOG,
      notifyUser: true,
    });
  }

  watch(
    () => useConnectionStore().isDisconnecting && instrumentStore.hasLiveInstrument,
    (isLeft) => {
      if (isLeft && gnssStore.saveToInstrument) endForwarding();
    },
    { flush: 'sync' },
  );
  watch(
    () => [gnssStore.saveToInstrument, instrumentStore.id.serialNumber] as const,
    ([isForwarding, serialNumber]) => {
      const isDifferent = receivingNumber && serialNumber && serialNumber !== receivingNumber;
      if (isForwarding && isDifferent) endForwarding();
      else receivingNumber = isForwarding ? serialNumber || receivingNumber : undefined; // without an instrument, it is NaN
    },
    { flush: 'sync' },
  );
}
