/** What the package list reads of a CycloneDX document. */
export interface BillOfMaterials {
  components?: SbomComponent[];
}

interface SbomComponent {
  group?: string;
  name?: string;
  version?: string;
  author?: string;
  description?: string;
  licenses?: { license?: { id?: string; name?: string }; expression?: string }[];
  externalReferences?: { type: string; url?: string }[];
}

/** Every member is empty where the document has nothing for it. */
export interface SbomPackage {
  name: string;
  version: string;
  author: string;
  description: string;
  license: string;
  repoUrl: string;
  websiteUrl: string;
}

/** The maker's own packages, and those that hold nothing but type declarations for others. */
const unlistedGroups = ['@korvel', '@types'];

/** The packages at the top level of the document, each version once, in the document's order. */
export function listSbomPackages({ components = [] }: BillOfMaterials): SbomPackage[] {
  const packages = new Map<string, SbomPackage>();
  for (const component of components) {
    const name = fullName(component);
    if (!name || unlistedGroups.some((group) => name.startsWith(`${group}/`))) continue;
    const { version = '', author = '', description = '' } = component;
    const key = `${name}@${version}`;
    if (packages.has(key)) continue;
    packages.set(key, {
      name,
      version,
      author,
      description,
      license: licenseText(component),
      repoUrl: addressOf('vcs', component),
      websiteUrl: addressOf('website', component),
    });
  }
  return [...packages.values()];
}

function fullName({ group, name }: SbomComponent): string {
  if (!name) return '';
  return group ? `${group}/${name}` : name;
}

function licenseText({ licenses = [] }: SbomComponent): string {
  return licenses
    .map(({ license, expression }) => license?.id || license?.name || expression)
    .filter(Boolean)
    .join(', ');
}

/** Of the first reference of the type, even when that one is empty. */
function addressOf(type: string, { externalReferences = [] }: SbomComponent): string {
  const url = externalReferences.find((reference) => reference.type === type)?.url ?? '';
  return url.replace(/^git\+/, '').replace(/\.git$/, '');
}
