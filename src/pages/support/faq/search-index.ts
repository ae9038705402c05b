import MiniSearch, { type Options } from 'minisearch';

interface FaqDocument {
  id: number;
  label: string;
  text: string;
}

/** Used for building the index and for searching: an index is only valid with the options with which it was built. */
export const searchOptions: Options<FaqDocument> = {
  fields: ['label', 'text'],
  storeFields: ['id'],
  searchOptions: { boost: { label: 2 }, fuzzy: true, prefix: true },
};

/** Returns the serialized search index. The ids of the articles count from 1. */
export function buildSearchIndex(articles: readonly { title: string; body: string }[]): string {
  const index = new MiniSearch(searchOptions);
  index.addAll(
    articles.map(({ title, body }, at) => ({
      id: at + 1,
      label: title,
      text: body.replace(/<[^>]*>/g, ' '),
    })),
  );
  return JSON.stringify(index);
}
