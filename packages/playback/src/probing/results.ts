import type {
  ContainerSubtitleContent,
  ContainerSubtitles,
  DetectedSubtitleTrack,
  SubtitleCue,
  SubtitleExtractionStats,
} from './contracts';
import { splitLines } from './text/markup';
import { formatWebVttTimestamp } from './text/timestamps';

export const defaultCueDurationMs = 5000;
/**
 * A file is read from its start up to this many bytes. More would take too long while a person waits for
 * subtitles.
 */
export const subtitleForegroundBudgetBytes = 1024 * 1024;

/**
 * Sorts the cues by time. A cue without a valid end gets the default duration, and one that would still be
 * shown when the next one starts is shortened.
 */
function fixCueEndTimes(cues: readonly SubtitleCue[]): SubtitleCue[] {
  const sorted = cues.toSorted((a, b) => a.startMs - b.startMs);
  return sorted.map(({ startMs, endMs, text }, index) => {
    const end = endMs > startMs ? endMs : startMs + defaultCueDurationMs;
    const nextStart = sorted[index + 1]?.startMs ?? end;
    return { startMs, endMs: nextStart > startMs ? Math.min(end, nextStart) : end, text };
  });
}

function formatWebVttCue({ startMs, endMs, text }: SubtitleCue) {
  // An empty line would end the cue, and "-->" would begin another.
  const lines = splitLines(text.replaceAll('-->', '--&gt;')).filter((line) => line.trim());
  return `${formatWebVttTimestamp(startMs)} --> ${formatWebVttTimestamp(endMs)}\n${lines.join('\n')}\n`;
}

const generateWebVtt = (cues: readonly SubtitleCue[]) =>
  ['WEBVTT\n', ...cues.map(formatWebVttCue)].join('\n');

const createWebVttBlobUrl = (text: string) => URL.createObjectURL(new Blob([text], { type: 'text/vtt' }));

/** Returns a list with the result of one track, or an empty list when the track has no cues. */
export function buildSubtitleContents(
  { index, language, label, codec }: DetectedSubtitleTrack,
  foundCues: readonly SubtitleCue[],
  complete: boolean,
): ContainerSubtitleContent[] {
  if (foundCues.length === 0) return [];
  const cues = fixCueEndTimes(foundCues);
  const webvttText = generateWebVtt(cues);
  let blobUrl: string | undefined;
  return [
    {
      trackIndex: index,
      language,
      label,
      codec,
      get webvttBlobUrl() {
        blobUrl ??= createWebVttBlobUrl(webvttText);
        return blobUrl;
      },
      webvttText,
      cues,
      complete,
    },
  ];
}

export const attachExtractionStats = (
  results: ContainerSubtitleContent[],
  stats: Pick<SubtitleExtractionStats, 'bytesScanned' | 'complete'> & Partial<SubtitleExtractionStats>,
): ContainerSubtitles =>
  Object.assign(results, {
    foregroundBudgetBytes: subtitleForegroundBudgetBytes,
    usedCueIndex: false,
    fetchedClusterCount: 0,
    ...stats,
  });
