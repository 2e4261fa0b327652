/*
 * Gives the page a `bridge` object with the greeting argument and a way to call the main process.
 */
import { contextBridge, ipcRenderer } from 'electron';

contextBridge.exposeInMainWorld('bridge', {
  greeting: process.argv.find((argument) => argument.startsWith('--greeting=')),
  invoke: (channel: string, value?: unknown) => ipcRenderer.invoke(channel, value),
});
