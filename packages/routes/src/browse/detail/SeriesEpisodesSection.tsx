/*
 * Draws the season picker, the refresh button and the episode cards of one series. The episodes,
 * their load status and the chosen season all live in the browse object's episodes unit. This
 * component only reads that state and sends a choice or a refresh back to the unit, so it holds no
 * state of its own and redraws when the store changes.
 */
import type { Series } from '@qelvo/library';
import { TvIcon, useStore } from '@qelvo/shell';
import { useMemo } from 'react';
import { LoadingIndicator } from '../../cards/LoadingIndicator';
import { useBrowse, useBrowseInput } from '../useBrowse';
import { EpisodeCard } from './EpisodeCard';
import { selectEpisodesOf } from './episodesState';
import { resolveSeasons } from './seasons';

export function SeriesEpisodesSection({ series }: { readonly series: Series }) {
  const unit = useBrowse().episodes;
  const t = useBrowseInput((input) => input.t);
  // The store holds one series at a time. While it still belongs to another series,
  // `selectEpisodesOf` gives the shared empty state with status `loading`, so cards of the wrong
  // series can't appear here.
  const { episodes, status, selectedSeasonNumber } = useStore(unit.state, (state) =>
    selectEpisodesOf(state, series.id),
  );
  // The chosen season can be one that this series lacks, so the picker and the cards both use the
  // resolved season and not the raw choice.
  const { availableSeasonNumbers, effectiveSeasonNumber, filteredEpisodes } = useMemo(
    () => resolveSeasons(episodes, selectedSeasonNumber),
    [episodes, selectedSeasonNumber],
  );
  // This is also true during a refresh, when the old episodes are still there. That is why the
  // list below is tested before this flag: the loading indicator appears only when there is
  // nothing to list, and a failed load without episodes ends in the empty text.
  const isLoading = status === 'loading';
  const seasonLabel = t('tv.browse.detail.label.season');
  const refreshLabel = t('tv.settings.backup.refresh');

  return (
    <section className="app-shell__vod-detail-card app-shell__episodes-section">
      <div className="app-shell__episodes-head">
        <h2>{t('tv.browse.action.episodes')}</h2>
        <select
          className="tv-select"
          aria-label={seasonLabel}
          value={effectiveSeasonNumber ?? ''}
          onChange={(event) => unit.selectSeason(Number(event.target.value))}
        >
          {availableSeasonNumbers.map((season) => (
            <option key={season} value={season}>{`${seasonLabel} ${season}`}</option>
          ))}
        </select>
        <button
          type="button"
          className="tv-icon-button"
          aria-label={refreshLabel}
          title={refreshLabel}
          // A disabled button would lose the focus.
          aria-disabled={isLoading}
          onClick={isLoading ? undefined : unit.handleRefreshEpisodes}
        >
          <TvIcon name="refresh" />
        </button>
      </div>
      {filteredEpisodes.length > 0 ? (
        <div className="app-shell__episodes">
          {filteredEpisodes.map((episode, index) => (
            <EpisodeCard key={episode.id} series={series} episode={episode} index={index} />
          ))}
        </div>
      ) : isLoading ? (
        <LoadingIndicator message={t('tv.browse.loading.episodes')} />
      ) : (
        <p>{t('tv.browse.empty.episodes')}</p>
      )}
    </section>
  );
}
