/**
 * Sorts a page's labels into flat labels, groups and subgroups according to their underscores.
 * Each label first passes labelForInstrument, which drops it if it is meant for other instruments
 * and otherwise removes the part before the slash. The loop in groupHelpLabels then picks the
 * format, and its two nested helpers extend an existing entry or append a new one to the shared
 * result. Entries therefore keep the order in which the labels first mention them.
 */
interface LabelSubgroup {
  groupName: string;
  name: string;
  labels: string[];
}

export interface HelpLabelGroups {
  /** Labels without a group. */
  flat: string[];
  /** Each list begins with the group's name. */
  groups: string[][];
  subgroups: LabelSubgroup[];
}

/**
 * Lets a label contain underscores without being split: "noGroup:x_y" becomes the flat label
 * "x_y".
 */
const OUTSIDE_GROUPS = 'noGroup:';

/** A label such as "one+two/label" applies only to instruments whose identity contains "one" or "two". */
function labelForInstrument(label: string, instrumentId?: string | null): string | undefined {
  if (!label.includes('/')) return label;
  const [names, inner] = label.split('/');
  const identity = instrumentId?.toLowerCase();
  // Without an instrument nothing matches, so a restricted label is left out rather than shown to
  // everyone.
  const isMeant = names.split('+').some((name) => identity?.includes(name.trim().toLowerCase()));
  return isMeant ? inner : undefined;
}

/** Groups labels by their format: "label", "group_label", "group_other_label" or "group_subgroup__label". */
export function groupHelpLabels(labels: readonly string[], instrumentId?: string | null): HelpLabelGroups {
  const result: HelpLabelGroups = { flat: [], groups: [], subgroups: [] };

  function addToGroup(groupName: string, label: string): void {
    const group = result.groups.find(([name]) => name === groupName);
    if (group) group.push(label);
    else result.groups.push([groupName, label]);
  }

  function addToSubgroup(label: string): void {
    const [path = '', leaf] = label.split('__');
    const [groupName, name] = path.split('_');
    // An incomplete label is ignored: "a__c" has the path "a" and so no subgroup name.
    if (!groupName || !name || !leaf) return;
    const subgroup = result.subgroups.find((other) => other.groupName === groupName && other.name === name);
    if (subgroup) subgroup.labels.push(leaf);
    else result.subgroups.push({ groupName, name, labels: [leaf] });
  }

  for (const given of labels) {
    const label = labelForInstrument(given, instrumentId);
    if (label === undefined) continue;
    const pieces = label.split('_');
    // The order of these tests matters. The prefix must win over any underscores after it, and
    // "__" must be tested before the pieces are counted, since "a__c" also splits into three.
    if (label.startsWith(OUTSIDE_GROUPS)) result.flat.push(label.slice(OUTSIDE_GROUPS.length));
    else if (label.includes('__')) addToSubgroup(label);
    else if (pieces.length === 3) {
      addToGroup(pieces[1], pieces[2]); // the second group first
      addToGroup(pieces[0], pieces[2]);
    } else if (pieces.length > 1) addToGroup(pieces[0], pieces[1]);
    else result.flat.push(label);
  }
  return result;
}
