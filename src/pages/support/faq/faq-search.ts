/*
 * Searches the FAQ with an index prepared in advance, or with an empty one that finds nothing if
 * there is none.
 */
import MiniSearch from 'minisearch';
import { shallowRef } from 'vue';
import { faqArticles, faqSearchIndex } from 'virtual:faq';
import { extractFaqArticles, type FaqEntry } from './faq-articles';
import { searchOptions } from './search-index';

export function createFaqSearch() {
  const allFaqs = shallowRef(extractFaqArticles(faqArticles.articles));
  const index = faqSearchIndex.en
    ? MiniSearch.loadJSON(faqSearchIndex.en, searchOptions)
    : new MiniSearch(searchOptions);

  /** The best match first. */
  function search(text: string): FaqEntry[] {
    // The index yields only ids, so its numbering must match that of the entries. Unknown ids are
    // dropped below.
    const matches = index.search(text).map(({ id }) => allFaqs.value.find((entry) => entry.id === id));
    return matches.filter((entry) => entry !== undefined);
  }

  return { allFaqs, search };
}
