/*
 * Defines what a search for subtitles tries, and in which order. A step returns false both when it
 * found nothing and when it found tracks that can only be shown, so the search goes on to the
 * next. The requests made here pass through `run.attempt`, which turns a failure into null, so one
 * failed request doesn't stop the other steps. The later steps check again whether the film still
 * lacks tracks of its own, because these can turn up during the search.
 */
import {
  countExtractedTextTracks,
  countTracksByType,
  listCodecs,
  selectTracksOfType,
} from '../../probing/trackTypes';
import { looksLikeHlsStreamUrl } from '../candidates';
import { probeContainer } from './containerStep';
import { discoverHlsSubtitleTracks, discoverSessionExternalSubtitleTracks } from './discovery';
import { type DiscoveredSubtitleTrack, mapAuxiliaryResourceUrl } from './findings';
import { detectWebPlayerSubtitleTracks } from './loaders';
import { applyMediaInformation, fetchMediaInformation } from './mediaInformation';
import {
  applyDetectedContainerSubtitleTracks,
  applyDiscoveredExternalSubtitleTracks,
  type ProbeRun,
} from './probeRun';
import { wait } from './wait';

/**
 * One step of the search for subtitles. Returns true if it has found some that can be chosen, and the search
 * then ends.
 */
type ProbeStep = (run: ProbeRun) => Promise<boolean>;

/**
 * Each wait begins after the one before, so the looks are at about 0, 20 and 80 milliseconds.
 */
const nativePollDelaysMs = [0, 20, 60];

const isFilmWithoutOwnTracks = ({ findings, list }: ProbeRun) =>
  !findings.mount.session.isLive && !list.hasNativeSubtitleTracks();

const isHls = ({ findings }: ProbeRun) => looksLikeHlsStreamUrl(findings.mount.session.streamUrl);

/**
 * This and the next condition exclude each other: an HLS stream is searched by its playlist, any
 * other film by its container.
 */
const shouldDiscoverHlsSubtitlesOnDemand = (run: ProbeRun) => isFilmWithoutOwnTracks(run) && isHls(run);

const shouldProbeContainerSubtitlesOnDemand = (run: ProbeRun) => isFilmWithoutOwnTracks(run) && !isHls(run);

const shouldProbeWebPlayerSubtitlesOnDemand = (run: ProbeRun) =>
  run.findings.mount.settings.enableWebPlayerSubtitleProbe && shouldProbeContainerSubtitlesOnDemand(run);

function shouldProbeSubtitleTracksOnDemand(run: ProbeRun) {
  const { mount, extractedMetadata, hasMediaInfoMetadataForSession } = run.findings;
  // Media information that was already fetched, or that failed at the mount, isn't asked for
  // again.
  if (hasMediaInfoMetadataForSession || !isFilmWithoutOwnTracks(run)) return false;
  // With the setting on, the request is made even if some text tracks are known; with it off, only
  // if none are.
  return mount.settings.probeVodMetadata || countExtractedTextTracks(extractedMetadata) === 0;
}

async function discover(run: ProbeRun, step: string, work: Promise<DiscoveredSubtitleTrack[]>) {
  const tracks = await run.attempt(work);
  if (!tracks?.length) return false;
  applyDiscoveredExternalSubtitleTracks(run, tracks);
  run.log(step, { trackCount: tracks.length });
  return true;
}

const pollNativeSubtitleTracks: ProbeStep = async (run) => {
  for (const delayMs of nativePollDelaysMs) {
    await wait(delayMs, run.signal);
    const hasEnded = run.signal.aborted;
    const hasNative = !hasEnded && run.list.hasNativeSubtitleTracks();
    // Nothing is logged until tracks appear or the search ends. An ended search counts as `stale`
    // if the mount is gone, otherwise as timed out.
    if (!hasEnded && !hasNative) continue;
    const stale = run.findings.mount.signal.aborted;
    run.log('ensure-native', { hasNative, stale, timedOut: hasEnded && !stale });
    return hasNative;
  }
  return false;
};

const probeSessionFile: ProbeStep = async (run) => {
  const { subtitleUrl } = run.findings.mount.session;
  if (!subtitleUrl) return false;
  const work = discoverSessionExternalSubtitleTracks(run.findings, subtitleUrl);
  return discover(run, 'ensure-external-file-discovered', work);
};

const probeStream: ProbeStep = async (run) => {
  if (shouldProbeContainerSubtitlesOnDemand(run)) return probeContainer(run);
  if (!shouldDiscoverHlsSubtitlesOnDemand(run)) return false;
  return discover(run, 'ensure-hls-discovered', discoverHlsSubtitleTracks(run.findings.mount));
};

const probeWithWebPlayer: ProbeStep = async (run) => {
  if (!shouldProbeWebPlayerSubtitlesOnDemand(run)) return false;
  const { mount } = run.findings;
  const timeoutMs = mount.settings.webPlayerSubtitleProbeTimeoutMs;
  run.log('ensure-webplayer-probe-start', { timeoutMs });
  const url = mapAuxiliaryResourceUrl(mount, mount.session.streamUrl, 'container-subtitle-probe');
  const tracks = await run.attempt(detectWebPlayerSubtitleTracks(url, timeoutMs));
  if (!tracks?.length) return false;
  applyDetectedContainerSubtitleTracks(run, tracks);
  const reason = 'webplayer-detected-metadata-only';
  run.log('ensure-webplayer-detected', { trackCount: tracks.length, selectableTrackCount: 0, reason });
  // False although tracks were found: they can't be chosen, and the next step may still add to
  // them.
  return false;
};

const probeMediaInformation: ProbeStep = async (run) => {
  if (!shouldProbeSubtitleTracksOnDemand(run)) return false;
  const { findings } = run;
  const tracks = await run.attempt(fetchMediaInformation(findings.mount));
  // Null means failed or too late, and leaves the flag unset, so the next search asks again. An
  // empty list is an answer and sets it.
  if (!tracks) return false;
  findings.hasMediaInfoMetadataForSession = true;
  if (tracks.length === 0) return false;
  const texts = selectTracksOfType(tracks, 'Text');
  // These entries only describe tracks. Without tracks in the element there is nothing to switch
  // on, so none of them counts as selectable.
  const selectableTextTrackCount = run.list.hasNativeSubtitleTracks() ? texts.length : 0;
  run.log('ensure-mediainfo-fallback', {
    ...countTracksByType(tracks),
    trackCount: texts.length,
    selectableTextTrackCount,
    metadataOnlyTextTrackCount: texts.length - selectableTextTrackCount,
    codecs: listCodecs(texts),
  });
  applyMediaInformation(findings, tracks, 'mediainfo-subtitle-fallback');
  return false;
};

/** The steps of a search for subtitles. The quickest ones come first. */
export const probeSteps: readonly ProbeStep[] = [
  pollNativeSubtitleTracks,
  probeSessionFile,
  probeStream,
  probeWithWebPlayer,
  probeMediaInformation,
];
