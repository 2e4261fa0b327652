import { warn } from '@qelvo/common';
import type { Asset, SavedReference } from '@qelvo/library';
import type { PlaybackSession } from '@qelvo/playback';
import { useEffect, useMemo, useState } from 'react';
import { type LoadedSiblings, loadChannels, loadEpisodes } from './loadSiblings';
import { mapToSiblingItem, type PlaybackSiblingItem, resolveSameSeasonEpisodes } from './siblingItems';

export interface Siblings {
  /** The channels or episodes in the list beside the video. Never empty. */
  readonly assets: readonly Asset[];
  readonly seriesImageUrl: string | null;
  /** Call this only for the rows in view: a playlist may have a hundred thousand channels. */
  toItem(asset: Asset): PlaybackSiblingItem;
}

/**
 * Loads all channels of the playlist, or all episodes of the series. They aren't loaded again when another
 * one of them is played.
 */
function useLoadedSiblings({ isLive, routeType, sourceReference }: PlaybackSession) {
  const ownerId = isLive
    ? sourceReference.playlistId
    : routeType === 'serie'
      ? sourceReference.seriesId
      : null;
  const [loaded, setLoaded] = useState<LoadedSiblings & { readonly ownerId: string }>();

  useEffect(() => {
    if (!ownerId) return;
    let isStopped = false;
    async function load(id: string) {
      for await (const siblings of isLive ? loadChannels(id) : loadEpisodes(id)) {
        if (isStopped) return;
        setLoaded({ ...siblings, ownerId: id });
      }
    }
    load(ownerId).catch((error: unknown) => warn('[playback] side list not loaded', error));
    return () => {
      isStopped = true;
    };
  }, [isLive, ownerId]);

  return loaded?.ownerId === ownerId ? loaded : null;
}

/**
 * Returns the channels of the playlist or the episodes of the season. Null when there are none, and while
 * they load.
 */
export function useSiblings(session: PlaybackSession): Siblings | null {
  const { id, isLive, sourceReference } = session;
  const loaded = useLoadedSiblings(session);

  // The history stores only one position for each series. `played` also has the positions of the other
  // episodes that were played since the player opened.
  const [played] = useState(() => new Map<string, SavedReference>());
  useEffect(() => void played.set(sourceReference.id, sourceReference), [played, sourceReference]);

  const assets = useMemo(() => {
    // The list opens at the playing item, so it has to wait until that item is loaded.
    if (!loaded || !(loaded.isComplete || loaded.assets.some((asset) => asset.id === id))) return [];
    return isLive ? loaded.assets : resolveSameSeasonEpisodes(id, loaded.assets);
  }, [loaded, id, isLive]);

  if (!loaded || assets.length === 0) return null;
  const { history, seriesImageUrl } = loaded;
  return {
    assets,
    seriesImageUrl,
    toItem: (asset) => mapToSiblingItem(asset, { sourceReference, history, played }),
  };
}
