import { app, Menu } from 'electron';

/**
 * The platform's default menu can reload the page, which would cut the interface off from a playing
 * session. macOS needs a menu for text editing, windows and quitting; elsewhere there is none.
 */
export function installApplicationMenu() {
  if (process.platform !== 'darwin') return Menu.setApplicationMenu(null);
  Menu.setApplicationMenu(
    Menu.buildFromTemplate([
      {
        label: app.name,
        submenu: [
          { role: 'about' },
          { type: 'separator' },
          { role: 'hide' },
          { role: 'hideOthers' },
          { role: 'unhide' },
          { type: 'separator' },
          { role: 'quit' },
        ],
      },
      { role: 'editMenu' },
      { role: 'windowMenu' },
    ]),
  );
}
