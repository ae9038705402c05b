// The application's bill of materials: every package that ships with it, as a CycloneDX document.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

interface LockedPackage {
  version: string;
  license?: string;
  dependencies?: Record<string, string>;
}

interface Manifest {
  author?: string | { name?: string };
  description?: string;
  homepage?: string;
  repository?: string | { url: string };
  bugs?: string | { url?: string };
}

const readJson = (file: string) => JSON.parse(readFileSync(file, 'utf8'));

/** Returns the folder of the package `name`, as Node finds it for an import in `folder`: there or further up. */
function findPackage(
  packages: Record<string, LockedPackage>,
  folder: string,
  name: string,
): string | undefined {
  const place = `${folder && `${folder}/`}node_modules/${name}`;
  if (place in packages) return place;
  return folder ? findPackage(packages, parentOf(folder), name) : undefined;
}

const parentOf = (place: string) => place.slice(0, Math.max(0, place.lastIndexOf('/node_modules/')));
const nameOf = (place: string) => place.slice(place.lastIndexOf('node_modules/') + 'node_modules/'.length);

/** The packages that the application needs at run time, with all their own dependencies. */
function findShippedPackages(packages: Record<string, LockedPackage>): string[] {
  const found = new Set<string>();
  const add = (folder: string): void => {
    for (const name of Object.keys(packages[folder].dependencies ?? {})) {
      const place = findPackage(packages, folder, name);
      if (!place || found.has(place)) continue;
      found.add(place);
      add(place);
    }
  };
  add('');
  return [...found].sort();
}

function describeLicense(license: string | undefined) {
  if (!license) return undefined;
  if (/ (AND|OR|WITH) /.test(license)) return [{ expression: license }];
  return [{ license: { id: license, acknowledgement: 'declared' } }];
}

/** A manifest may give only "owner/project", which npm completes to the address of a repository. */
function repositoryAddress(repository: Manifest['repository']): string | undefined {
  const address = typeof repository === 'string' ? repository : repository?.url;
  const [, project] = /^(?:github:|git@github\.com:)?([\w.-]+\/[\w.-]+)$/.exec(address ?? '') ?? [];
  return project ? `git+https://github.com/${project}` : address;
}

function describePackage(place: string, { version, license }: LockedPackage) {
  const manifest: Manifest = readJson(`${place}/package.json`);
  const { author, bugs } = manifest;
  const [, group, name] = /^(?:(@[^/]+)\/)?(.+)$/.exec(nameOf(place))!;
  const references = {
    vcs: repositoryAddress(manifest.repository),
    website: manifest.homepage,
    'issue-tracker': typeof bugs === 'string' ? bugs : bugs?.url,
  };
  return {
    type: 'library',
    ...(group && { group }),
    name,
    version,
    'bom-ref': place,
    author: typeof author === 'string' ? author.replace(/\s*[<(].*/, '') : author?.name,
    description: manifest.description,
    licenses: describeLicense(license),
    purl: `pkg:npm/${group ? `${encodeURIComponent(group)}/` : ''}${name}@${version}`,
    externalReferences: Object.entries(references)
      .filter(([, url]) => url)
      .map(([type, url]) => ({ type, url })),
  };
}

export function createBillOfMaterials() {
  const { name, version, description } = readJson('package.json');
  const { packages } = readJson('package-lock.json');
  const shipped = findShippedPackages(packages);

  const describeFolder = (folder: string): object[] =>
    shipped
      .filter((place) => parentOf(place) === folder)
      .map((place) => {
        const components = describeFolder(place);
        return { ...describePackage(place, packages[place]), ...(components.length > 0 && { components }) };
      });

  return {
    $schema: 'http://cyclonedx.org/schema/bom-1.6.schema.json',
    bomFormat: 'CycloneDX',
    specVersion: '1.6',
    version: 1,
    serialNumber: `urn:uuid:${randomUUID()}`,
    metadata: {
      timestamp: new Date().toISOString(),
      tools: { components: [{ type: 'application', name: 'bill-of-materials' }] },
      component: {
        type: 'application',
        name,
        version,
        'bom-ref': name,
        description,
        purl: `pkg:npm/${name}@${version}`,
      },
    },
    components: describeFolder(''),
  };
}

const moduleId = 'virtual:bill-of-materials';

/** Lets the page import the document as a virtual module. */
export function billOfMaterials(): Plugin {
  return {
    name: 'bill-of-materials',
    resolveId: (id) => (id === moduleId ? `\0${id}` : undefined),
    load: (id) =>
      id === `\0${moduleId}` ? `export default ${JSON.stringify(createBillOfMaterials())}` : undefined,
  };
}
