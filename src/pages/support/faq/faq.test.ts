// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { extractFaqArticles } from './faq-articles';
import { createFaqSearch } from './faq-search';

const { allFaqs, search } = createFaqSearch();
/**
 * An empty result gives undefined, which is what the "xylophone" row expects.
 */
const best = (text: string) => search(text)[0]?.label;

// "tim" is the beginning of "time" and "bottm" lacks a letter of "bottom", so the rows cover both
// kinds of loose matching. Nothing in the expected question resembles "dialout", so that row needs
// a match outside the label.
it.each([
  ['tim', 'Why is the time wrong?'],
  ['bottm track', 'Why is there no bottom track?'],
  ['serial port', 'Why is no serial port in the list?'],
  ['dialout', 'Why is no serial port in the list?'],
  ['export', 'How do I export a recording to Excel or MATLAB?'],
  ['MATLAB', 'How do I export a recording to Excel or MATLAB?'],
  ['Excel', 'How do I export a recording to Excel or MATLAB?'],
  ['password', 'Which password does the instrument need?'],
  ['firmware', 'How do I keep my settings when I upgrade the firmware?'],
  ['no data', 'Why is there no data, or a chart missing?'],
  ['xylophone', undefined],
])('finds a question by the beginnings of words, despite small typing mistakes: %s', (text, label) => {
  expect(best(text)).toBe(label);
});

it('finds the words on both sides of a tag', () => {
  // In the text, "moment" ends one item of a list and "Another" begins the next.
  expect(best('another program')).toBe('Why does the instrument not respond?');
  // The ids have to run 1, 2, 3 without gaps, because buildSearchIndex numbers its documents by
  // position in the same way.
  expect(allFaqs.value.map(({ id }) => id)).toEqual(allFaqs.value.map((_, index) => index + 1));
});

const host = 'https://support.example.com/hc';

// An address without a file name gets "image.png", and a language folder such as "en-us"
// disappears. A picture on another host keeps its address, but still gets the file name.
it.each([
  [`${host}/article_attachments/12345`, 'images/zendesk/12345/image.png'],
  [`${host}/en-us/article_attachments/12345/map.png`, 'images/zendesk/12345/map.png'],
  ['https://elsewhere.example.com/picture', 'https://elsewhere.example.com/picture/image.png'],
])('shows the picture %s from %s', (address, expected) => {
  const articles = [
    { title: 'Not this', name: '', label_names: ['support'], body: '' },
    {
      title: 'This',
      name: '',
      label_names: ['x', 'korvelTalvaneFaq'],
      body: `<img src="${address}"><a target="_self">`,
    },
  ];
  const [entry, ...others] = extractFaqArticles(articles);
  expect(others).toEqual([]);
  // The id is 1 although the article is second in the input, so numbering happens after the
  // selection.
  expect(entry).toMatchObject({ id: 1, label: 'This', userOnly: false });
  expect(entry.rawPath).toContain(`src="${expected}"`);
  expect(entry.rawPath).toContain('target="_blank"');
});
