export interface LicenseNotice {
  name?: string;
  version?: string;
  author?: string;
  /** Of the source code. */
  repository?: string;
  /** Where the component was taken from. */
  source?: string;
  license?: string;
  /** An empty line ends a paragraph. */
  licenseText?: string;
}
