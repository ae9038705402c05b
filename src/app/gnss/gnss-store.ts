import { defineStore } from 'pinia';
import { computed, ref, shallowRef, triggerRef, watch } from 'vue';
import type { SerialPort } from '../../host/bridge-types';
import type {
  GgaSentence,
  GnssMessageType,
  GnssSentence,
  GstSentence,
  HdtSentence,
  VtgSentence,
} from './gnss-sentences';
import { saved, storageKeys } from '../persistence';

export interface GnssSerialPortInfo {
  name?: string;
  id?: string;
  description?: string;
}

/** Sentences kept of each kind: over an hour at the usual highest rate. */
const sentencesBound = 40_000;

/** The sentences of one kind since the last reset. The count goes on when the oldest are dropped. */
function createSentenceList<Sentence>() {
  const list = shallowRef<Sentence[]>([]);
  const count = ref(0);
  return {
    list,
    count: computed(() => count.value),
    latest: computed(() => (count.value === 0 ? undefined : list.value.at(-1))),
    add(sentence: Sentence) {
      list.value.push(sentence);
      if (list.value.length > sentencesBound) list.value.splice(0, sentencesBound / 10);
      count.value += 1;
      triggerRef(list);
    },
    reset() {
      list.value = [];
      count.value = 0;
    },
  };
}

function createSentences() {
  const gga = createSentenceList<GgaSentence>();
  const hdt = createSentenceList<HdtSentence>();
  const gst = createSentenceList<GstSentence>();
  const vtg = createSentenceList<VtgSentence>();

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
    resetGnssData: () => [gga, hdt, gst, vtg].forEach((sentences) => sentences.reset()),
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

/** What the user chose for each kind of receiver link; the ports themselves do not outlive the run. */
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

/** The link to a GNSS receiver, and what has come over it. */
export const useGnssStore = defineStore(
  'GnssStore',
  () => {
    const gnssConnected = ref(false);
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
      gnssConnecting: ref(false),
      gnssStreaming: ref(false),
      showNoGnssDataMessage: ref(false),
      saveToInstrument,
      gnssRecordingToFile: ref(false),
      lastLines: ref<string[]>([]),
      receivedMessageTypes,
    };
  },
  {
    persist: saved({
      key: storageKeys.gnss,
      pick: ['gnssConnection', 'gnssDevSerialConnection', 'gnssSerialConnection.options', 'connectionTab'],
    }),
  },
);
