import { mkdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { app } from 'electron';

/** `--user-data-dir=FOLDER` starts the application beside the one in daily use, with data of its own. */
export function applyChosenUserDataFolder() {
  const chosen = app.commandLine.getSwitchValue('user-data-dir');
  if (!chosen) return;
  const folder = resolve(chosen);
  // Electron takes only a folder that exists.
  mkdirSync(folder, { recursive: true });
  app.setPath('userData', folder);
}
