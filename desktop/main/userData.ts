import { mkdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { app } from 'electron';

/** `--user-data-dir=FOLDER` lets a second Qelvo run beside the usual one, with its own data. */
export function applyChosenUserDataFolder() {
  const chosen = app.commandLine.getSwitchValue('user-data-dir');
  if (!chosen) return;
  const folder = resolve(chosen);
  // Electron takes only a folder that exists.
  mkdirSync(folder, { recursive: true });
  app.setPath('userData', folder);
}
