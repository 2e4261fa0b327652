import type { CatalogItem } from '@qelvo/catalog';
import { isSeriesRecord } from '@qelvo/library';
import { useStore } from '@qelvo/shell';
import { resolveSeriesResumableEpisode } from '../../references/history';
import { resolvePlaybackActionLabel } from '../../references/labels';
import { findById } from '../../references/lookups';
import { useBrowse, useBrowseInput } from '../useBrowse';
import { selectEpisodesOf } from './episodesState';
import { resolveEpisodeNumber, resolveSeasons } from './seasons';

/**
 * Returns what the play button plays. For a series, this is the episode to resume, else the selected one,
 * else the first of the first season.
 */
export function useActiveReference(item: CatalogItem) {
  const browse = useBrowse();
  const t = useBrowseInput((input) => input.t);
  const { history, favoriteId } = useStore(browse.saved.state, (saved) => saved);
  const episodes = useStore(browse.episodes.state, (state) => selectEpisodesOf(state, item.id).episodes);
  const selectedEpisodeId = useStore(browse.place.state, (place) => place.selectedEpisodeId);

  const resumableEpisode = isSeriesRecord(item)
    ? resolveSeriesResumableEpisode({ series: item, episodes, history })
    : null;
  // Specials, the episodes without a season, come first in `episodes`. The play button must not begin with
  // one, unless the series has no other episodes.
  const firstSeason = resolveSeasons(episodes, null).filteredEpisodes;
  const reference = browse.flow.buildReference(
    item,
    resumableEpisode ?? findById([...firstSeason, ...episodes], selectedEpisodeId),
  );
  const playLabel = resolvePlaybackActionLabel({
    // Until its episodes are loaded, a series has no `playbackUrl`, and the label must not say "Continue".
    reference: reference.playbackUrl ? reference : null,
    routeType: reference.routeType,
    resumableEpisode,
    episodeNumber: resumableEpisode ? resolveEpisodeNumber(resumableEpisode, episodes) : undefined,
    t,
  });
  return { reference, playLabel, isFavorite: favoriteId === item.id };
}
