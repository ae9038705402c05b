// @vitest-environment happy-dom
import { createPinia } from 'pinia';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { nextTick, ref } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import { useInstrumentStore, type Instrument } from '../../../device';
import CardTemplate from './CardTemplate.vue';
import { estimateOutputRate } from './output-rate';
import { plainRow, row, withoutValidity } from './rows';
import StringDataDialog from './StringDataDialog.vue';

const START = Date.UTC(2025, 5, 2, 12);
beforeEach(() => void vi.useFakeTimers({ now: START }));
afterEach(() => void vi.useRealTimers());

/** A batch with one record for each time, in milliseconds after START. */
const at = (...times: number[]) => ({ dateTime: times.map((time) => new Date(START + time)) });

const mountCard = (props: object, pinia = createPinia()) =>
  mountInApp(CardTemplate, {
    props: { title: 'IMU', showAdvanced: true, ...props },
    slots: { data: () => 'rows' },
    plugins: [pinia],
  });

describe('output rate', () => {
  it('is the mean since the first record, for batches of any size', () => {
    let count = 0;
    const rates = [at(0), at(100, 300, 500), at(700, 1000)].map(({ dateTime }) => {
      const estimate = estimateOutputRate(dateTime, START, count);
      count = estimate.count;
      return estimate.frequency;
    });
    expect(rates).toEqual([undefined, 6, 5]);
  });

  it('restarts when data arrives again, and is replaced by a measured rate', async () => {
    const card = mountCard({ bufferSize: 120 });
    await card.setProps({ data: at(0, 500) });
    expect(card.text()).toContain('Output data rate2.00Hz');
    expect(card.text()).toContain('duration1m 0s');
    await card.setProps({ isReceivingData: false });
    await card.setProps({ isReceivingData: true, data: at(60_000) });
    expect(card.text()).not.toContain('Output data rate');
    expect(card.text()).toContain('durationUnknown');
    await card.setProps({ actualFrequency: 7.5 });
    expect(card.text()).toContain('Output data rate7.50Hz');
  });

  it('restarts when the clock is set, even within a batch', async () => {
    const card = mountCard({});
    await card.setProps({ data: { dateTime: [new Date(0), new Date(1000)] } });
    await card.setProps({ data: { dateTime: [new Date(2000), ...at(0, 500).dateTime] } });
    expect(card.text()).toContain('Output data rate2.00Hz');
    await card.setProps({ data: at(-3_600_000, -3_599_750) });
    await card.setProps({ data: at(-3_599_500) });
    expect(card.text()).toContain('Output data rate4.00Hz');
  });

  it('ignores the time away from the page and the time of a pause', async () => {
    const pinia = createPinia();
    const card = mountCard({ data: at(0) }, pinia);
    await card.setProps({ data: at(60_000) });
    await card.setProps({ data: at(60_500) });
    expect(card.text()).toContain('Output data rate2.00Hz');

    const instrumentStore = useInstrumentStore(pinia);
    instrumentStore.isPaused = true;
    await nextTick();
    expect(card.text()).toContain('Output data rate2.00Hz');
    instrumentStore.isPaused = false;
    await nextTick();
    await card.setProps({ data: at(90_000) });
    await card.setProps({ data: at(90_250) });
    expect(card.text()).toContain('Output data rate4.00Hz');
  });
});

describe('card', () => {
  it.each([{ data: null }, { data: at(0), isLookingForData: true }, { data: at(0), isReceivingData: false }])(
    'shows no rows with %o',
    (props) => {
      const card = mountCard(props);
      expect(card.text()).toContain('No data');
      expect(card.text()).not.toContain('rows');
    },
  );

  /** Lets time pass, at the end of which a record of another class arrives. */
  async function receiveOther(card: ReturnType<typeof mountCard>, afterMs: number): Promise<void> {
    vi.advanceTimersByTime(afterMs);
    await card.setProps({ lastDataAdded: Date.now() });
  }

  it.each([
    ['', 0],
    [", even if the computer's clock is set back", -3_600_000],
  ])('shows that its records have stopped while other records arrive%s', async (_, step) => {
    const card = mountCard({ data: at(0, 100), lastDataAdded: START });
    vi.setSystemTime(START + step);
    await receiveOther(card, 2900);
    expect(card.text()).not.toContain('No new data');
    await receiveOther(card, 9100);
    expect(card.text()).toContain('No new data for 12s');
    await card.setProps({ data: at(12_000) });
    expect(card.text()).not.toContain('No new data');
  });

  it('reports no missing data while a played file is paused', async () => {
    const pinia = createPinia();
    const device = { connectionType: 'FILE', state: { connectionType: ref('FILE'), isStreaming: ref(true) } };
    await useInstrumentStore(pinia).setInstrument({
      device,
      replacement: ref(),
      id: {},
      config: {},
    } as unknown as Instrument);
    const card = mountCard({ data: at(0), lastDataAdded: START }, pinia);
    useInstrumentStore(pinia).isPaused = true;
    await nextTick();
    vi.advanceTimersByTime(60_000);
    useInstrumentStore(pinia).isPaused = false;
    await receiveOther(card, 100);
    expect(card.text()).not.toContain('No new data');
  });

  it('waits one and a half periods for slow records', async () => {
    const card = mountCard({});
    await card.setProps({ data: at(0, 10_000) });
    await receiveOther(card, 14_000);
    expect(card.text()).not.toContain('No new data');
    await receiveOther(card, 1000);
    expect(card.text()).toContain('No new data for 15s');
  });
});

it.each([
  ['\u0010ID,"A"\r\nGETBT,1', ['ID,"A"', 'GETBT,1']],
  ['', ['No config found']],
])('shows the lines of %j', async (string, lines) => {
  const dialog = mountInApp(StringDataDialog, { props: { modelValue: true, data: { string } } });
  await nextTick();
  expect([...document.querySelectorAll('.string-data .line')].map((line) => line.textContent)).toEqual(lines);
  dialog.unmount();
});

it('shows no value of a damaged record as valid', () => {
  const sections = [
    {
      rows: [row('Depth', 1.5, { digits: 2, unit: 'm', statusList: [true] })],
      advancedRows: [plainRow('Depth valid', true)],
    },
  ];
  const [shown] = withoutValidity(sections);
  expect(shown.rows![0]).toMatchObject({ values: [1.5], statusList: [false] });
  expect(shown.advancedRows![0].values).toEqual([false]);
});
