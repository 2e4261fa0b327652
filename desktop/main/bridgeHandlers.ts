import { type BridgeOperation, bridgeChannel, bridgeOperations, type DesktopBridge } from '@qelvo/bridge';
import { ipcMain, type WebContents } from 'electron';
import type { DesktopDownloadManager } from './downloads/DesktopDownloadManager';
import { openExternalUrlWithResult } from './externalUrl';
import type { DesktopM3uFileManager } from './m3u/DesktopM3uFileManager';
import type { DesktopMpvService } from './player/DesktopMpvService';
import { controlDesktopWindow } from './windowControl';

type Answer<Operation extends BridgeOperation> = Awaited<ReturnType<DesktopBridge[Operation]>>;

/** One handler for each `BridgeOperation`. The input comes from a page, so each handler checks it. */
type BridgeHandlers = {
  readonly [Operation in BridgeOperation]: (
    input: unknown,
    page: WebContents,
  ) => Answer<Operation> | Promise<Answer<Operation>>;
};

interface HostServices {
  readonly player: DesktopMpvService;
  readonly downloads: DesktopDownloadManager;
  readonly m3uFiles: DesktopM3uFileManager;
}

const createBridgeHandlers = ({ player, downloads, m3uFiles }: HostServices): BridgeHandlers => ({
  mpvAvailable: () => player.available,
  mpvOpen: (input, page) => player.open(page, input),
  mpvClose: (sessionId, page) => player.closeSession(page, sessionId),
  mpvCommand: (input, page) => player.command(page, input),
  mpvSetSurface: (input, page) => player.setSurface(page, input),
  recordingStart: (input, page) => player.startRecording(page, input),
  recordingStop: (playbackSessionId, page) => player.stopRecording(page, playbackSessionId),

  downloadsSnapshot: () => downloads.getSnapshot(),
  downloadsEnqueue: (input) => downloads.enqueue(input),
  downloadsPause: (taskId) => downloads.pause(taskId),
  downloadsResume: (taskId) => downloads.resume(taskId),
  downloadsDelete: (taskId) => downloads.deleteTask(taskId),
  downloadsReveal: (taskId) => downloads.revealTask(taskId),
  downloadsChooseFolder: (_input, page) => downloads.chooseFolder(page),
  downloadsResetFolder: () => downloads.resetFolder(),
  downloadsOpenFolder: () => downloads.openFolder(),
  downloadsUpdatePlaybackProgress: (input) => downloads.updatePlaybackProgress(input),
  downloadsSetPlaybackActive: (active, page) => downloads.setPlaybackActive(page, active),

  openExternal: (rawUrl) => typeof rawUrl === 'string' && openExternalUrlWithResult(rawUrl),
  windowControl: (action, page) => controlDesktopWindow(page, action),

  m3uChooseFile: (_input, page) => m3uFiles.chooseFile(page),
  m3uDelete: (sourceId) => m3uFiles.deleteSource(sourceId),
  m3uReconcile: (retainedSourceIds) => m3uFiles.reconcile(retainedSourceIds),
});

export function registerBridgeHandlers(services: HostServices) {
  const handlers = createBridgeHandlers(services);
  for (const operation of bridgeOperations) {
    ipcMain.handle(bridgeChannel(operation), ({ sender }, input: unknown) =>
      handlers[operation](input, sender),
    );
  }
}
