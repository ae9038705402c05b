/*
 * Exposes just the name and version from the package manifest.
 */
import { name, version } from '../../package.json';

export const appPackageInfo = { name, version } as const;
