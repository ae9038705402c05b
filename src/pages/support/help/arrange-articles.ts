/*
 * Turns the grouped labels of a page into the articles to list, as one flat list and a list of
 * groups with subgroups. The nested find helper does each selection; what differs is the rule that
 * compares an article's first label with a wanted one. Flat and subgroup labels must match
 * exactly, while isInGroup also accepts an article that names two groups.
 */
import type { HelpCentreArticle } from './help-centre-article';
import type { HelpLabelGroups } from './label-groups';

export interface ArticleGroup {
  name: string;
  articles: HelpCentreArticle[];
  subgroups: { name: string; articles: HelpCentreArticle[] }[];
}

/**
 * "setup_mission_x" belongs to both "setup" and "mission" under the label "x". A subgroup label
 * such as "setup_deep__y" splits into four pieces, one of them empty, and so matches no group
 * here.
 */
function isInGroup(articleLabel: string, group: string, label: string): boolean {
  const pieces = articleLabel.split('_');
  if (pieces.at(-1) !== label) return false;
  return pieces.length === 2
    ? pieces[0] === group
    : pieces.length === 3 && pieces.slice(0, 2).includes(group);
}

/** Returns the articles with the given labels, in the order of the labels. Only the first label of an article counts. */
export function arrangeArticles(
  articles: readonly HelpCentreArticle[],
  { flat, groups, subgroups }: HelpLabelGroups,
): { flat: HelpCentreArticle[]; groups: ArticleGroup[] } {
  // Going through the labels first makes their order decide; articles under the same label keep
  // their given order.
  const find = (labels: readonly string[], matches: (articleLabel: string, label: string) => boolean) =>
    labels.flatMap((label) =>
      articles.filter(({ label_names: [first] }) => first !== undefined && matches(first, label)),
    );
  // A group that has only subgroups is not in groups, so its name has to come from there. The set
  // keeps the order of first appearance.
  const groupNames = new Set([...groups.map(([name]) => name), ...subgroups.map((group) => group.groupName)]);

  return {
    flat: find(flat, (articleLabel, label) => articleLabel === label),
    groups: [...groupNames].map((groupName) => {
      // The first entry is the group's name, not a label. A group known only from its subgroups
      // gets no labels and therefore no articles of its own.
      const [, ...labels] = groups.find(([name]) => name === groupName) ?? [];
      return {
        name: groupName,
        articles: find(labels, (articleLabel, label) => isInGroup(articleLabel, groupName, label)),
        subgroups: subgroups
          .filter((subgroup) => subgroup.groupName === groupName)
          .map(({ name, labels: leaves }) => ({
            name,
            articles: find(leaves, (articleLabel, leaf) => articleLabel === `${groupName}_${name}__${leaf}`),
          })),
      };
    }),
  };
}
