import { homedir } from 'node:os';
import path from 'node:path';

const applicationName = 'KorvelTalvane';

/** Folder in which the window's browser stores the application's settings and databases. */
export function findProfileFolder(): string {
  const { env, platform } = process;
  if (env.TALVANE_PROFILE) return path.resolve(env.TALVANE_PROFILE);
  if (platform === 'win32') return path.join(env.LOCALAPPDATA ?? homedir(), applicationName);
  if (platform === 'darwin') return path.join(homedir(), 'Library', 'Application Support', applicationName);
  return path.join(env.XDG_CONFIG_HOME ?? path.join(homedir(), '.config'), applicationName);
}
