/*
 * Keeps the trailer and the cast of the title whose detail page is open. `follow` works out that
 * title from the stores and starts `load` under a key of item, TMDB id and language, or empties
 * the state if there is no such title. `load` adds each answer as it arrives, and the abort signal
 * keeps out answers that come too late.
 */
import type { TmdbCastMember } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import { createStore, updateStore } from '@qelvo/shell';
import type { BrowseCore, Unit } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { selectDetailItem, selectIsDetailPageOpen } from '../selectors';
import { scheduleAfterDetailPaint } from './afterPaint';
import { resolveTmdbRouteType, resolveVodDetailTmdbId } from './itemData';
import type { TmdbTitleRequest } from './requests';

const shownCastMembers = 5;

export interface TitleExtras {
  /** The item to which the trailer and the cast belong. */
  readonly itemId: string | null;
  readonly trailerKey: string | null;
  readonly cast: readonly TmdbCastMember[];
}

const noExtras: TitleExtras = { itemId: null, trailerKey: null, cast: [] };

/**
 * Until the state belongs to `itemId`, the caller gets the constant `noExtras`, and so never
 * another title's trailer or cast.
 */
export const selectTitleExtrasOf = (state: TitleExtras, itemId: string): TitleExtras =>
  state.itemId === itemId ? state : noExtras;

/** Loads what the detail page shows but the library doesn't store: the trailer, and a film's cast. */
export function createTitleExtras(core: BrowseCore): Unit<TitleExtras> {
  const { requests } = core.services.filmDatabase;
  const state = createStore(noExtras);
  const latest = createLatestRun();

  async function load(itemId: string, title: TmdbTitleRequest, signal: AbortSignal) {
    // Set before the wait, so that the former title's extras are gone at once.
    state.set({ ...noExtras, itemId });
    await scheduleAfterDetailPaint();
    // The title may have changed during the wait, and then nothing is requested for it.
    if (signal.aborted) return;
    // Shows the trailer and the cast separately, so that one appears even if the other can't be loaded.
    const show = (answer: Promise<Partial<TitleExtras>>) =>
      answer.then(
        (changes) => signal.aborted || updateStore(state, changes),
        (error: unknown) => warn('[tmdb] trailer or cast not loaded', error),
      );
    void show(requests.requestTrailer(title).then((trailerKey) => ({ trailerKey })));
    // For a series only the trailer is requested, and `cast` stays empty.
    if (title.routeType !== 'movie') return;
    void show(requests.requestCast({ ...title, limit: shownCastMembers }).then((cast) => ({ cast })));
  }

  return {
    state,
    follow() {
      const language = core.input.get().locale;
      const item = selectIsDetailPageOpen(core) ? selectDetailItem(core) : null;
      const tmdbId = item && resolveVodDetailTmdbId(item, language);
      if (item && tmdbId) {
        const title = { routeType: resolveTmdbRouteType(item), tmdbId, language } as const;
        latest(buildKey(item.id, tmdbId, language), (signal) => load(item.id, title, signal));
      } else {
        // The running load is ended first, so that it can't fill the emptied state again.
        latest(null);
        state.set(noExtras);
      }
    },
    stop: () => latest(null),
  };
}
