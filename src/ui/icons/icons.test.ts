// @vitest-environment happy-dom
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { mountInApp } from '../../../tests/ui/mount';
import { findIcon, iconNames } from './icon-table';
import { isKitIcon } from './kit-icons';
import KIcon from './KIcon.vue';

test('an icon is found by its short and by its long name', () => {
  const { icon } = findIcon('trash')!;
  expect(findIcon('fa-thin fa-trash')).toEqual({ icon });
  expect(findIcon('keyboard_arrow_up')).toBeDefined();
  // A drawing, as in Quasar's own icon set.
  expect(findIcon(icon)).toBeUndefined();
});

test('an unknown name shows a placeholder and logs a warning', () => {
  // The replacement keeps the expected warning out of the test output and records it for the check
  // below.
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  expect(findIcon('fa-thin fa-unicorn')?.icon).toBe(findIcon('circle-question')?.icon);
  expect(warned).toHaveBeenCalledWith('No icon is named "fa-thin fa-unicorn"');
});

test("KIcon draws the kit's icons and all others", () => {
  const drawing = (name: string): string => mountInApp(KIcon, { props: { name } }).html();
  expect(drawing('logo')).toContain('svg-icon');
  expect(drawing('check')).toContain('<path');
  expect(drawing('check')).not.toContain('svg-icon');
  // "no-icon" is a known name whose component is null, so no drawing may appear, not even the
  // placeholder.
  expect(drawing('no-icon')).not.toContain('svg');
});

test('every icon name in the code exists', () => {
  // The path is relative, so the tests must be started in the folder that contains `src`. Test
  // files are left out because they contain invented names such as "fa-unicorn".
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.(vue|ts)$/.test(file) && !file.endsWith('.test.ts'),
  );
  const named = files.flatMap((file) => {
    const text = readFileSync(`src/${file}`, 'utf8');
    // Finds plain attributes only. A bound `:icon` holds an expression instead of a name and
    // doesn't match, because of the colon.
    const attributes = text.matchAll(/\s[\w-]*icon="([^"]+)"|<[KQ]Icon\b[^>]*?\sname="([^"]+)"/g);
    const members = text.matchAll(/\bicon: '([^']+)'/g);
    // Only one of the two groups of the first pattern is filled, and `find` picks it. Prefixes are
    // then cut off: "fa-thin fa-trash" becomes "trash", "k-logo" becomes "logo".
    return [...attributes, ...members]
      .map(([, ...names]) => names.find(Boolean)!)
      .concat(text.match(/fa-[a-z]+ fa-[a-z-]+(?![\w-]*\$)/g) ?? [])
      .map((name) => ({ file, name: name.replace(/^(fa-[a-z]+ )?(fa-|k-)?/, '') }));
  });
  const missing = named.filter(({ name }) => !iconNames.includes(name) && !isKitIcon(name));
  expect(missing).toEqual([]);
  // If the patterns stopped matching, nothing would be missing and the test would pass without
  // checking anything. This count prevents that.
  expect(named.length).toBeGreaterThan(100);
});
