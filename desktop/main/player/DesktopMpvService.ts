import type { DownloadTaskAnswer, NativePlayerAnswer, RecordingStopAnswer } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { BrowserWindow, type WebContents } from 'electron';
import { validateDesktopRecordingStartInput } from '../downloads/requests';
import { parsePlaybackSessionId } from '../downloads/taskRecord';
import { followPage, type PageLifetime } from '../pageLifetime';
import type { DesktopPlayerWindowController } from './DesktopPlayerWindowController';
import { surfaceDetachedError } from './NativeSession';
import { adviseOnLibrary, loadNativeModule, locateNativePlayer } from './nativeModule';
import { type PlayerDownloads, PlayerSessions, refuse } from './PlayerSessions';
import { writePlayerLog } from './playerLog';
import { isNativeSessionId, parseCommandRequest, parseOpenRequest, parseSurfaceRequest } from './requests';
import { recordingUnavailable } from './SessionRecorder';

/**
 * Handles the pages' requests to the native player. A page can control only a session that it has opened
 * itself.
 */
export class DesktopMpvService {
  private readonly paths = locateNativePlayer();
  private readonly sessions: PlayerSessions;

  constructor(
    private readonly playerWindowController: DesktopPlayerWindowController,
    private readonly resolveDownloadPath: (taskId: string) => Promise<string | null>,
    downloads: PlayerDownloads,
  ) {
    this.sessions = new PlayerSessions(playerWindowController, downloads);
  }

  get available() {
    return this.paths.addonPath !== null && this.paths.libraryPath !== null;
  }

  logReadiness() {
    writePlayerLog('service-ready', {
      platform: process.platform,
      arch: process.arch,
      addonFound: this.paths.addonPath !== null,
      libraryFound: this.paths.libraryPath !== null,
    });
    if (!this.paths.libraryPath) {
      warn('[desktop] nothing can play without libmpv', `It was not found: ${adviseOnLibrary()}`);
    }
  }

  /** Loads libmpv early, so that the first video starts without this delay. */
  preload() {
    const { addonPath, libraryPath } = this.paths;
    try {
      if (addonPath && libraryPath) loadNativeModule(addonPath).preload(libraryPath);
    } catch (error) {
      writePlayerLog('preload-failed', { message: String(error) });
    }
  }

  /** Closes the active session when the app quits. */
  close() {
    return this.sessions.inTurn(() => this.sessions.closeActiveSession());
  }

  async open(owner: WebContents, input: unknown): Promise<NativePlayerAnswer> {
    // The page is watched from now on, because it may be closed or reloaded before `openSession` runs.
    const page = followPage(owner);
    const answer = await this.sessions.inTurn(() => this.openSession(owner, page, input));
    if (!answer.ok) page.stop();
    return answer;
  }

  async closeSession(caller: WebContents, id: unknown): Promise<NativePlayerAnswer> {
    if (!isNativeSessionId(id)) return refuse('Invalid playback session.');
    return this.sessions.inTurn(async () => {
      if (!this.findSession(caller, id)) return refuse('Playback session is no longer active.');
      await this.sessions.closeActiveSession();
      return { ok: true };
    });
  }

  command(caller: WebContents, input: unknown): NativePlayerAnswer {
    const request = parseCommandRequest(input);
    const session = request && this.findSession(caller, request.sessionId);
    if (!session) return refuse('Playback command was rejected.');
    return session.run(request.command) ? { ok: true } : refuse('libmpv rejected the playback command.');
  }

  setSurface(caller: WebContents, input: unknown): NativePlayerAnswer {
    const request = parseSurfaceRequest(input);
    const session = request && this.findSession(caller, request.sessionId);
    if (!session || !this.playerWindowController.hostWindow)
      return refuse('Playback surface update was rejected.');
    if (session.fitSurface(request.bounds.scaleFactor) && session.setVisible(request.visible))
      return { ok: true };
    void this.sessions.close(session);
    return refuse(surfaceDetachedError);
  }

  async startRecording(caller: WebContents, input: unknown): Promise<DownloadTaskAnswer> {
    const request = validateDesktopRecordingStartInput(input);
    const session = request && this.findPlayback(caller, request.playbackSessionId);
    return session?.request.isLive && request ? session.recorder.start(request) : recordingUnavailable;
  }

  async stopRecording(caller: WebContents, id: unknown): Promise<RecordingStopAnswer> {
    return this.findPlayback(caller, parsePlaybackSessionId(id))?.recorder.stop() ?? recordingUnavailable;
  }

  private findSession(caller: WebContents, sessionId: string) {
    const { active } = this.sessions;
    return active?.owner === caller && active.request.sessionId === sessionId ? active : null;
  }

  private findPlayback(caller: WebContents, playbackSessionId: string | null) {
    const { active } = this.sessions;
    return active?.owner === caller && active.request.playbackSessionId === playbackSessionId ? active : null;
  }

  private async openSession(owner: WebContents, page: PageLifetime, input: unknown) {
    const request = parseOpenRequest(input);
    const window = BrowserWindow.fromWebContents(owner);
    const { addonPath, libraryPath } = this.paths;
    if (!request || !window || !addonPath || !libraryPath) {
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
    const order = { request, location, owner, window, page };
    return this.sessions.replaceActiveSession(order, { addonPath, libraryPath });
  }
}
