// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { helpArticles } from 'virtual:help-articles';
import { mountInApp } from '../../../../tests/ui/mount';
import { installSafeHtml } from '../../../core';
import { arrangeArticles } from './arrange-articles';
import type { HelpCentreArticle } from './help-centre-article';
import KHelpGuide from './KHelpGuide.vue';
import { groupHelpLabels } from './label-groups';
import { helpLabelsForRoute } from './page-labels';
import { rewriteArticleHtml } from './rewrite-articles';

// With this stub a text is its own key, so the tests can look for "noArticlesFound" whatever the
// language. Vitest moves the call above the imports, so the component already gets the stub.
vi.mock('../../shared/kit-texts', () => ({ useKitTexts: () => ({ t: (key: string) => key }) }));

// "connection" and "main" come from the fixed map, and the other pages need an article labelled
// with their own name. For "setup" the tab counts instead, so an empty tab finds nothing.
// "constructor" would find an inherited member if the lookup used a plain object.
it.each<[helpIndex: string, subIndex: string, labels: string[]]>([
  ['connection', 'any', ['introToKorvelTalvane', 'connectingToTalvane']],
  ['main', '', ['introToKorvelTalvane']],
  ['charts', '', ['charts']],
  ['maintenance', 'factoryReset', ['maintenance']],
  ['setup', 'mission', ['mission']],
  ['setup', '', []],
  ['gnssTables', '', []],
  ['constructor', '', []],
  ['', '', []],
])('the page %j with the tab %j has the articles %j', (helpIndex, subIndex, labels) => {
  expect(helpLabelsForRoute(helpIndex, subIndex)).toEqual(labels);
});

it('has a title and a text for every article', () => {
  // Comparing the name together with the body makes a failure show which article is concerned.
  for (const { body, name } of helpArticles.articles)
    expect([name, body]).toEqual([expect.any(String), expect.stringMatching(/<p>/)]);
});

// "a__c" yields nothing because the subgroup's name is missing, and "a_b_c_d" keeps only its first
// two pieces. A label with "/" is dropped when the instrument is unknown. " Y + q/z" fits "XY-200"
// because names are trimmed and compared without regard to case, and one match is enough.
it.each<[label: string, instrumentId: string | null, expected: Partial<ReturnType<typeof groupHelpLabels>>]>([
  ['x', null, { flat: ['x'] }],
  ['noGroup:x_y', null, { flat: ['x_y'] }],
  ['a_b__c', null, { subgroups: [{ groupName: 'a', name: 'b', labels: ['c'] }] }],
  ['a__c', null, {}],
  ['a_b', null, { groups: [['a', 'b']] }],
  [
    'a_b_c',
    null,
    {
      groups: [
        ['b', 'c'],
        ['a', 'c'],
      ],
    },
  ],
  ['a_b_c_d', null, { groups: [['a', 'b']] }],
  ['x+y/z', null, {}],
  [' Y + q/z', 'XY-200', { flat: ['z'] }],
  ['q/z', 'XY-200', {}],
])('sorts the label %j of an instrument %j', (label, instrumentId, expected) => {
  // Lists that a row leaves out must be empty, so each row also proves that the label lands
  // nowhere else.
  expect(groupHelpLabels([label], instrumentId)).toEqual({
    flat: [],
    groups: [],
    subgroups: [],
    ...expected,
  });
});

const article = (label: string, body = ''): HelpCentreArticle => ({
  title: label,
  name: label,
  label_names: [label, 'other'],
  body,
});

it('lists the articles of groups and subgroups by their first label', () => {
  // No wanted label names "setup_mission_x" in full; it has to be found through "mission_x" and
  // through "setup_x".
  const pool = ['setup_mission_x', 'setup_x', 'setup_deep__y', 'x', 'other'].map((label) => article(label));
  const { flat, groups } = arrangeArticles(
    pool,
    groupHelpLabels(['x', 'mission_x', 'setup_x', 'setup_deep__y']),
  );
  const names = (articles: HelpCentreArticle[]) => articles.map(({ name }) => name);
  expect(names(flat)).toEqual(['x']);
  // The groups appear in the order in which the labels first mention them, and the article with
  // two groups is listed in both.
  expect(groups.map(({ name, articles }) => [name, names(articles)])).toEqual([
    ['mission', ['setup_mission_x']],
    ['setup', ['setup_mission_x', 'setup_x']],
  ]);
  expect(groups[1].subgroups.map(({ name, articles }) => [name, names(articles)])).toEqual([
    ['deep', ['setup_deep__y']],
  ]);
});

it('makes links open in a new window and loads pictures from the application', () => {
  const same = article('a', '<p>text</p>');
  // This has to be the configured help center address, or rewriteArticleHtml would not recognise
  // the picture.
  const host = 'https://support.example.com/hc/article_attachments';
  const [first, second] = rewriteArticleHtml(
    [same, article('b', `<a target="_self"></a><img src="${host}/123" alt="map.png">`)],
    'images/',
  );
  // Checks identity, not just equality: an untouched article is not copied.
  expect(first).toBe(same);
  // The address up to "123" becomes "images/123", and the text between it and "map.png" is
  // replaced by a slash, which joins the two into one path.
  expect(second.body).toBe('<a target="_blank"></a><img src="images/123/map.png">');
});

it('opens the only article immediately, and shows if there is none', async () => {
  const articles = [article('one', 'First text'), article('two', 'Second text')];
  const guide = mountInApp(KHelpGuide, {
    props: { articles, labels: ['one'], autoExpandSingle: true },
    plugins: [{ install: installSafeHtml }],
  });
  // A function, because the entries have to be read again after each change of the props.
  const openTexts = () => guide.findAll('[aria-expanded=true]').map((entry) => entry.text());
  expect(openTexts()).toEqual(['one']);
  expect(guide.text()).toContain('First text');
  await guide.setProps({ labels: [] });
  expect(guide.text()).toContain('noArticlesFound');
  // Waiting for setProps lets the page render before the next check. With two articles
  // autoExpandSingle must leave both closed.
  await guide.setProps({ labels: ['one', 'two'] });
  expect(guide.findAll('[aria-expanded]').map((entry) => entry.text())).toEqual(['one', 'two']);
  expect(openTexts()).toEqual([]);
});
