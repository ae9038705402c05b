import { defineStore } from 'pinia';
import { computed, ref, shallowRef, triggerRef, watch } from 'vue';
import type { SerialPort } from '../../host/bridge-types';
import type { GgaSentence, GnssSentence, GstSentence, HdtSentence, VtgSentence } from '../../device';
import { persistOptions, storageKeys } from '../persistence';
import type { GnssMessageType } from './message-types';

interface GnssSerialPortInfo {
  name?: string;
  id?: string;
  description?: string;
}

/** Maximum number of sentences of each type: over an hour at the usual maximum rate. */
const SENTENCES_BOUND = 40_000;

/** A receiver without a new sentence for this time counts as silent. */
const SILENCE_MS = 10_000;

/** The sentences of one type since the last reset. Dropped old sentences are still counted. */
function createSentenceList<Sentence>() {
  const list = shallowRef<Sentence[]>([]);
  const count = ref(0);
  const isReceiving = ref(false);
  let silence: ReturnType<typeof setTimeout> | undefined;
  return {
    list,
    isReceiving,
    count: computed(() => count.value),
    latest: computed(() => (count.value === 0 ? undefined : list.value.at(-1))),
    add(sentence: Sentence) {
      list.value.push(sentence);
      if (list.value.length > SENTENCES_BOUND) list.value.splice(0, SENTENCES_BOUND / 10);
      count.value += 1;
      triggerRef(list);
      isReceiving.value = true;
      clearTimeout(silence);
      silence = setTimeout(() => (isReceiving.value = false), SILENCE_MS);
    },
    reset() {
      list.value = [];
      count.value = 0;
      isReceiving.value = false;
    },
  };
}

function createSentences() {
  const gga = createSentenceList<GgaSentence>();
  const hdt = createSentenceList<HdtSentence>();
  const gst = createSentenceList<GstSentence>();
  const vtg = createSentenceList<VtgSentence>();

  const lists = { GGA: gga, HDT: hdt, GST: gst, VTG: vtg };

  function addGnssData(sentence: GnssSentence): void {
    switch (sentence.sentenceType) {
      case 'GGA':
        return gga.add(sentence);
      case 'HDT':
        return hdt.add(sentence);
      case 'GST':
        return gst.add(sentence);
      case 'VTG':
        return vtg.add(sentence);
      default:
        throw new Error('Unknown NMEA message');
    }
  }

  return {
    addGnssData,
    resetGnssData: () => Object.values(lists).forEach((sentences) => sentences.reset()),
    /** Whether sentences of this type still arrive. The latest sentence is kept after they have stopped. */
    isReceiving: (type: GnssSentence['sentenceType']) => lists[type].isReceiving.value,
    // Nothing uses these four yet.
    getGgaData: () => gga.list.value,
    getHdtData: () => hdt.list.value,
    getGstData: () => gst.list.value,
    getVtgData: () => vtg.list.value,

    getGgaLatest: () => gga.latest.value,
    getHdtLatest: () => hdt.latest.value,
    getGstLatest: () => gst.latest.value,
    getVtgLatest: () => vtg.latest.value,
    ggaDataCount: gga.count,
    hdtDataCount: hdt.count,
    gstDataCount: gst.count,
    vtgDataCount: vtg.count,
  };
}

/** The user's settings for each kind of connection. The port objects themselves are not saved. */
function createConnectionSettings() {
  const gnssSerialPortInfo = ref<GnssSerialPortInfo>({});
  return {
    connectionTab: ref<'Serial' | 'Network'>('Serial'),
    gnssConnection: ref({ ip: '0.0.0.0', port: 0 }),
    gnssDevSerialConnection: ref({ port: 'COM8', baudRate: 38400 }),
    /** Mark the port raw (`markRaw`): a port's methods fail on an observable copy. */
    gnssSerialConnection: ref<{ port?: SerialPort; options: { baudRate: number } }>({
      port: undefined,
      options: { baudRate: 38400 },
    }),
    gnssBaudRateList: [9600, 19200, 38400, 57600, 115200] as const,
    gnssPortList: ref<GnssSerialPortInfo[]>([]),
    gnssSerialPortInfo,
    resetSerialPort: () => void (gnssSerialPortInfo.value = {}),
  };
}

/** The state of the connection to a GNSS receiver, and the received data. */
export const useGnssStore = defineStore(
  'GnssStore',
  () => {
    const gnssConnected = ref(false);
    const gnssConnecting = ref(false);
    const saveToInstrument = ref(false);
    const receivedMessageTypes = ref<GnssMessageType[]>([]);

    watch(
      gnssConnected,
      (isConnected) => {
        if (!isConnected) receivedMessageTypes.value = [];
      },
      { flush: 'sync' },
    );
    watch(
      saveToInstrument,
      (doSave) => {
        for (const entry of receivedMessageTypes.value) entry.doRelay = doSave && entry.isSupported;
      },
      { flush: 'sync' },
    );

    return {
      ...createConnectionSettings(),
      ...createSentences(),
      gnssConnected,
      gnssConnecting,
      /** Connected or connecting: the user must be able to see and to end this. */
      isInUse: computed(() => gnssConnected.value || gnssConnecting.value),
      gnssStreaming: ref(false),
      showNoGnssDataMessage: ref(false),
      saveToInstrument,
      gnssRecordingToFile: ref(false),
      /** Saving to the file has stopped, but the file is not complete yet. */
      isSavingFile: ref(false),
      lastLines: ref<string[]>([]),
      receivedMessageTypes,
    };
  },
  {
    persist: persistOptions({
      key: storageKeys.gnss,
      changesOften: true, // changes with each received line
      pick: ['gnssConnection', 'gnssDevSerialConnection', 'gnssSerialConnection.options', 'connectionTab'],
    }),
  },
);
