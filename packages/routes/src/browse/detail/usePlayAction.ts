import type { CatalogItem } from '@qelvo/catalog';
import { isSeriesRecord, type SavedReference } from '@qelvo/library';
import { useStore } from '@qelvo/shell';
import { useEffect, useState } from 'react';
import { useBrowse } from '../useBrowse';
import { handleDetailPagePlay } from './detailActions';
import { selectEpisodesOf } from './episodesState';

/** Returns the play button's action. While a series' episodes still load, playing waits for them. */
export function usePlayAction(item: CatalogItem, reference: SavedReference) {
  const browse = useBrowse();
  const status = useStore(browse.episodes.state, (state) => selectEpisodesOf(state, item.id).status);
  const mustWait = isSeriesRecord(item) && status === 'loading' && !reference.playbackUrl;
  const [isWaiting, setIsWaiting] = useState(false);

  useEffect(() => {
    if (!isWaiting || mustWait) return;
    setIsWaiting(false);
    // When the load has failed, `createSeriesEpisodesState` has already shown the reason.
    if (status !== 'failed') handleDetailPagePlay(browse, reference);
  }, [isWaiting, mustWait, status, browse, reference]);

  return () => (mustWait ? setIsWaiting(true) : handleDetailPagePlay(browse, reference));
}
