import { describeFailure, describePlaybackResourceUrl, logPlaybackDebug } from '../log';

export type ProbeLog = (message: string, details?: Readonly<Record<string, unknown>>) => void;

// URLs often contain passwords, which must not be logged. `logPlaybackDebug` removes them from complete URLs,
// and this function removes relative and broken URLs.
const sanitizeExtractorLogDetails = (details: object) =>
  Object.fromEntries(
    Object.entries(details).map(([key, value]) => [
      key,
      /url/i.test(key) && typeof value === 'string' ? describePlaybackResourceUrl(value) : value,
    ]),
  );

const createProbeLog =
  (prefix: string): ProbeLog =>
  (message, details = {}) =>
    logPlaybackDebug(`${prefix}-${message}`, sanitizeExtractorLogDetails(details));

export const logExtractor = createProbeLog('subtitle-extractor');
export const logSubtitleDetector = createProbeLog('subtitle-detector');
export const logMediaInfoProbe = createProbeLog('mediainfo-probe');

const isLikelyCorsOrNetworkError = (error: unknown) =>
  error instanceof Error && (error.name === 'TypeError' || /fetch|network|cors/i.test(error.message));

export const describeProbeFailure = (error: unknown) => ({
  reason: describeFailure(error),
  name: error instanceof Error ? error.name : null,
  likelyCorsOrNetworkError: isLikelyCorsOrNetworkError(error),
});
