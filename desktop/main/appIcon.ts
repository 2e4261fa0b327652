import { join } from 'node:path';

/** The file with the app's icon for the taskbar, and for the dock of macOS. */
export const appIcon = join(import.meta.dirname, '../../desktop/main/icon.png');
