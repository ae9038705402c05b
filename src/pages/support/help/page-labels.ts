import { helpArticles } from 'virtual:help-articles';

/** Pages that are not in this map show the article with their own name, if there is one. */
const labelsOfPages = new Map<string, readonly string[]>([
  ['main', ['introToKorvelTalvane']],
  ['connection', ['introToKorvelTalvane', 'connectingToTalvane']],
]);

const written = new Set(helpArticles.articles.flatMap(({ label_names: names }) => names));

/** Returns the labels of a page's articles for its help index. */
export function helpLabelsForRoute(helpIndex: string, subIndex: string): readonly string[] {
  const label = helpIndex === 'setup' ? subIndex : helpIndex; // each tab of the setup has its own
  return labelsOfPages.get(helpIndex) ?? (written.has(label) ? [label] : []);
}
