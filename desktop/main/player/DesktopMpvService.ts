import { setTimeout as delay } from 'node:timers/promises';
import {
  type DownloadTaskAnswer,
  mpvEventChannel,
  type NativePlayerAnswer,
  type NativePlayerCommand,
  type NativePlayerEvent,
  type RecordingStopAnswer,
  type SurfaceBounds,
} from '@qelvo/bridge';
import { isRecord } from '@qelvo/common';
import { BrowserWindow, type Rectangle, screen, type WebContents } from 'electron';
import type { DesktopDownloadManager } from '../downloads/DesktopDownloadManager';
import { validateDesktopRecordingStartInput } from '../downloads/requests';
import { DesktopPlayerWindowController } from './DesktopPlayerWindowController';
import { toNativePlayerEvent } from './events';
import { loadNativeModule, locateNativePlayer, type MpvBinding, type MpvPlayer } from './nativeModule';
import { followPage, type PageLifetime } from './pageLifetime';
import { cleanLogText, writePlayerLog } from './playerLog';
import { waitForRecordingFile } from './recordingFile';
import {
  isNativeSessionId,
  isScaleFactor,
  type OpenRequest,
  parseCommandRequest,
  parseOpenRequest,
  parsePlaybackSessionId,
  parseSurfaceRequest,
} from './requests';

/** A player that is still looking up a dead server's name can't be interrupted; the next one won't wait for it. */
const teardownLimitMs = 3000;

type RecordingCoordinator = Pick<DesktopDownloadManager, 'prepareRecording' | 'finalizeRecording'>;

interface ActiveSession {
  readonly id: string;
  readonly playbackSessionId: string;
  readonly isLive: boolean;
  /** The web view whose page opened the session. Only it controls the session and hears of it. */
  readonly owner: WebContents;
  readonly page: PageLifetime;
  readonly player: MpvPlayer;
  recording: { readonly taskId: string; readonly outputPath: string } | null;
}

const refuse = (error: string) => ({ ok: false, error }) as const;
const recordingUnavailable = { ok: false, errorCode: 'recording-unavailable' } as const;

/** Serves the native player's operations of the bridge. The host has at most one native session. */
export class DesktopMpvService {
  private readonly addonPath: string | null;
  private readonly libraryPath: string | null;
  private binding: MpvBinding | null = null;
  private activeSession: ActiveSession | null = null;
  private lastChange: Promise<unknown> = Promise.resolve();
  private pendingChanges = 0;

  constructor(
    private readonly playerWindowController = new DesktopPlayerWindowController(),
    private readonly resolveDownloadPath: (taskId: string) => Promise<string | null> = async () => null,
    private readonly recordingCoordinator: RecordingCoordinator | null = null,
  ) {
    ({ addonPath: this.addonPath, libraryPath: this.libraryPath } = locateNativePlayer());
  }

  get available() {
    return this.addonPath !== null && this.libraryPath !== null;
  }

  logReadiness() {
    writePlayerLog('service-ready', {
      platform: process.platform,
      arch: process.arch,
      addonFound: this.addonPath !== null,
      libraryFound: this.libraryPath !== null,
    });
  }

  /** Closes the active session; part of the shut-down. */
  close() {
    return this.inTurn(() => this.closeActiveSession());
  }

  /** Opens and closes are served one after another, so that no two players ever overlap. */
  private inTurn<T>(change: () => Promise<T>): Promise<T> {
    this.pendingChanges += 1;
    const result = this.lastChange.then(change).finally(() => {
      this.pendingChanges -= 1;
      // The next channel plays in the same window, which so keeps its place and stays fullscreen.
      if (!this.activeSession && this.pendingChanges === 0) this.playerWindowController.end();
    });
    this.lastChange = result.catch(() => {});
    return result;
  }

  private findSession(caller: WebContents, id: string) {
    const session = this.activeSession;
    return session?.id === id && session.owner === caller ? session : null;
  }

  // Open

  async open(owner: WebContents, input: unknown): Promise<NativePlayerAnswer> {
    // The page may be gone before its turn comes.
    const page = followPage(owner);
    const answer = await this.inTurn(() => this.openSession(owner, page, input));
    if (!answer.ok) page.stop();
    return answer;
  }

  private async openSession(
    owner: WebContents,
    page: PageLifetime,
    input: unknown,
  ): Promise<NativePlayerAnswer> {
    const request = parseOpenRequest(input);
    const window = BrowserWindow.fromWebContents(owner);
    const { libraryPath } = this;
    if (!request || !window || !this.available || !libraryPath) {
      writePlayerLog('open-rejected', {
        inputValid: request !== null,
        windowFound: window !== null,
        engineAvailable: this.available,
      });
      return refuse('The bundled desktop playback engine is unavailable.');
    }
    const { source } = request;
    writePlayerLog('open-request', {
      isLive: request.isLive,
      source: 'url' in source ? 'network' : 'download',
      protocol: 'url' in source ? new URL(source.url).protocol : 'file',
    });
    const location = 'url' in source ? source.url : await this.resolveDownloadPath(source.downloadTaskId);
    if (!location) return refuse('The downloaded media file is unavailable.');

    await this.closeActiveSession();
    if (page.signal.aborted) return refuse('The desktop player window could not be activated.');
    return this.startPlayer(request, location, { owner, page, window, libraryPath });
  }

  private async startPlayer(
    request: OpenRequest,
    location: string,
    {
      owner,
      page,
      window,
      libraryPath,
    }: { owner: WebContents; page: PageLifetime; window: BrowserWindow; libraryPath: string },
  ): Promise<NativePlayerAnswer> {
    const { sessionId, playbackSessionId, isLive, title, subtitleUrl, resumePosition } = request;
    const controller = this.playerWindowController;
    let player: MpvPlayer | null = null;
    const abandon = async (event: string, error: string) => {
      writePlayerLog(event);
      if (player) await endPlayer(player);
      return refuse(error);
    };
    try {
      const { MpvPlayer } = this.loadBinding();
      writePlayerLog('addon-loaded');
      const host = this.openPlayerWindow(window, title, request.bounds.scaleFactor);
      player = new MpvPlayer({ libraryPath, nativeWindowHandle: host.getNativeWindowHandle() }, (event) =>
        this.handlePlayerEvent(owner, sessionId, event),
      );
      writePlayerLog('engine-initialized');
      player.setTitle(title);
      const bounds = this.surfaceBounds(host, host.getContentBounds(), request.bounds.scaleFactor);
      if (player.setBounds(bounds) !== true)
        return abandon('surface-attach-failed', 'The video surface could not attach to the app window.');
      if (player.load({ url: location, subtitleUrl: subtitleUrl ?? '', resumePosition }) !== true)
        return abandon('load-command-rejected', 'libmpv could not open this stream.');
      if (player.setVisible(true) !== true)
        return abandon('surface-show-failed', 'The video surface detached from the app window.');

      const session = { id: sessionId, playbackSessionId, isLive, owner, page, player, recording: null };
      this.activeSession = session;
      if (!controller.activate()) {
        writePlayerLog('window-activate-failed');
        await this.closeActiveSession();
        return refuse('The desktop player window could not be activated.');
      }
      // Without its page nobody could close the player.
      page.signal.addEventListener('abort', () => void this.closeIfActive(session));
      writePlayerLog('open-accepted');
      return { ok: true };
    } catch (error) {
      const { name, message } = error instanceof Error ? error : { name: 'Error', message: String(error) };
      console.error('[desktop-mpv] initialization failed', { name, message: cleanLogText(message) });
      writePlayerLog('initialization-failed', { name, message });
      if (player && !this.activeSession) await endPlayer(player);
      await this.closeActiveSession();
      return refuse('The bundled libmpv engine could not be initialized.');
    }
  }

  private openPlayerWindow(window: BrowserWindow, title: string, fallbackScaleFactor: number) {
    const controller = this.playerWindowController;
    const current = controller.hostWindow;
    if (current && window.getParentWindow() === current) {
      current.setTitle(title);
      return current;
    }
    const host = controller.open(
      window,
      title,
      () => {
        const session = this.activeSession;
        if (session) this.push(session, { sessionId: session.id, type: 'close-request' });
      },
      (contentBounds) => {
        const bounds = this.surfaceBounds(host, contentBounds, fallbackScaleFactor);
        this.activeSession?.player.setBounds(bounds);
      },
    );
    return host;
  }

  private loadBinding() {
    if (!this.addonPath) throw new Error('The native module is missing.');
    this.binding ??= loadNativeModule(this.addonPath);
    return this.binding;
  }

  /** The video always fills the player window's content; the page's own bounds only lend their scale factor. */
  private surfaceBounds(host: BrowserWindow, content: Rectangle, fallbackScaleFactor: number): SurfaceBounds {
    const scaleFactor = Math.round(resolveHostScaleFactor(host, fallbackScaleFactor) * 1000) / 1000;
    return {
      x: 0,
      y: 0,
      width: Math.max(1, Math.round(content.width)),
      height: Math.max(1, Math.round(content.height)),
      scaleFactor: isScaleFactor(scaleFactor) ? scaleFactor : 1,
    };
  }

  // Events

  private push(session: ActiveSession, event: NativePlayerEvent) {
    if (!session.owner.isDestroyed()) session.owner.send(mpvEventChannel, event);
  }

  private handlePlayerEvent(owner: WebContents, sessionId: string, event: unknown) {
    if (!isRecord(event)) return;
    if (event.type === 'log') {
      const { level, prefix, message } = event;
      if (isWarningOrWorse(level)) writePlayerLog('libmpv-log', { level, prefix, message });
      return;
    }
    const session = this.findSession(owner, sessionId);
    const pageEvent = session && toNativePlayerEvent(sessionId, event);
    if (!pageEvent || owner.isDestroyed()) return;
    const { type } = pageEvent;
    if (type === 'error') writePlayerLog('libmpv-error', { message: event.message });
    if (type === 'ended' && pageEvent.reason === 'error') writePlayerLog('playback-ended-error');
    this.push(session, pageEvent);
    if (session.recording && (type === 'ended' || type === 'error')) void this.stopActiveRecording(session);
  }

  // Close

  async closeSession(caller: WebContents, id: unknown): Promise<NativePlayerAnswer> {
    if (!isNativeSessionId(id)) return refuse('Invalid playback session.');
    return this.inTurn(async () => {
      if (!this.findSession(caller, id)) return refuse('Playback session is no longer active.');
      await this.closeActiveSession();
      return { ok: true };
    });
  }

  private closeIfActive(session: ActiveSession) {
    return this.inTurn(async () => {
      if (this.activeSession === session) await this.closeActiveSession();
    });
  }

  private async closeActiveSession() {
    const session = this.activeSession;
    if (!session) return;
    this.activeSession = null;
    if (session.recording) await this.stopActiveRecording(session);
    session.page.stop();
    await endPlayer(session.player);
  }

  // Commands

  command(caller: WebContents, input: unknown): NativePlayerAnswer {
    const request = parseCommandRequest(input);
    const session = request && this.findSession(caller, request.sessionId);
    if (!session) return refuse('Playback command was rejected.');
    const accepted = runCommand(session.player, request.command) === true;
    return accepted ? { ok: true } : refuse('libmpv rejected the playback command.');
  }

  setSurface(caller: WebContents, input: unknown): NativePlayerAnswer {
    const request = parseSurfaceRequest(input);
    const session = request && this.findSession(caller, request.sessionId);
    const host = this.playerWindowController.hostWindow;
    if (!session || !host) return refuse('Playback surface update was rejected.');
    const bounds = this.surfaceBounds(host, host.getContentBounds(), request.bounds.scaleFactor);
    const { player } = session;
    if (player.setBounds(bounds) === true && player.setVisible(request.visible) === true) return { ok: true };
    void this.closeIfActive(session);
    return refuse('The video surface detached from the app window.');
  }

  // Recording

  async startRecording(caller: WebContents, input: unknown): Promise<DownloadTaskAnswer> {
    const request = validateDesktopRecordingStartInput(input);
    const session = this.activeSession;
    const coordinator = this.recordingCoordinator;
    if (!request || !session?.isLive || session.owner !== caller || session.recording || !coordinator)
      return recordingUnavailable;
    if (session.playbackSessionId !== request.sessionId) return recordingUnavailable;

    const prepared = await coordinator.prepareRecording(request);
    if (!prepared.ok) return prepared;
    const { taskId, outputPath, task } = prepared;
    // While the file was being prepared the session may have ended, or another recording begun.
    const canRecord = this.activeSession === session && !session.recording && !caller.isDestroyed();
    if (!canRecord || session.player.setStreamRecord(outputPath) !== true)
      return coordinator.finalizeRecording(taskId, 'recording-failed');
    session.recording = { taskId, outputPath };
    return { ok: true, task };
  }

  async stopRecording(caller: WebContents, id: unknown): Promise<RecordingStopAnswer> {
    const session = this.activeSession;
    if (!session || session.owner !== caller || session.playbackSessionId !== parsePlaybackSessionId(id))
      return recordingUnavailable;
    return this.stopActiveRecording(session);
  }

  private async stopActiveRecording(session: ActiveSession): Promise<RecordingStopAnswer> {
    const { recording } = session;
    session.recording = null;
    if (!recording || !this.recordingCoordinator) return recordingUnavailable;
    const stopped = session.player.setStreamRecord('') === true;
    if (stopped) await waitForRecordingFile(recording.outputPath);
    return this.recordingCoordinator.finalizeRecording(
      recording.taskId,
      stopped ? undefined : 'recording-failed',
    );
  }
}

const isWarningOrWorse = (level: unknown) => level === 'warn' || level === 'error' || level === 'fatal';

function runCommand(player: MpvPlayer, command: NativePlayerCommand) {
  switch (command.action) {
    case 'play':
      return player.play();
    case 'pause':
      return player.pause();
    case 'toggle':
      return player.toggle();
    case 'seek-relative':
      return player.seekBy(command.seconds);
    case 'set-volume':
      return player.setVolume(command.volume);
    case 'set-track':
      return player.setTrack(command.kind, command.trackId);
  }
}

function resolveHostScaleFactor(hostWindow: BrowserWindow, fallback: number) {
  try {
    return screen.getDisplayMatching(hostWindow.getBounds()).scaleFactor;
  } catch {
    return fallback;
  }
}

/** Hides the video at once and waits for the player's end. Whatever fails here, there is nothing left to do. */
async function endPlayer(player: MpvPlayer) {
  try {
    player.setVisible(false);
    if (player.destroyAsync)
      await Promise.race([player.destroyAsync(), delay(teardownLimitMs, undefined, { ref: false })]);
    else player.destroy();
  } catch {
    // The window that it drew into goes next.
  }
}
