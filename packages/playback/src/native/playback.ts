import type { DesktopBridge, NativePlayerCommand, NativePlayerEvent, SurfaceBounds } from '@qelvo/bridge';
import {
  nativePlayerCloseEvent,
  type PlaybackMountInput,
  type PlaybackProgressSnapshot,
  type PlaybackStatus,
  type PlaybackTrack,
} from '../contracts';
import { describeFailure, logPlaybackDebug } from '../log';
import { isNotice } from '../progress';
import { hasPlaybackEnd } from '../session';
import { mayLastStreamCount, noteStreamEnd } from '../streamEnds';
import { createDesktopMpvSessionId, createOpenRequest } from './session';
import { followSurface, readSurfaceBounds } from './surface';
import { mapDesktopMpvTrack } from './tracks';

type Phase =
  /** The host has been asked for a session. */
  | 'opening'
  /** The session is open, but its position isn't known yet. A seek waits until it is. */
  | 'starting'
  | 'running'
  /** After an error or the end. The next `play`, `toggle` or seek opens a new session. */
  | 'over'
  /** Answers and events that still arrive are dropped. */
  | 'closed';

/** What the player still knows when a playback has been closed. */
export interface PlayerMemory {
  /** During a seek, this already has the wanted position, before libmpv has reported it. */
  progress: PlaybackProgressSnapshot;
  volume: number;
  areSubtitlesRaised: boolean;
}

interface NativePlaybackOptions {
  readonly input: PlaybackMountInput;
  readonly surface: Element;
  readonly bridge: DesktopBridge;
  readonly memory: PlayerMemory;
}

export type NativePlayback = ReturnType<typeof createNativePlayback>;

/** A channel that ends sooner isn't opened again, because it would probably end again and again. */
const shortestChannelSeconds = 10;

const hiddenBounds: SurfaceBounds = { x: 0, y: 0, width: 1, height: 1, scaleFactor: 1 };

/** Plays one film or channel, from its mount to its unmount. Opens a new session after a lost connection. */
export function createNativePlayback({ input, surface, bridge, memory }: NativePlaybackOptions) {
  const { session } = input;
  const hasEnd = hasPlaybackEnd(session);
  let phase: Phase = 'over';
  /** New for every opening, so that late events of an earlier session are recognised and dropped. */
  let sessionId = '';
  /** Resolves when the latest opening has ended: to true if the host has opened the session, else to false. */
  let opening = Promise.resolve(false);
  /** The position at which the host was asked to start. */
  let startPosition = 0;
  /**
   * The last position that had a picture, in this playback or an earlier one, or the start after the end. Play, Retry
   * and the history go on there after a seek that failed and after a notice in place of the film.
   */
  let reached = memory.progress;
  /**
   * True from the opening of a film until its first picture. If the film ends in this time, it begins at its start
   * next time, because some servers refuse the second connection that any other position needs.
   */
  let isPictureDue = false;
  /** True from the session's first tracks until its end. */
  let isStreaming = false;
  /** While the host hasn't answered a seek, the positions that arrive are from before it. */
  let unansweredSeeks = 0;
  let tracks: PlaybackTrack[] = [];
  /** The person's choices. They are sent again to each new session. */
  const chosenTracks = new Map<PlaybackTrack['kind'], string | null>();

  const isIn = (...phases: readonly Phase[]) => phases.includes(phase);

  function setStatus(status: PlaybackStatus) {
    if (isIn('closed')) return;
    if (status === 'error') phase = 'over';
    input.onStatusChange(status);
  }

  function reportProgress(progress: PlaybackProgressSnapshot) {
    memory.progress = { ...progress, updatedAt: new Date().toISOString() };
    input.onProgress(memory.progress);
  }

  const moveTo = (currentTime: number) => {
    memory.progress = { currentTime, duration: memory.progress.duration };
  };

  async function send(command: NativePlayerCommand) {
    if (!isIn('starting', 'running')) return true;
    return (await bridge.mpvCommand({ sessionId, command })).ok;
  }

  async function sendChecked(command: NativePlayerCommand) {
    const id = sessionId;
    if (!(await send(command)) && id === sessionId) setStatus('error');
  }

  async function sendSeek(seconds: number) {
    unansweredSeeks += 1;
    try {
      await send({ action: 'seek-relative', seconds });
    } finally {
      unansweredSeeks -= 1;
    }
  }

  const sendVolume = () => void sendChecked({ action: 'set-volume', volume: memory.volume });
  const sendSubtitleHeight = () =>
    void send({ action: 'raise-subtitles', isRaised: memory.areSubtitlesRaised });

  const view = followSurface(
    surface,
    (bounds) => void bridge.mpvSetSurface({ sessionId, bounds, visible: !isIn('opening') }),
  );

  async function askHost(id: string) {
    const bounds = readSurfaceBounds(surface);
    if (!bounds || !(await bridge.mpvAvailable()) || isIn('closed')) return false;
    startPosition = memory.progress.currentTime;
    const answer = await bridge.mpvOpen(createOpenRequest(session, id, startPosition, bounds));
    if (!answer.ok) throw new Error(answer.error);
    return true;
  }

  async function open(formerId: string) {
    const id = sessionId;
    const isOpen = await askHost(id).catch((error: unknown) => {
      logPlaybackDebug('native player not opened', { reason: describeFailure(error) });
      return false;
    });
    // A host that can't open the new session keeps the former one open, so the former one is closed here.
    if (!isOpen && formerId) void bridge.mpvClose(formerId);
    if (isOpen && isIn('closed')) void bridge.mpvClose(id);
    if (!isOpen) setStatus('error');
    if (!isOpen || isIn('closed')) return false;
    if (isIn('opening')) phase = 'starting';
    view.update();
    sendVolume();
    if (memory.areSubtitlesRaised) sendSubtitleHeight();
    for (const [kind, trackId] of chosenTracks) void sendChecked({ action: 'set-track', kind, trackId });
    return true;
  }

  function start(position: number) {
    const formerId = sessionId;
    sessionId = createDesktopMpvSessionId();
    phase = 'opening';
    isStreaming = false;
    moveTo(hasEnd ? position : 0);
    input.onStatusChange('loading');
    opening = open(formerId);
  }

  async function run(action: 'play' | 'toggle') {
    if (isIn('starting', 'running')) return sendChecked({ action });
    if (isIn('over')) start(isPictureDue ? 0 : reached.currentTime);
    // A stream plays as soon as it is open. So "toggle" would pause it here.
    if (await opening) await sendChecked({ action: 'play' });
  }

  /**
   * Must get every position that libmpv reports. The first one also sends the seek that the person has made while the
   * player was starting, if any.
   */
  function followPosition(position: number, duration: number | null) {
    if (unansweredSeeks > 0) return;
    const { currentTime } = memory.progress;
    const isWaiting = isIn('starting', 'opening') && currentTime !== startPosition;
    if (!isIn('over')) phase = 'running';
    // If the provider refuses the film at its start position, libmpv may still report that position.
    if (Math.abs(position - startPosition) > 0.01) isPictureDue = false;
    if (!isNotice(duration, reached.currentTime)) reached = { currentTime: position, duration };
    if (isWaiting) void sendSeek(currentTime - position);
    reportProgress({ currentTime: isWaiting ? currentTime : position, duration });
  }

  function finish({ reason, isRefused }: Extract<NativePlayerEvent, { type: 'ended' }>) {
    const { progress } = memory;
    const wasStreaming = isStreaming;
    isStreaming = false;
    if (wasStreaming) noteStreamEnd();
    if (reason === 'eof' && !hasEnd) {
      // The channel's server has closed the connection. Usually it accepts a new one at once.
      return progress.currentTime >= shortestChannelSeconds ? start(0) : setStatus('error');
    }
    phase = 'over';
    const completed = reason === 'eof' && !isNotice(progress.duration, reached.currentTime);
    reportProgress({ ...(completed ? progress : reached), completed });
    if (completed) reached = { ...progress, currentTime: 0 };
    if (isRefused && !wasStreaming && mayLastStreamCount()) return setStatus('refused');
    setStatus(reason === 'error' ? 'error' : 'paused');
  }

  function handleEvent(event: NativePlayerEvent) {
    if (isIn('closed') || event.sessionId !== sessionId) return;
    switch (event.type) {
      case 'playing':
      case 'paused':
        if (isIn('over')) phase = 'running';
        return setStatus(event.type);
      case 'loading':
        return setStatus('loading');
      case 'error':
        // The `ended` event that follows tells more.
        return;
      case 'buffering':
        return event.active ? setStatus('loading') : undefined;
      case 'progress':
        // For a channel, libmpv reports the length of what it has received so far.
        return followPosition(event.currentTime, hasEnd ? event.duration : null);
      case 'tracks':
        tracks = event.tracks.map(mapDesktopMpvTrack);
        if (tracks.length > 0) {
          isStreaming = true;
          if (isIn('opening', 'starting')) isPictureDue = true;
        }
        input.onSubtitleChange?.(null);
        input.onTracksChange?.();
        return;
      case 'close-request':
        window.dispatchEvent(new CustomEvent(nativePlayerCloseEvent));
        return;
      case 'ended':
        return finish(event);
    }
  }

  const stopListening = bridge.onMpvEvent(handleEvent);
  start(memory.progress.currentTime);

  return {
    play: () => run('play'),
    toggle: () => run('toggle'),
    pause: () => void send({ action: 'pause' }),
    sendVolume,
    sendSubtitleHeight,

    seekBy(seconds: number) {
      const target = Math.max(memory.progress.currentTime + seconds, 0);
      // The playback is over, but the person wants to see a part of it again.
      if (isIn('over')) return start(target);
      if (isIn('running')) void sendSeek(seconds);
      moveTo(target);
    },

    getTracks: (kind: PlaybackTrack['kind']) => tracks.filter((track) => track.kind === kind),
    setTrack(kind: PlaybackTrack['kind'], trackId: string | null) {
      if (isIn('opening')) return false;
      chosenTracks.set(kind, trackId);
      tracks = tracks.map((track) =>
        track.kind === kind ? { ...track, enabled: track.id === trackId } : track,
      );
      input.onTracksChange?.();
      void sendChecked({ action: 'set-track', kind, trackId });
      return true;
    },

    /** Resolves when the player has closed its connection to the provider. */
    async close() {
      // A provider also counts a viewer who leaves before there is a picture.
      if (!isIn('over')) noteStreamEnd();
      phase = 'closed';
      stopListening();
      view.stop();
      const bounds = readSurfaceBounds(surface) ?? hiddenBounds;
      // The video is hidden before the player closes, so that its last picture doesn't stay visible.
      await bridge.mpvSetSurface({ sessionId, bounds, visible: false }).catch(() => undefined);
      await bridge.mpvClose(sessionId);
    },
  };
}
