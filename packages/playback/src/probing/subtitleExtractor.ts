/*
 * Fetches the head of a file, tells from its bytes whether it is Matroska or MP4, and passes the
 * head on to the matching extractor together with the abort signal. An empty URL, an abort before
 * the start, a missing head, an unknown container and a thrown error all end in an empty list.
 */
import { describeFailure } from '../log';
import type { ContainerSubtitles, ExtractionOptions } from './contracts';
import { fetchRange, headRange } from './fetchRange';
import { logExtractor } from './log';
import { looksLikeMkv } from './mkv/ebml';
import { extractMkvSubtitlesProgressively } from './mkv/extraction';
import { looksLikeMp4 } from './mp4/boxes';
import { extractMp4Subtitles } from './mp4/extraction';

/**
 * Returns the text subtitles inside a Matroska, WebM or MP4 file, and reads only parts of the file. Never
 * rejects.
 */
export async function extractContainerSubtitles(
  address: string,
  options: ExtractionOptions = {},
): Promise<ContainerSubtitles> {
  const url = address.trim();
  const { signal } = options;
  const giveUp = (message: string, details = {}) => {
    logExtractor(message, { url, ...details });
    return [];
  };
  if (!url) return [];
  if (signal?.aborted) return giveUp('aborted-before-start');

  try {
    const head = await fetchRange(url, headRange, signal);
    if (!head) return giveUp(signal?.aborted ? 'aborted-after-head-fetch' : 'fetch-empty');
    const about = { url, bytesLoaded: head.bytes.length };
    if (looksLikeMkv(head.bytes)) {
      logExtractor('mkv-start', about);
      // Without `await`, a rejection would pass by the `catch` below and reach the caller.
      return await extractMkvSubtitlesProgressively(url, head, options);
    }
    if (looksLikeMp4(head.bytes)) {
      logExtractor('mp4-start', about);
      return await extractMp4Subtitles({ url, head, signal });
    }
    return giveUp('container-unsupported');
  } catch (error) {
    return giveUp('error', { reason: describeFailure(error) });
  }
}
