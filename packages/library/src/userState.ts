import { floorPositive } from '@qelvo/common';
import type { StorageAdapter, UserStateStore } from './database';
import { buildKey, parseCollection } from './keyValue/keys';
import { createOperationLock } from './operationLock';
import type { SavedReference } from './records';
import { resolveTitleId } from './titleIds';

const defaultHistoryLimit = 120;

const toText = (value: unknown): string => (value ? String(value) : '');
const toOptionalText = (value: unknown): string | null => (value ? String(value) : null);

export const resolveHistoryLimit = (limit?: number): number => floorPositive(limit) ?? defaultHistoryLimit;

/** Keeps only the fields that are stored. A request to play has more, such as `subtitleUrl`. */
export const normalizeReference = (reference: SavedReference): SavedReference => ({
  id: toText(reference.id),
  providerId: toText(reference.providerId),
  routeType: reference.routeType,
  kind: reference.kind,
  remoteId: Number.isFinite(reference.remoteId) ? Math.floor(reference.remoteId) : 0,
  title: toText(reference.title),
  subtitle: toOptionalText(reference.subtitle),
  imageUrl: toOptionalText(reference.imageUrl),
  playlistId: toOptionalText(reference.playlistId),
  seriesId: toOptionalText(reference.seriesId),
  playbackUrl: toOptionalText(reference.playbackUrl),
  playbackPosition: floorPositive(reference.playbackPosition),
  playbackDuration: floorPositive(reference.playbackDuration),
  updatedAt: toText(reference.updatedAt) || new Date().toISOString(),
});

/**
 * Returns a text that is the same for all references to one history entry. A movie that was opened from two
 * playlists has two entries. The panel may change the movie's id: see `resolveTitleId`.
 */
export const resolveHistoryIdentity = (reference: SavedReference): string =>
  [
    reference.providerId,
    reference.routeType,
    reference.kind,
    reference.playlistId,
    resolveTitleId(reference.seriesId ?? ''),
    resolveTitleId(reference.id),
  ]
    .map((part) => part ?? '')
    .join('|');

function parseReferences(text: string | null): SavedReference[] {
  try {
    return parseCollection<SavedReference>(text).map(normalizeReference);
  } catch {
    return [];
  }
}

interface UserState {
  readonly favorites: readonly SavedReference[];
  readonly history: readonly SavedReference[];
}

export function createUserStateStore(options: {
  readonly adapter: StorageAdapter;
  readonly namespace?: string;
  readonly historyLimit?: number;
}): UserStateStore {
  const { adapter, namespace = 'qelvo.user-state' } = options;
  const historyLimit = resolveHistoryLimit(options.historyLimit);
  const favoritesKey = buildKey(namespace, 'favorites');
  const historyKey = buildKey(namespace, 'history');
  const { runLocked } = createOperationLock();

  const read = async (): Promise<UserState> => ({
    favorites: parseReferences(await adapter.getItem(favoritesKey)),
    history: parseReferences(await adapter.getItem(historyKey)),
  });

  /** Runs one change after the other, because callers don't wait for a change before they make the next. */
  const change = (next: (state: UserState) => UserState): Promise<void> =>
    runLocked(async () => {
      const { favorites, history } = next(await read());
      await adapter.setItem(favoritesKey, JSON.stringify(favorites));
      await adapter.setItem(historyKey, JSON.stringify(history));
    });

  return {
    listFavorites: async () => [...(await read()).favorites],
    async listHistory(limit) {
      const { history } = await read();
      return history.slice(0, floorPositive(limit) ?? undefined);
    },
    isFavorite: async (referenceId) => (await read()).favorites.some(({ id }) => id === referenceId),
    async toggleFavorite(reference) {
      let isAdded = false;
      await change((state) => {
        const others = state.favorites.filter(({ id }) => id !== reference.id);
        isAdded = others.length === state.favorites.length;
        return { ...state, favorites: isAdded ? [normalizeReference(reference), ...others] : others };
      });
      return isAdded;
    },
    addHistory: (reference) =>
      change((state) => {
        const added = normalizeReference(reference);
        const identity = resolveHistoryIdentity(added);
        const others = state.history.filter((entry) => resolveHistoryIdentity(entry) !== identity);
        return { ...state, history: [added, ...others].slice(0, historyLimit) };
      }),
    clearFavorites: () => change((state) => ({ ...state, favorites: [] })),
    clearHistory: () => change((state) => ({ ...state, history: [] })),
  };
}
