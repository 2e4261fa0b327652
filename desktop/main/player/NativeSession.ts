import { setTimeout as delay } from 'node:timers/promises';
import { mpvEventChannel, type NativePlayerCommand, type NativePlayerEvent } from '@qelvo/bridge';
import { isRecord } from '@qelvo/common';
import type { BrowserWindow, WebContents } from 'electron';
import { createWakefulness } from '../keepAwake';
import { busyStatuses } from '../network/upstream';
import type { PageLifetime } from '../pageLifetime';
import { toNativePlayerEvent } from './events';
import type { MpvPlayer } from './nativeModule';
import { createMessageLog, writePlayerLog } from './playerLog';
import type { OpenRequest } from './requests';
import { type RecordingCoordinator, SessionRecorder } from './SessionRecorder';
import { resolveSurfaceBounds } from './surfaceBounds';

/**
 * The next player waits at most this long for the end of the old one. libmpv can't be interrupted while it
 * looks up the name of a dead server.
 */
const teardownLimitMs = 3000;

export const surfaceDetachedError = 'The video surface detached from the app window.';

/** What a page has asked to play. */
export interface SessionOrder {
  readonly request: OpenRequest;
  /** A URL, or the path of a downloaded file. */
  readonly location: string;
  /** The web view whose page opened the session. Only this page controls the session and gets its events. */
  readonly owner: WebContents;
  /** The window that contains `owner`. */
  readonly window: BrowserWindow;
  readonly page: PageLifetime;
}

interface SessionMeans {
  /** The window that the video is drawn in. */
  readonly host: BrowserWindow;
  readonly createPlayer: (onEvent: (event: unknown) => void) => MpvPlayer;
  readonly recordingCoordinator: RecordingCoordinator;
}

/** One playback, with its libmpv player, its recordings and the events for its page. */
export class NativeSession {
  readonly request: OpenRequest;
  readonly owner: WebContents;
  readonly recorder: SessionRecorder;
  private readonly host: BrowserWindow;
  private readonly player: MpvPlayer;
  private readonly writeMessage = createMessageLog();
  private isClosed = false;
  private isRefused = false;
  /** libmpv keeps the display awake itself only if it has its own window, which it hasn't on macOS. */
  private readonly keepDisplayAwake = createWakefulness('prevent-display-sleep');

  constructor(
    private readonly order: SessionOrder,
    { host, createPlayer, recordingCoordinator }: SessionMeans,
  ) {
    this.request = order.request;
    this.owner = order.owner;
    this.host = host;
    this.player = createPlayer((event) => this.handleEvent(event));
    this.recorder = new SessionRecorder(this.player, recordingCoordinator);
  }

  /** Starts to play. Returns null, or what failed: a name for the log and a sentence for the page. */
  start() {
    const { title, subtitleUrl, resumePosition, isOnAir } = this.request;
    this.player.setTitle(title);
    if (!this.fitSurface())
      return {
        event: 'surface-attach-failed',
        error: 'The video surface could not attach to the app window.',
      };
    const content = { url: this.order.location, subtitleUrl: subtitleUrl ?? '', resumePosition, isOnAir };
    if (this.player.load(content) !== true)
      return { event: 'load-command-rejected', error: 'libmpv could not open this stream.' };
    return null;
  }

  /**
   * Shows the video, and on Linux takes its window out of the taskbar, which works only once that window is on the
   * screen. Returns the same as `start`.
   */
  show() {
    return this.setVisible(true) ? null : { event: 'surface-show-failed', error: surfaceDetachedError };
  }

  fitSurface(fallbackScaleFactor = this.request.bounds.scaleFactor) {
    return this.player.setBounds(resolveSurfaceBounds(this.host, fallbackScaleFactor)) === true;
  }

  setVisible(visible: boolean) {
    return this.player.setVisible(visible) === true;
  }

  run(command: NativePlayerCommand) {
    return runCommand(this.player, command) === true;
  }

  /**
   * Tells the page that the user wants to close the player window, because only the page can end the
   * playback.
   */
  requestClose() {
    this.push({ sessionId: this.request.sessionId, type: 'close-request' });
  }

  /** Hides the video at once, then waits until the player and its recording have ended. */
  async close() {
    this.isClosed = true;
    this.keepDisplayAwake(false);
    this.order.page.stop();
    this.setVisible(false);
    await this.recorder.endWith(async () => {
      await Promise.race([this.player.destroyAsync(), delay(teardownLimitMs, undefined, { ref: false })]);
    });
  }

  private push(event: NativePlayerEvent) {
    if (!this.isClosed && !this.owner.isDestroyed()) this.owner.send(mpvEventChannel, event);
  }

  private handleEvent(event: unknown) {
    if (!isRecord(event)) return;
    this.logEvent(event);
    this.isRefused ||= isRefusal(event);
    if (event.type === 'playing' && !this.isClosed) this.keepDisplayAwake(true);
    if (event.type === 'paused' || event.type === 'ended') this.keepDisplayAwake(false);
    const pageEvent = toNativePlayerEvent(this.request.sessionId, event);
    if (pageEvent?.type === 'ended' && pageEvent.reason === 'error') {
      // Only libmpv's log tells of a refusal, and it arrives just after the end.
      setImmediate(() => this.push({ ...pageEvent, isRefused: this.isRefused }));
    } else if (pageEvent) this.push(pageEvent);
    this.recorder.handleEvent(event);
  }

  private logEvent(event: Readonly<Record<string, unknown>>) {
    const { type, level, message, reason } = event;
    const isWarningOrWorse = level === 'warn' || level === 'error' || level === 'fatal';
    if (type === 'log' && isWarningOrWorse) this.writeMessage(event);
    if (type === 'error') writePlayerLog('libmpv-error', { message });
    if (type === 'ended' && reason === 'error') writePlayerLog('playback-ended-error');
  }
}

const isRefusal = ({ type, message }: Readonly<Record<string, unknown>>) =>
  type === 'log' && busyStatuses.has(Number(/HTTP error (\d+)/.exec(String(message))?.[1]));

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
    case 'raise-subtitles':
      return player.raiseSubtitles(command.isRaised);
    case 'set-track':
      return player.setTrack(command.kind, command.trackId);
  }
}
