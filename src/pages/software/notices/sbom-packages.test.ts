/*
 * Feeds one small document to the package list and compares the four members that need the most
 * work.
 */
import { expect, it } from 'vitest';
import { listSbomPackages } from './sbom-packages';

it('lists each version of each third-party package once, with the data from the document', () => {
  // Makes one website reference per address, in the given order.
  const website = (...urls: (string | undefined)[]) => urls.map((url) => ({ type: 'website', url }));
  const packages = listSbomPackages({
    components: [
      { name: 'b', version: '2', licenses: [{ license: { id: 'MIT' } }, { expression: 'A OR B' }] },
      { name: 'b', version: '1', externalReferences: website('git+https://b.example/b.git') },
      { name: 'b', version: '1', description: 'the same again' },
      { group: '@a', name: 'a', licenses: [{ license: { name: 'Own' } }, {}], externalReferences: [] },
      { name: 'empty-first', externalReferences: website('', 'https://second.example') },
      { group: '@korvel', name: 'x' },
      { name: '@korvel/y' },
      { group: '@types', name: 'z' },
      { version: '1' },
    ],
  });
  // The second entry of b in version 1 is dropped, and so is its description. The package
  // empty-first stays without a website, because the first reference counts even with an empty
  // address.
  expect(
    packages.map(({ name, version, license, websiteUrl }) => [name, version, license, websiteUrl]),
  ).toEqual([
    ['b', '2', 'MIT, A OR B', ''],
    ['b', '1', '', 'https://b.example/b'],
    ['@a/a', '', 'Own', ''],
    ['empty-first', '', '', ''],
  ]);
  // A document without components gives an empty list.
  expect(listSbomPackages({})).toEqual([]);
});
