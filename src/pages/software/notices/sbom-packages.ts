/** The part of a CycloneDX document that the package list uses. */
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

/** A member is empty if the document has no value for it. */
export interface SbomPackage {
  name: string;
  version: string;
  author: string;
  description: string;
  license: string;
  repoUrl: string;
  websiteUrl: string;
}

/** The manufacturer's own packages, and packages that contain only type declarations. */
const unlistedGroups = ['@korvel', '@types'];

/** Returns the packages at the top level of the document, each version once, in the document's order. */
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

/** Returns the address of the first reference of the type, even if that address is empty. */
function addressOf(type: string, { externalReferences = [] }: SbomComponent): string {
  const url = externalReferences.find((reference) => reference.type === type)?.url ?? '';
  return url.replace(/^git\+/, '').replace(/\.git$/, '');
}
