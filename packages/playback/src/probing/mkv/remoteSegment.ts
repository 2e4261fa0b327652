import { fetchRange } from '../fetchRange';
import { formatRange } from '../rangeRequest';
import { isMkvBlock } from './blocks';
import type { MkvBlockPosition } from './cueIndex';
import { type EbmlElementRange, readEbmlElementAt } from './ebml';
import { mkvIdCluster } from './ids';

interface MkvFetchedElement extends EbmlElementRange {
  readonly bytes: Uint8Array;
}

const subtitleIndexedClusterHeaderFetchBytes = 256;
export const subtitleIndexedCueBlockFetchBytes = 128 * 1024;

/** Requests single elements of a file from the server. Their positions come from the file's own index. */
export function createRemoteSegment(url: string, segmentStart: number, signal?: AbortSignal) {
  const clusterHeaderLengths = new Map<number, number | null>();

  async function fetchMkvElementAt(position: number, maxBytes: number): Promise<MkvFetchedElement | null> {
    const offset = segmentStart + position;
    const reply = await fetchRange(url, formatRange(offset, maxBytes), signal);
    const element = reply && readEbmlElementAt(reply.bytes, offset - (reply.contentStart ?? offset));
    return element && { ...element, bytes: reply.bytes };
  }

  /**
   * Reads up to `maxBytes` of the element at `position`. Returns null if no element with this `id` is there.
   */
  async function fetchElement(id: number, position: number, maxBytes: number) {
    const element = await fetchMkvElementAt(position, maxBytes);
    return element?.id === id ? element : null;
  }

  async function resolveClusterHeaderLength(position: number) {
    if (!clusterHeaderLengths.has(position)) {
      const cluster = await fetchElement(mkvIdCluster, position, subtitleIndexedClusterHeaderFetchBytes);
      clusterHeaderLengths.set(position, cluster && cluster.dataStart - cluster.elementStart);
    }
    return clusterHeaderLengths.get(position);
  }

  async function fetchMkvCueElementAtPosition({ clusterPosition, relativePosition }: MkvBlockPosition) {
    const headerLength = await resolveClusterHeaderLength(clusterPosition);
    // `relativePosition` should count from the end of the cluster's header, but some programs count from the
    // header's start.
    for (const shift of headerLength ? [headerLength, 0] : [0]) {
      if (signal?.aborted) break;
      const position = clusterPosition + shift + relativePosition;
      const element = await fetchMkvElementAt(position, subtitleIndexedCueBlockFetchBytes);
      if (element && isMkvBlock(element)) return element;
    }
    return null;
  }

  return { fetchElement, fetchMkvCueElementAtPosition };
}

export type RemoteSegment = ReturnType<typeof createRemoteSegment>;
