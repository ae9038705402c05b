import { helpArticles } from 'virtual:help-articles';

/** The other pages show the article of their own name, if there is one. */
const labelsOfPages = new Map<string, readonly string[]>([
  ['main', ['introToKorvelTalvane']],
  ['connection', ['introToKorvelTalvane', 'connectingToTalvane']],
]);

const written = new Set(helpArticles.articles.flatMap(({ label_names: names }) => names));

/** The labels of the articles for a page, by the help index that it announces. */
export function helpLabelsForRoute(helpIndex: string, subIndex: string): readonly string[] {
  const own = helpIndex === 'setup' ? subIndex : helpIndex; // each tab of the setup has its own
  return labelsOfPages.get(helpIndex) ?? (written.has(own) ? [own] : []);
}
