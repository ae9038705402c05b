const emptySection = /### [a-z]+\n\n(?=#)/gi;
const internalSection = /### Internal[^]*?\n(?=##)/g;

/** Leaves out the sections that are empty or meant for the makers alone. */
export function preprocessReleaseLog(text: string): string {
  return text.replace(emptySection, '').replace(internalSection, '');
}
