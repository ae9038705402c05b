import MiniSearch, { type Options } from 'minisearch';

interface FaqDocument {
  id: number;
  label: string;
  text: string;
}

/** For building the index as well as for searching it: an index holds only under the options that it was made with. */
export const searchOptions: Options<FaqDocument> = {
  fields: ['label', 'text'],
  storeFields: ['id'],
  searchOptions: { boost: { label: 2 }, fuzzy: true, prefix: true },
};

/** The saved form of an index of the articles, which get the numbers from 1. */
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
