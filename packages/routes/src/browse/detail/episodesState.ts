import { warn } from '@qelvo/common';
import { type Asset, isSeriesRecord, type Series } from '@qelvo/library';
import { createStore, updateStore } from '@qelvo/shell';
import { resolveSeriesResumableEpisode } from '../../references/history';
import { findExactById } from '../../references/lookups';
import type { BrowseCore, Unit } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { reportFailure } from '../reportFailure';
import { selectDetailItem, selectIsDetailPageOpen, selectOpenedPlaylist } from '../selectors';
import { loadSeriesEpisodes } from './loadEpisodes';
import { resolveSeasons } from './seasons';

export interface EpisodesState {
  readonly seriesId: string | null;
  readonly episodes: readonly Asset[];
  readonly status: 'loading' | 'loaded' | 'failed';
  /** Chosen by the person or given in the route, else null. The series can lack this season. */
  readonly selectedSeasonNumber: number | null;
}

export interface EpisodesUnit extends Unit<EpisodesState> {
  selectSeason(season: number): void;
  /** Asks the provider for the episodes again. The old episodes stay in view until new ones arrive. */
  handleRefreshEpisodes(): void;
}

const noEpisodes: EpisodesState = {
  seriesId: null,
  episodes: [],
  status: 'loading',
  selectedSeasonNumber: null,
};

/** Returns `state` if it belongs to this series, else an empty state. */
export const selectEpisodesOf = (state: EpisodesState, seriesId: string): EpisodesState =>
  state.seriesId === seriesId ? state : noEpisodes;

/**
 * Loads the episodes of the series on the detail page or, while the page is closed, of the focused series.
 */
export function createSeriesEpisodesState(core: BrowseCore): EpisodesUnit {
  const { input, gate, place, playlists, saved, services } = core;
  const state = createStore(noEpisodes);
  const latest = createLatestRun();
  let attempt = 0;
  let wasPageOpen = false;
  let followedKey = '';

  function findSeries(): Series | null {
    const item = selectDetailItem(core);
    if (!item || !isSeriesRecord(item)) return null;
    return selectIsDetailPageOpen(core) || !gate.isPassiveLoadBlockedForItem(item) ? item : null;
  }

  async function load(series: Series, isRefresh: boolean, signal: AbortSignal) {
    state.set({ ...selectEpisodesOf(state.get(), series.id), seriesId: series.id, status: 'loading' });
    const fallbackProviderIds = [selectOpenedPlaylist(core)?.providerId, playlists.state.get().provider?.id];
    try {
      const episodes = await loadSeriesEpisodes(services, { series, fallbackProviderIds, isRefresh });
      if (signal.aborted) return;
      updateStore(state, { episodes, status: 'loaded' });
      if (!findExactById(episodes, place.state.get().selectedEpisodeId))
        place.update({ selectedEpisodeId: null });
    } catch (error) {
      if (signal.aborted) return;
      updateStore(state, { status: 'failed' });
      // While the detail page is closed, the person hasn't asked for the episodes and needs no message.
      if (selectIsDetailPageOpen(core)) reportFailure(input, '[browse] episodes not loaded', error);
      else warn('[browse] episodes not loaded ahead', error);
    }
  }

  function followSeries(isRefresh: boolean) {
    const series = findSeries();
    const key = series && buildKey(series.id, playlists.state.get().playlistsReadyToken, attempt);
    latest(key, async (signal) => {
      if (series) await load(series, isRefresh, signal);
    });
    if (!series) state.set(noEpisodes);
  }

  /** When the route names a season or asks for the episodes, selects the season and the episode to resume. */
  function followRoute() {
    const { initialEpisodesView, initialSeasonNumber } = input.get();
    const { seriesId, episodes, status } = state.get();
    const series = findSeries();
    const key = buildKey(seriesId, initialEpisodesView, initialSeasonNumber);
    if (!series || status !== 'loaded' || key === followedKey) return;
    followedKey = key;
    if (initialSeasonNumber && initialSeasonNumber > 0) selectSeason(Math.floor(initialSeasonNumber));
    if (!initialEpisodesView) return;
    const { filteredEpisodes } = resolveSeasons(episodes, state.get().selectedSeasonNumber);
    const resumable = resolveSeriesResumableEpisode({ series, episodes, history: saved.state.get().history });
    const episode = filteredEpisodes.find(({ id }) => id === resumable?.id) ?? filteredEpisodes[0];
    place.update({ selectedEpisodeId: episode?.id ?? null });
  }

  const selectSeason = (selectedSeasonNumber: number) => updateStore(state, { selectedSeasonNumber });

  return {
    state,
    selectSeason,
    follow() {
      const isPageOpen = selectIsDetailPageOpen(core);
      // A failed load isn't repeated by itself, but opening the detail page tries again.
      if (isPageOpen && !wasPageOpen && state.get().status === 'failed') attempt += 1;
      wasPageOpen = isPageOpen;
      followSeries(false);
      followRoute();
    },
    handleRefreshEpisodes() {
      attempt += 1;
      followSeries(true);
    },
    stop: () => latest(null),
  };
}
