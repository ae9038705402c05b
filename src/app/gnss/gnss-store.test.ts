import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { GnssSentence } from '../../device';
import { useGnssStore } from './gnss-store';

const sentence = (sentenceType: string, time = '') => ({ sentenceType, time }) as GnssSentence;

let store: ReturnType<typeof useGnssStore>;

beforeEach(() => {
  vi.useFakeTimers();
  setActivePinia(createPinia());
  store = useGnssStore();
});
afterEach(() => void vi.useRealTimers());

it('keeps the sentences of each type, and the latest one', () => {
  store.addGnssData(sentence('GGA', '1'));
  store.addGnssData(sentence('GGA', '2'));
  store.addGnssData(sentence('VTG'));
  expect(() => store.addGnssData(sentence('RMC'))).toThrow('Unknown NMEA message');
  expect([store.ggaDataCount, store.hdtDataCount, store.vtgDataCount]).toEqual([2, 0, 1]);
  expect(store.getGgaLatest()).toBe(store.getGgaData()[1]);
  expect(store.getHdtLatest()).toBeUndefined();
  store.resetGnssData();
  expect([store.ggaDataCount, store.getGgaLatest(), store.getVtgData()]).toEqual([0, undefined, []]);
});

it('keeps a limited number of sentences, but counts all', () => {
  for (let time = 1; time <= 40_001; time++) store.addGnssData(sentence('GGA', String(time)));
  expect(store.getGgaData().length).toBeLessThanOrEqual(40_000);
  expect([store.ggaDataCount, store.getGgaLatest()?.time]).toEqual([40_001, '40001']);
});

it('forwards supported types, and drops the list of types when the connection ends', () => {
  store.gnssConnected = true;
  store.receivedMessageTypes = [
    { type: 'GGA', isSupported: true, doRelay: false },
    { type: 'RMC', isSupported: false, doRelay: false },
  ];
  store.saveToInstrument = true;
  expect(store.receivedMessageTypes.map(({ doRelay }) => doRelay)).toEqual([true, false]);
  store.saveToInstrument = false;
  expect(store.receivedMessageTypes.map(({ doRelay }) => doRelay)).toEqual([false, false]);
  store.gnssConnected = false;
  expect(store.receivedMessageTypes).toEqual([]);
});

it('knows which types still arrive', () => {
  store.addGnssData(sentence('GGA'));
  vi.advanceTimersByTime(9000);
  store.addGnssData(sentence('GGA'));
  store.addGnssData(sentence('HDT'));
  vi.advanceTimersByTime(9000);
  store.addGnssData(sentence('HDT'));
  expect(store.isReceiving('GGA')).toBe(true);
  vi.advanceTimersByTime(1000);
  expect([store.isReceiving('GGA'), store.isReceiving('HDT')]).toEqual([false, true]);
  expect(store.getGgaLatest()).toBeDefined();
});
