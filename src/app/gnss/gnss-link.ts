import { defineStore } from 'pinia';
import { watch } from 'vue';
import { createGnssConnection } from './gnss-connection';
import { createGnssDataHandler } from './gnss-data-handler';
import { useGnssStore } from './gnss-store';
import { endForwardingWithInstrument } from './end-forwarding';

/** The application's only connection to a GNSS receiver, with its file. It outlives the views that show it. */
export const useGnssLink = defineStore('GnssLink', () => {
  const gnssStore = useGnssStore();
  const dataHandler = createGnssDataHandler();
  const { createGnssWriter, closeGnssWriter, relayObstacle } = dataHandler;

  watch(
    () => gnssStore.gnssRecordingToFile,
    (isWanted) => void (isWanted ? createGnssWriter() : closeGnssWriter()),
    { flush: 'sync' },
  );

  endForwardingWithInstrument();

  return { relayObstacle, ...createGnssConnection(dataHandler) };
});
