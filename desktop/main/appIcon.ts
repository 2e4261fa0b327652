import { join } from 'node:path';

/** The icon of the windows in the taskbar, and of the app in macOS' dock. */
export const appIcon = join(import.meta.dirname, '../../desktop/main/icon.png');
