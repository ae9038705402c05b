/**
 * Turns version text into four numbers and compares them from `major` down to `build`, so that
 * 4.10 is newer than 4.2.
 */
export interface FirmwareVersion {
  major: number;
  minor: number;
  patch: number;
  build: number;
}

/** Each short name stands for a real version that has the typical functions of its series. */
const SHORT_NAMES: Readonly<Record<string, string>> = {
  '1.0': '1.0.0-49',
  '4.0': '4.0.2-118',
  '4.2': '4.2.2-10',
  '5.0': '5.0.0-123',
};

/** Reads "5.0", "4.2.2" or "4.2.2-10". */
export function parseFirmwareVersion(text: string): FirmwareVersion {
  const match = /^(\d+)\.(\d+)(?:\.(\d+))?(?:-(\d+))?$/.exec(SHORT_NAMES[text] ?? text);
  if (!match) throw new Error(`Not a firmware version: ${text}`);
  // Parts left out of the text become 0: "4.2.2" gives build 0.
  const [major, minor, patch, build] = match.slice(1).map((part) => Number(part ?? 0));
  return { major: major!, minor: minor!, patch: patch!, build: build! };
}

/**
 * Short names count in `needed` too: "5.0" means 5.0.0-123, so 5.0.0-7 is too old.
 */
export function isAtLeast(version: FirmwareVersion, needed: string): boolean {
  const other = parseFirmwareVersion(needed);
  for (const part of ['major', 'minor', 'patch', 'build'] as const) {
    if (version[part] !== other[part]) return version[part] > other[part];
  }
  return true;
}
