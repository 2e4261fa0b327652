/*
 * Builds the interface's clients for downloads and M3U files by tying their functions to those of
 * the desktop bridge. `forward` serves the calls that return a promise, while the subscription
 * reaches the bridge directly.
 */
import type { DesktopBridge } from '@qelvo/bridge';
import type { DesktopDownloadsClient, DesktopM3uFilesClient } from '@qelvo/shell';

function requireBridge(): DesktopBridge {
  if (!window.qelvoDesktop) throw new Error('Desktop runtime is unavailable.');
  return window.qelvoDesktop;
}

/**
 * Gives each key of the bridge its own name if it holds a function that returns a promise, and
 * `never` otherwise. The lookup at the end joins the names, and `never` drops out, as for
 * `platform`.
 */
type Operation = {
  [Name in keyof DesktopBridge]: DesktopBridge[Name] extends (...input: never[]) => Promise<unknown>
    ? Name
    : never;
}[keyof DesktopBridge];

/**
 * Returns a function that calls the bridge's function `name`. A missing bridge is an error only when the
 * returned function is called, so the interface also starts in an ordinary browser.
 */
function forward<Name extends Operation>(name: Name): DesktopBridge[Name] {
  // Being `async`, it turns the error of a missing bridge into a rejected promise.
  const call = async (...input: unknown[]) =>
    (requireBridge()[name] as (...input: unknown[]) => Promise<unknown>)(...input);
  return call as DesktopBridge[Name];
}

export const createDesktopDownloadsClient = (): DesktopDownloadsClient => ({
  getSnapshot: forward('downloadsSnapshot'),
  enqueue: forward('downloadsEnqueue'),
  startRecording: forward('recordingStart'),
  stopRecording: forward('recordingStop'),
  pause: forward('downloadsPause'),
  resume: forward('downloadsResume'),
  deleteTask: forward('downloadsDelete'),
  reveal: forward('downloadsReveal'),
  chooseFolder: forward('downloadsChooseFolder'),
  resetFolder: forward('downloadsResetFolder'),
  openFolder: forward('downloadsOpenFolder'),
  updatePlaybackProgress: forward('downloadsUpdatePlaybackProgress'),
  setPlaybackActive: forward('downloadsSetPlaybackActive'),
  // Here a missing bridge throws at once, since nothing wraps the call in a promise.
  subscribe: (listener) => requireBridge().onDownloadsChanged(listener),
});

export const createDesktopM3uFilesClient = (): DesktopM3uFilesClient => ({
  chooseFile: forward('m3uChooseFile'),
  deleteSource: forward('m3uDelete'),
  reconcile: forward('m3uReconcile'),
});
