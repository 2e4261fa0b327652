import type { CatalogItem } from '@qelvo/catalog';
import { isSeriesRecord } from '@qelvo/library';
import { useStore } from '@qelvo/shell';
import { resolveSeriesResumableEpisode } from '../../references/history';
import { findById } from '../../references/lookups';
import { useBrowse } from '../useBrowse';
import { selectEpisodesOf } from './episodesState';

/** What the page's play button plays: a film; of a series the episode that was left, else the selected or first. */
export function useActiveReference(item: CatalogItem) {
  const browse = useBrowse();
  const { history, favorites } = useStore(browse.saved.state, (saved) => saved);
  const episodes = useStore(browse.episodes.state, (state) => selectEpisodesOf(state, item.id).episodes);
  const selectedEpisodeId = useStore(browse.place.state, (place) => place.selectedEpisodeId);

  const resumableEpisode = isSeriesRecord(item)
    ? resolveSeriesResumableEpisode({ series: item, episodes, history })
    : null;
  const reference = browse.flow.buildReference(
    item,
    resumableEpisode ?? findById(episodes, selectedEpisodeId),
  );
  const isFavorite = favorites.some(({ id }) => id === reference.id);
  return { reference, resumableEpisode, isFavorite };
}
