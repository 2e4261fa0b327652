import { warn } from '@qelvo/common';
import type { SavedReference } from '@qelvo/library';

/** History lists series, not episodes: all episodes of a series share one entry with the latest position. */
export function normalizeHistoryReferenceForPersistence(reference: SavedReference): SavedReference {
  const { kind, seriesId } = reference;
  const isEpisode = kind === 'episode' || (kind === 'asset' && Boolean(seriesId));
  const id = seriesId || reference.id;
  if (reference.routeType !== 'serie' || !isEpisode || !id) return reference;
  return {
    ...reference,
    id,
    seriesId: id,
    kind: 'series',
    title: reference.subtitle || reference.title,
    playbackUrl: null,
  };
}

export interface HistoryWriter {
  write(reference: SavedReference): void;
  /**
   * Stores the position of a running playback. If positions come faster than they can be written, only the
   * newest one is written next.
   */
  writeProgress(reference: SavedReference): void;
}

export function createHistoryWriter(options: {
  addHistory(reference: SavedReference): Promise<void>;
  /** Called when the history has changed, so that screens read it again. */
  onChanged(): void;
}): HistoryWriter {
  let isWritingProgress = false;
  let waiting: SavedReference | null = null;

  async function persist(reference: SavedReference, notifyUi: boolean) {
    try {
      await options.addHistory(normalizeHistoryReferenceForPersistence(reference));
      if (notifyUi) options.onChanged();
    } catch (error) {
      warn('Failed to persist history', error);
    }
  }

  async function writeProgress(reference: SavedReference) {
    if (isWritingProgress) {
      waiting = reference;
      return;
    }
    isWritingProgress = true;
    await persist(reference, false);
    isWritingProgress = false;
    if (waiting) writeWaiting();
  }

  function writeWaiting() {
    const reference = waiting;
    waiting = null;
    if (reference) void writeProgress(reference);
  }

  return {
    write(reference) {
      // `waiting` is older than `reference`, so it must be written first.
      if (waiting) void persist(waiting, false);
      waiting = null;
      void persist(reference, true);
    },
    writeProgress: (reference) => void writeProgress(reference),
  };
}
