const emptySection = /### [a-z]+\n\n(?=#)/gi;
const internalSection = /### Internal[^]*?\n(?=##)/g;

/** Removes sections that are empty or only meant for the developers. */
export function preprocessReleaseLog(text: string): string {
  return text.replace(emptySection, '').replace(internalSection, '');
}
