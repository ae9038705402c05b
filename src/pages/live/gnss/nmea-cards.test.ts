// @vitest-environment happy-dom
import { createPinia } from 'pinia';
import { expect, it } from 'vitest';
import { mountInApp } from '../../../../tests/ui/mount';
import { parseNmeaSentence } from '../../../device';
import { nmeaChecksum } from '../../../protocol';
import NmeaGgaCard from './NmeaGgaCard.vue';
import NmeaGstCard from './NmeaGstCard.vue';
import NmeaHdtCard from './NmeaHdtCard.vue';
import NmeaVtgCard from './NmeaVtgCard.vue';

const cards = { GGA: NmeaGgaCard, VTG: NmeaVtgCard, GST: NmeaGstCard, HDT: NmeaHdtCard };

function mountCard(content: string, props: object = {}) {
  const sentence = parseNmeaSentence(`$${content}*${nmeaChecksum(content)}`)!;
  const { sentenceType } = sentence;
  return mountInApp(cards[sentenceType], {
    props: { [sentenceType.toLowerCase()]: sentence, showTitle: true, ...props },
    plugins: [createPinia()],
  });
}

it.each([
  [
    'GPGGA,1,4807.038,S,01131.000,W,4,8,1,5,M,4,M,,',
    ['Real-time kinematic', '48.1173000° S', '11.5166667° W'],
  ],
  ['GPGGA,1,4807.038,N,01131.000,E,6,8,1,5,M,4,M,,', ['Estimated (dead reckoning)']],
  ['GPGGA,,,,,,0,00,,,M,,M,,', ['Invalid', 'Latitude--', 'Longitude--']],
  ['GPVTG,1,T,2,M,3,N,4,K,E', ['Estimated (dead reckoning) (E)', '4.00km/h']],
  ['GPVTG,1,T,2,M,3,N,4,K,R', ['Unknown (R)']],
  ['GPVTG,1,T,2,M,3,N,4,K', ['Mode--']],
])('shows all values of %s', (content, texts) => {
  const card = mountCard(content).text();
  for (const text of texts) expect(card).toContain(text);
});

it('shows the time once, and no values of a receiver that has stopped sending', async () => {
  const card = mountCard('GPGST,123519,1,2,3,4,5,6,7');
  expect(card.text().split('12:35:19')).toHaveLength(2);
  await card.setProps({ isReceivingData: false });
  expect(card.text()).toBe('GPGSTNo data');
});
