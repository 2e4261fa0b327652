/*
 * Runs the steps of a search for subtitles one after the other, until one finds tracks that can be
 * chosen, the time is up or the mount ends. The steps leave their results in the findings, and the
 * caller gets whatever the list then shows. Callers that ask during a search share its promise,
 * and a call after it may start a new one.
 */
import type { PlaybackTrack } from '../../contracts';
import { describeFailure } from '../../log';
import { isPlaybackTrackSelectable } from '../../playerRules';
import { type Findings, logSubtitleProbeStep } from './findings';
import { countListedTracks, type ProbeRun } from './probeRun';
import { probeSteps } from './probeSteps';
import type { SubtitleList } from './subtitleList';

async function walkSteps(run: ProbeRun) {
  for (const step of probeSteps) if (run.signal.aborted || (await step(run))) return;
}

/**
 * Makes `ensureSubtitleTracks`, which returns the list of subtitles. If none of them can be chosen, it first
 * searches for more.
 */
export function createOnDemandProbe(findings: Findings, list: SubtitleList) {
  const { mount } = findings;
  const timeoutMs = mount.settings.subtitleProbeTimeoutMs;
  const log: ProbeRun['log'] = (step, details = {}) => logSubtitleProbeStep(mount, step, details);
  let subtitleProbeInFlight: Promise<PlaybackTrack[]> | null = null;
  let hasWarned = false;

  function warnSubtitleProbeFailureOnce(error: unknown) {
    if (hasWarned || mount.signal.aborted) return;
    hasWarned = true;
    log('failed', { reason: describeFailure(error) });
  }

  function createRun(signal: AbortSignal): ProbeRun {
    async function attempt<Result>(work: Promise<Result>) {
      try {
        const result = await work;
        // A result that comes after the end becomes null, so the step that waited for it changes
        // nothing.
        return signal.aborted ? null : result;
      } catch (error) {
        warnSubtitleProbeFailureOnce(error);
        return null;
      }
    }
    return { findings, list, signal, suspension: null, log, attempt };
  }

  async function search() {
    log('ensure-start', { isLive: mount.session.isLive, timeoutMs });
    const timeout = new AbortController();
    const run = createRun(AbortSignal.any([mount.signal, timeout.signal]));
    const handleSubtitleProbeTimeout = () => {
      // The abort comes first, so the steps already count as ended when the video is loaded again.
      // The restoring isn't awaited, and the search ends without it.
      timeout.abort();
      void run.suspension?.restoreMediaAfterContainerProbe();
      log('ensure-timeout', { timeoutMs, abortedExtraction: true, ...countListedTracks(run) });
    };
    const timer = timeoutMs > 0 ? setTimeout(handleSubtitleProbeTimeout, timeoutMs) : undefined;
    // `hasEnded` ends the wait when `run.signal` is aborted, even if a request still goes on.
    const hasEnded = new Promise((resolve) => run.signal.addEventListener('abort', resolve));
    // `attempt` never rejects, so the timer is cleared and the way opened for the next search even
    // when a step throws.
    await Promise.race([run.attempt(walkSteps(run)), hasEnded]);
    clearTimeout(timer);
    subtitleProbeInFlight = null;
    return mount.signal.aborted ? [] : list.readSubtitleTracksSnapshot();
  }

  return async function ensureSubtitleTracks() {
    if (mount.signal.aborted) return [];
    const tracks = list.readSubtitleTracksSnapshot();
    // Tracks known only from metadata can't be chosen, so they don't end the call here.
    if (tracks.some(isPlaybackTrackSelectable)) return tracks;
    if (tracks.length > 0)
      log('ensure-existing-metadata-only-continue', { ...countListedTracks({ list }), tracks });
    subtitleProbeInFlight ??= search();
    return subtitleProbeInFlight;
  };
}
