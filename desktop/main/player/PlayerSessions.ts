import type { NativePlayerAnswer } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import type { DesktopDownloadManager } from '../downloads/DesktopDownloadManager';
import type { DesktopPlayerWindowController } from './DesktopPlayerWindowController';
import { NativeSession, type SessionOrder } from './NativeSession';
import { loadNativeModule } from './nativeModule';
import { writePlayerLog } from './playerLog';
import type { RecordingCoordinator } from './SessionRecorder';

interface NativePaths {
  readonly addonPath: string;
  readonly libraryPath: string;
}

export type PlayerDownloads = RecordingCoordinator & Pick<DesktopDownloadManager, 'setPlayerOpen'>;

export const refuse = (error: string) => ({ ok: false, error }) as const;

const activationFailure = {
  event: 'window-activate-failed',
  error: 'The desktop player window could not be activated.',
};

/** Allows one `NativeSession` at a time. The player window stays open while one session follows another. */
export class PlayerSessions {
  private activeSession: NativeSession | null = null;
  private lastChange: Promise<unknown> = Promise.resolve();
  private pendingChanges = 0;

  constructor(
    private readonly playerWindowController: DesktopPlayerWindowController,
    private readonly downloads: PlayerDownloads,
  ) {}

  get active() {
    return this.activeSession;
  }

  /** Runs `change` after all earlier changes, so that two players never overlap. */
  inTurn<T>(change: () => Promise<T>): Promise<T> {
    this.pendingChanges += 1;
    const result = this.lastChange.then(change).finally(() => {
      this.pendingChanges -= 1;
      // The window stays open for the next channel, so that it keeps its place and its fullscreen.
      if (this.activeSession || this.pendingChanges > 0) return;
      this.playerWindowController.end();
      this.downloads.setPlayerOpen(false);
    });
    // The caller of `inTurn` gets an error through `result`. The next change must run in spite of the error.
    this.lastChange = result.catch(() => {});
    return result;
  }

  /** Closes `session`, unless another session has replaced it before this change runs. */
  close(session: NativeSession) {
    return this.inTurn(async () => {
      if (this.activeSession === session) await this.closeActiveSession();
    });
  }

  /** Call this only inside `inTurn`. */
  async closeActiveSession() {
    const session = this.activeSession;
    this.activeSession = null;
    await session?.close();
  }

  /** Call this only inside `inTurn`. */
  async replaceActiveSession(order: SessionOrder, paths: NativePaths): Promise<NativePlayerAnswer> {
    const previous = this.activeSession;
    await this.closeActiveSession();
    if (order.page.signal.aborted) return refuse(activationFailure.error);
    try {
      const session = this.createSession(order, paths);
      this.activeSession = session;
      const failure =
        session.start() ?? (this.playerWindowController.activate() ? session.show() : activationFailure);
      if (failure) {
        writePlayerLog(failure.event);
        await this.closeActiveSession();
        return refuse(failure.error);
      }
      // Once the page is gone, nobody else could close the player.
      order.page.signal.addEventListener('abort', () => void this.close(session));
      const { isOnAir, playbackSessionId } = order.request;
      if (isOnAir && previous?.request.playbackSessionId === playbackSessionId)
        session.recorder.goOnFrom(previous.recorder);
      writePlayerLog('open-accepted');
      return { ok: true };
    } catch (error) {
      const { name, message } = error instanceof Error ? error : { name: 'Error', message: String(error) };
      warn('[desktop-mpv] initialization failed', error);
      writePlayerLog('initialization-failed', { name, message });
      await this.closeActiveSession();
      return refuse('The bundled libmpv engine could not be initialized.');
    }
  }

  private createSession(order: SessionOrder, { addonPath, libraryPath }: NativePaths) {
    const { MpvPlayer } = loadNativeModule(addonPath);
    writePlayerLog('addon-loaded');
    const host = this.openPlayerWindow(order);
    this.downloads.setPlayerOpen(true);
    const nativeWindowHandle = host.getNativeWindowHandle();
    const session = new NativeSession(order, {
      host,
      createPlayer: (onEvent) => new MpvPlayer({ libraryPath, nativeWindowHandle }, onEvent),
      recordingCoordinator: this.downloads,
    });
    writePlayerLog('engine-initialized');
    return session;
  }

  private openPlayerWindow({ window, request: { title } }: SessionOrder) {
    const current = this.playerWindowController.findReusableHost(window);
    if (current) {
      this.playerWindowController.setTitle(title);
      return current;
    }
    return this.playerWindowController.open(
      window,
      title,
      () => this.activeSession?.requestClose(),
      () => this.activeSession?.fitSurface(),
    );
  }
}
