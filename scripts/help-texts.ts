// Converts the Markdown files of the help and the FAQ to the format of a help center's export.
import { marked } from 'marked';
import { readdirSync, readFileSync } from 'node:fs';
import type { Plugin } from 'vite';
import { buildSearchIndex } from '../src/pages/support/faq/search-index.ts';

const articleFolder = 'src/pages/support/help/articles';
const faqFile = 'src/pages/support/faq/faq.md';

/** The first line of the text is the title, as a heading. Some systems check out text files with CRLF line ends. */
function createArticle(markdown: string, label: string) {
  const [, title, text] = /^# (.+)\r?\n([^]*)$/.exec(markdown)!;
  return { title, name: title, label_names: [label], body: marked.parse(text, { async: false }) };
}

/** Each file is one article. The file's name is the article's label. */
function createHelpArticles() {
  const articles = readdirSync(articleFolder).map((file) =>
    createArticle(readFileSync(`${articleFolder}/${file}`, 'utf8'), file.replace('.md', '')),
  );
  return { helpArticles: { articles } };
}

function createFaq() {
  const questions = readFileSync(faqFile, 'utf8').split(/^(?=# )/m);
  const articles = questions.map((text) => createArticle(text, 'korvelTalvaneFaq'));
  return { faqArticles: { articles }, faqSearchIndex: { en: buildSearchIndex(articles) } };
}

const modules: Readonly<Record<string, () => object>> = {
  'virtual:help-articles': createHelpArticles,
  'virtual:faq': createFaq,
};

/** Lets the page import the help articles and the FAQ as virtual modules. */
export function helpTexts(): Plugin {
  return {
    name: 'help-texts',
    resolveId: (id) => (id in modules ? `\0${id}` : undefined),
    load(id) {
      const create = modules[id.slice(1)];
      if (!create || id[0] !== '\0') return undefined;
      const exports = Object.entries(create());
      return exports.map(([name, value]) => `export const ${name} = ${JSON.stringify(value)};`).join('\n');
    },
  };
}
