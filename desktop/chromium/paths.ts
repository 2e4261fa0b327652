/*
 * Looks up folders by name. A folder chosen with `set` comes first, otherwise a function works out
 * the default at each `get`, so later changes are picked up.
 */
import { existsSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import path from 'node:path';

/**
 * `||` rather than `??` makes an empty variable count as unset too.
 */
const configFolder = () => process.env.XDG_CONFIG_HOME || path.join(homedir(), '.config');

/** Returns the path of a folder such as Downloads, whose name depends on the user's language. */
function userFolder(key: string, fallback: string) {
  const file = path.join(configFolder(), 'user-dirs.dirs');
  const text = existsSync(file) ? readFileSync(file, 'utf8') : '';
  // With the home folder /home/a, the line XDG_VIDEOS_DIR="$HOME/Filme" gives /home/a/Filme. A
  // missing file, a missing line or an empty value leads to the fallback in the home folder.
  const named = new RegExp(`^XDG_${key}_DIR="(.+)"`, 'm').exec(text)?.[1];
  return named?.replace('$HOME', homedir()) ?? path.join(homedir(), fallback);
}

/** Finds the folders for `app.getPath` in the same places as Electron on Linux. */
export function createPaths(appName: string) {
  const chosen = new Map<string, string>();
  // Setting 'userData' also moves 'sessionData' and 'logs', unless those were set themselves.
  const userData = () => chosen.get('userData') ?? path.join(configFolder(), appName);
  const folders: Record<string, () => string> = {
    home: homedir,
    appData: configFolder,
    userData,
    sessionData: userData,
    temp: tmpdir,
    logs: () => path.join(userData(), 'logs'),
    exe: () => process.execPath,
    downloads: () => userFolder('DOWNLOAD', 'Downloads'),
    documents: () => userFolder('DOCUMENTS', 'Documents'),
    desktop: () => userFolder('DESKTOP', 'Desktop'),
    videos: () => userFolder('VIDEOS', 'Videos'),
  };
  return {
    get(name: string) {
      const folder = chosen.get(name) ?? folders[name]?.();
      if (!folder) throw new Error(`Failed to get '${name}' path`);
      return folder;
    },
    set(name: string, folder: string) {
      // A folder can be set just for a name with a default, and it has to exist already, because
      // nothing is created here.
      if (!folders[name]) throw new Error(`Failed to set '${name}' path`);
      if (!path.isAbsolute(folder)) throw new Error('Path must be absolute');
      if (!existsSync(folder)) throw new Error(`Failed to set '${name}' path`);
      chosen.set(name, folder);
    },
  };
}
