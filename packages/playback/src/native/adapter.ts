import type { DesktopBridge, NativePlayerCommand, NativePlayerEvent, SurfaceBounds } from '@qelvo/bridge';
import {
  nativePlayerCloseEvent,
  type PlaybackAdapter,
  type PlaybackMountInput,
  type PlaybackProgressSnapshot,
  type PlaybackStatus,
  type PlaybackTrack,
} from '../contracts';
import { describeFailure, logPlaybackDebug } from '../log';
import { hasPlaybackEnd } from '../session';
import {
  createDesktopMpvSessionId,
  normalizeHostTitle,
  readSurfaceBounds,
  resolveDesktopDownloadTaskId,
} from './session';
import { mapDesktopMpvTrack } from './tracks';

/** One playback, from `mount` to `unmount`. Answers and events for a mount that has ended are dropped. */
interface Mount {
  readonly input: PlaybackMountInput;
  /** New for every opening, so that late events of an earlier session are recognised and dropped. */
  nativeSessionId: string;
  resumePosition: number;
  opened: boolean;
  /** Set after an error or the end: the next `play` opens the session again at this position. */
  restartAt: number | null;
  /** True once the native player has reported a position. Until then, a seek waits in `wantedPosition`. */
  hasPosition: boolean;
  wantedPosition: number | null;
  /** The user's choices. They are sent again when the session is reopened after a lost connection. */
  readonly chosenTracks: Map<PlaybackTrack['kind'], string | null>;
  opening: Promise<boolean> | null;
  frame: number | null;
  release(): void;
}

/** A channel that ends sooner isn't opened again, because it would probably end again and again. */
const shortestChannelSeconds = 10;

const hiddenBounds: SurfaceBounds = { x: 0, y: 0, width: 1, height: 1, scaleFactor: 1 };

let lastClose: Promise<unknown> = Promise.resolve();

/** Resolves when the last native playback has closed its connection to the provider. */
export const waitForNativePlayerClose = () => lastClose;

/** Plays with the native player of the desktop app, which shows the video behind the page. */
export function createDesktopPlaybackAdapter(
  getBridge: () => DesktopBridge | undefined = () => window.qelvoDesktop,
): PlaybackAdapter {
  let active: Mount | null = null;
  let snapshot: PlaybackProgressSnapshot = { currentTime: 0, duration: null };
  let tracks: PlaybackTrack[] = [];
  let volume = 100;
  let areSubtitlesRaised = false;

  const isActive = (mount: Mount) => active === mount;

  const setStatus = (mount: Mount, status: PlaybackStatus) => {
    if (!isActive(mount)) return;
    if (status === 'error') mount.restartAt = snapshot.currentTime;
    else if (status !== 'loading') mount.restartAt = null;
    mount.input.onStatusChange(status);
  };

  const sendCommand = async (mount: Mount, command: NativePlayerCommand) => {
    const answer = await getBridge()?.mpvCommand({ sessionId: mount.nativeSessionId, command });
    return answer?.ok === true;
  };

  const sendCheckedCommand = async (mount: Mount, command: NativePlayerCommand) => {
    const { nativeSessionId } = mount;
    const isAccepted = await sendCommand(mount, command);
    if (!isAccepted && mount.nativeSessionId === nativeSessionId) setStatus(mount, 'error');
  };

  /**
   * Tells the native player where to show the video, and whether to show it. Does so at most once per frame.
   */
  const updateSurface = (mount: Mount, visible: boolean) => {
    if (mount.frame !== null) cancelAnimationFrame(mount.frame);
    mount.frame = requestAnimationFrame(() => {
      mount.frame = null;
      const bounds = mount.input.host.surface && readSurfaceBounds(mount.input.host.surface);
      if (!isActive(mount) || !bounds) return;
      void getBridge()?.mpvSetSurface({ sessionId: mount.nativeSessionId, bounds, visible });
    });
  };

  const open = async (mount: Mount): Promise<boolean> => {
    const bridge = getBridge();
    const { session, host } = mount.input;
    const bounds = host.surface && readSurfaceBounds(host.surface);
    if (!bridge || !bounds) {
      setStatus(mount, 'error');
      return false;
    }
    setStatus(mount, 'loading');
    const isAvailable = await bridge.mpvAvailable();
    if (!isActive(mount)) return false;
    if (!isAvailable) {
      setStatus(mount, 'error');
      return false;
    }
    const sessionId = mount.nativeSessionId;
    const downloadTaskId = resolveDesktopDownloadTaskId(session.streamUrl);
    const answer = await bridge.mpvOpen({
      sessionId,
      playbackSessionId: session.id,
      isLive: session.isLive,
      isOnAir: !hasPlaybackEnd(session),
      title: normalizeHostTitle(session.title),
      ...(downloadTaskId
        ? { downloadTaskId, subtitleUrl: null }
        : { url: session.streamUrl, subtitleUrl: session.subtitleUrl ?? null }),
      resumePosition: mount.resumePosition,
      bounds,
    });
    if (!isActive(mount)) {
      if (answer.ok) void bridge.mpvClose(sessionId);
      return false;
    }
    if (!answer.ok) throw new Error(answer.error);
    mount.opened = true;
    updateSurface(mount, true);
    void sendCheckedCommand(mount, { action: 'set-volume', volume });
    if (areSubtitlesRaised) void sendCommand(mount, { action: 'raise-subtitles', isRaised: true });
    for (const [kind, trackId] of mount.chosenTracks)
      void sendCheckedCommand(mount, { action: 'set-track', kind, trackId });
    return true;
  };

  const openOnce = (mount: Mount) => {
    mount.opening ??= open(mount)
      .catch((error: unknown) => {
        logPlaybackDebug('native player not opened', { reason: describeFailure(error) });
        setStatus(mount, 'error');
        return false;
      })
      .finally(() => {
        mount.opening = null;
      });
    return mount.opening;
  };

  const reopen = (mount: Mount, position: number) => {
    mount.resumePosition = hasPlaybackEnd(mount.input.session) ? position : 0;
    mount.nativeSessionId = createDesktopMpvSessionId();
    mount.opened = false;
    mount.restartAt = null;
    mount.hasPosition = false;
    mount.wantedPosition = null;
    snapshot = { ...snapshot, currentTime: mount.resumePosition };
    return openOnce(mount);
  };

  const run = async (action: 'play' | 'toggle') => {
    const mount = active;
    if (!mount) return;
    if (mount.opened && mount.restartAt === null) return sendCheckedCommand(mount, { action });
    // A stream plays as soon as it is open. So "toggle" would pause it here.
    const isOpen = await (mount.opening ?? reopen(mount, mount.restartAt ?? 0));
    if (isOpen) await sendCheckedCommand(mount, { action: 'play' });
  };

  const setTrack = (kind: PlaybackTrack['kind'], trackId: string | null) => {
    if (!active?.opened || !getBridge()) return false;
    active.chosenTracks.set(kind, trackId);
    tracks = tracks.map((track) =>
      track.kind === kind ? { ...track, enabled: track.id === trackId } : track,
    );
    active.input.onTracksChange?.();
    void sendCheckedCommand(active, { action: 'set-track', kind, trackId });
    return true;
  };

  const reportProgress = (mount: Mount, progress: PlaybackProgressSnapshot) => {
    snapshot = { ...progress, updatedAt: new Date().toISOString() };
    mount.input.onProgress(snapshot);
  };

  /** Makes the seek that has waited in `wantedPosition`, and returns the resulting position. */
  const followPosition = (mount: Mount, position: number) => {
    const wanted = mount.wantedPosition;
    mount.hasPosition = true;
    mount.wantedPosition = null;
    if (wanted !== null) void sendCommand(mount, { action: 'seek-relative', seconds: wanted - position });
    return wanted ?? position;
  };

  const handleEvent = (mount: Mount, event: NativePlayerEvent) => {
    if (!isActive(mount) || event.sessionId !== mount.nativeSessionId) return;
    switch (event.type) {
      case 'loading':
      case 'playing':
      case 'paused':
      case 'error':
        return setStatus(mount, event.type);
      case 'buffering':
        return event.active ? setStatus(mount, 'loading') : undefined;
      case 'progress':
        return reportProgress(mount, {
          currentTime: followPosition(mount, event.currentTime),
          // For a channel, libmpv reports the length of what it has received so far.
          duration: hasPlaybackEnd(mount.input.session) ? event.duration : null,
        });
      case 'tracks':
        tracks = event.tracks.map(mapDesktopMpvTrack);
        mount.input.onSubtitleChange?.(null);
        mount.input.onTracksChange?.();
        return;
      case 'close-request':
        window.dispatchEvent(new CustomEvent(nativePlayerCloseEvent));
        return;
      case 'ended':
        return finish(mount, event.reason);
    }
  };

  const finish = (mount: Mount, reason: 'eof' | 'stopped' | 'error') => {
    if (reason === 'eof' && !hasPlaybackEnd(mount.input.session)) {
      // The channel's server has closed the connection. Usually it accepts a new one at once.
      if (snapshot.currentTime >= shortestChannelSeconds) void reopen(mount, 0);
      else setStatus(mount, 'error');
      return;
    }
    reportProgress(mount, { ...snapshot, completed: reason === 'eof' });
    setStatus(mount, reason === 'error' ? 'error' : 'paused');
    if (reason !== 'error') mount.restartAt = 0;
  };

  const observeSurface = (mount: Mount, surface: Element) => {
    const update = () => updateSurface(mount, mount.opened);
    const observer = new ResizeObserver(update);
    observer.observe(surface);
    window.addEventListener('resize', update);
    return () => {
      observer.disconnect();
      window.removeEventListener('resize', update);
    };
  };

  const listTracks = (kind: PlaybackTrack['kind']) => tracks.filter((track) => track.kind === kind);

  return {
    id: 'desktop-libmpv',
    label: 'Desktop libmpv 0.41.0',
    getCapabilities: () => ({
      subtitles: true,
      audioTrackSwitch: true,
      videoTrackSwitch: true,
      fullscreen: true,
      volumeControl: true,
    }),
    getPresentation: () => 'surface',

    mount(input) {
      const { session, host } = input;
      const resumePosition = Math.max(session.resumePosition, 0);
      snapshot = { currentTime: resumePosition, duration: session.sourceReference.playbackDuration || null };
      tracks = [];
      const mount: Mount = {
        input,
        nativeSessionId: createDesktopMpvSessionId(),
        resumePosition,
        opened: false,
        restartAt: null,
        hasPosition: false,
        wantedPosition: null,
        chosenTracks: new Map(),
        opening: null,
        frame: null,
        release: () => undefined,
      };
      active = mount;
      input.onSubtitleChange?.(null);
      const bridge = getBridge();
      if (!bridge || !host.surface) return setStatus(mount, 'error');
      const stopListening = bridge.onMpvEvent((event) => handleEvent(mount, event));
      const stopObserving = observeSurface(mount, host.surface);
      mount.release = () => {
        stopListening();
        stopObserving();
      };
      void openOnce(mount);
    },

    unmount() {
      const mount = active;
      if (!mount) return;
      active = null;
      tracks = [];
      mount.release();
      if (mount.frame !== null) cancelAnimationFrame(mount.frame);
      const bridge = getBridge();
      if (!bridge) return;
      const sessionId = mount.nativeSessionId;
      const { surface } = mount.input.host;
      const bounds = (surface && readSurfaceBounds(surface)) ?? hiddenBounds;
      // The video is hidden before the player closes, so that its last picture doesn't stay visible.
      lastClose = bridge
        .mpvSetSurface({ sessionId, bounds, visible: false })
        .catch(() => undefined)
        .then(() => bridge.mpvClose(sessionId));
    },

    play: () => run('play'),
    toggle: () => run('toggle'),
    pause() {
      if (active?.opened) void sendCommand(active, { action: 'pause' });
    },
    seekBy(seconds) {
      if (!active || !Number.isFinite(seconds)) return;
      const target = Math.max(snapshot.currentTime + seconds, 0);
      if (active.restartAt !== null) {
        // The playback is over, but the user wants to see a part of it again.
        if (active.opened) void reopen(active, target);
      } else if (active.hasPosition) {
        void sendCommand(active, { action: 'seek-relative', seconds });
      } else {
        active.wantedPosition = target;
        snapshot = { ...snapshot, currentTime: target };
      }
    },

    raiseSubtitles(isRaised) {
      areSubtitlesRaised = isRaised;
      if (active?.opened) void sendCommand(active, { action: 'raise-subtitles', isRaised });
    },

    getVolume: () => volume,
    setVolume(value) {
      if (!(value >= 0 && value <= 100)) return false;
      volume = Math.round(value);
      if (active?.opened) void sendCheckedCommand(active, { action: 'set-volume', volume });
      return true;
    },

    getProgressSnapshot: () => ({ ...snapshot }),
    getSubtitleTracks: () => listTracks('subtitle'),
    ensureSubtitleTracks: async () => listTracks('subtitle'),
    setSubtitleTrack: (trackId) => setTrack('subtitle', trackId),
    getAudioTracks: () => listTracks('audio'),
    setAudioTrack: (trackId) => setTrack('audio', trackId),
    getVideoTracks: () => listTracks('video'),
    setVideoTrack: (trackId) => setTrack('video', trackId),
  };
}
