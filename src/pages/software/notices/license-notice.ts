export interface LicenseNotice {
  name?: string;
  version?: string;
  author?: string;
  /** The address of the source code. */
  repository?: string;
  /** The address from which the component was downloaded. */
  source?: string;
  license?: string;
  /** An empty line ends a paragraph. */
  licenseText?: string;
}
