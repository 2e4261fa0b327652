/*
 * Turns the active cues of one track at a time into HTML for the mount. Native and external tracks
 * differ in how their text is read and which extra event they follow, but both go through `start`.
 * It ends the previous track, then updates on events and on a timer until the controller in
 * `running` is aborted.
 */
import type { SubtitleCue } from '../../probing/contracts';
import { splitLines } from '../../probing/text/markup';
import type { Mount } from '../mount';
import { type CueTrack, logSubtitleProbeStep } from './findings';

/**
 * The element sends `timeupdate` only a few times a second, and never while it waits for data. So the text is
 * also updated at this interval.
 */
const updateIntervalMs = 250;

/**
 * The ampersand is replaced first, because the later replacements insert ampersands that would
 * otherwise be escaped again.
 */
const escapeSubtitleHtml = (text: string) =>
  text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&#39;');

/**
 * Blank texts are dropped, and null is returned if nothing remains. Escaping comes before the line
 * breaks are added, or it would escape those too.
 */
function formatSubtitleOverlayHtml(texts: readonly string[]) {
  const shown = texts.filter((text) => text.trim()).join('\n');
  return splitLines(escapeSubtitleHtml(shown)).join('<br />') || null;
}

function resolveActiveSubtitleCueHtml(cues: readonly SubtitleCue[], currentTimeSeconds: number) {
  const timeMs = currentTimeSeconds * 1000;
  // The start is inclusive and the end exclusive. Of two cues from 1000 to 2000 and from 2000 to
  // 3000, only the second is active at 2 seconds. Cues that overlap are shown together, in list
  // order.
  const active = cues.filter(({ startMs, endMs }) => startMs <= timeMs && timeMs < endMs);
  return formatSubtitleOverlayHtml(active.map(({ text }) => text));
}

/**
 * The base type `TextTrackCue` has no `text`. A cue without it gives an empty string, which is
 * filtered out later.
 */
const readCueText = (cue: TextTrackCue) => ('text' in cue ? String(cue.text) : '');

/** Passes the subtitles of one track to `emitSubtitleChange`, whenever the text to show changes. */
export function createCueRenderer(mount: Mount) {
  const { video } = mount;
  let running: { readonly trackId: string; readonly ending: AbortController } | null = null;

  function end() {
    running?.ending.abort();
    running = null;
  }
  // `end` alone emits nothing, so the mount's end stops the updates without sending a last null.
  mount.signal.addEventListener('abort', end);

  function clearExternalSubtitleCueRenderer() {
    end();
    mount.emitSubtitleChange(null);
  }

  function start(
    trackId: string,
    [target, eventName]: readonly [EventTarget, string],
    readHtml: () => string | null,
    onChange?: (html: string | null) => void,
  ) {
    clearExternalSubtitleCueRenderer();
    running = { trackId, ending: new AbortController() };
    const { signal } = running.ending;
    // Matches the null that was just emitted, so a track with no text at this moment doesn't emit
    // it twice.
    let shown: string | null = null;
    const update = () => {
      const html = readHtml();
      if (html === shown) return;
      shown = html;
      mount.emitSubtitleChange(html);
      onChange?.(html);
    };
    target.addEventListener(eventName, update, { signal });
    for (const name of ['timeupdate', 'seeked']) video.addEventListener(name, update, { signal });
    const timer = setInterval(update, updateIntervalMs);
    signal.addEventListener('abort', () => clearInterval(timer));
    // A track chosen in the middle of a cue shows its text at once, without waiting for an event
    // or the timer.
    update();
  }

  return {
    getTrackId: () => running?.trackId ?? null,
    clearExternalSubtitleCueRenderer,

    startNativeTextTrackCueRenderer(track: TextTrack, trackId: string) {
      // A "hidden" track keeps its `activeCues` up to date, but the element doesn't draw them.
      track.mode = 'hidden';
      const readHtml = () => formatSubtitleOverlayHtml(Array.from(track.activeCues ?? [], readCueText));
      start(trackId, [track, 'cuechange'], readHtml);
    },

    startExternalSubtitleCueRenderer({ id: trackId, cues, complete }: CueTrack) {
      const logUpdate = (html: string | null) =>
        logSubtitleProbeStep(mount, 'cue-renderer-update', {
          trackId,
          currentTime: video.currentTime,
          hasText: html !== null,
        });
      start(
        trackId,
        [video, 'playing'],
        () => resolveActiveSubtitleCueHtml(cues, video.currentTime),
        logUpdate,
      );
      logSubtitleProbeStep(mount, 'enable-external-track-ready', {
        trackId,
        cueCount: cues.length,
        firstCueMs: cues[0]?.startMs,
        complete,
      });
    },
  };
}
