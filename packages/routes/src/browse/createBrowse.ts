import { createStore, onAppEvent, type Store } from '@qelvo/shell';
import { createGuideTurns } from '../guides/turns';
import type {
  BrowseCore,
  BrowseFlow,
  BrowseInput,
  BrowseServices,
  RefreshState,
  RouteUnit,
  Unit,
} from './contracts';
import { createSeriesEpisodesState, type EpisodesUnit } from './detail/episodesState';
import { type BrowseEdit, createEdit } from './edit/createEdit';
import { type BrowseAccess, createGate } from './flow/gate';
import { createNavigation } from './flow/navigation';
import { createPlace } from './flow/place';
import { createPlayActions } from './flow/play';
import { createRefresh } from './flow/refresh';
import { createRouteHydration } from './flow/route';
import { createSelectionKeeper } from './flow/selection';
import { createShellReports, onListsOutdated } from './flow/shellLink';
import { createFullGuideState, type FullGuideUnit } from './guide/fullGuide';
import { createLiveGuideState, type LiveGuideState } from './guide/liveGuide';
import { createGuideTimelineState, type GuideTimelineState } from './guide/timeline';
import { createPlaylistCounts } from './lists/counts';
import { createViewIntents } from './lists/intents';
import { createBrowseItemsState } from './lists/items';
import { createBrowsePlaylistState } from './lists/playlists';
import { createSavedReferencesState } from './lists/saved';
import { createSortPreference } from './lists/sort';
import { createPass } from './pass';
import { createBrowseTmdbHydration, type TmdbHydrationState } from './tmdb/hydration';
import { createTitleExtras, type TitleExtras } from './tmdb/titleExtras';

export interface Browse extends BrowseCore {
  readonly flow: BrowseFlow;
  readonly route: RouteUnit;
  readonly episodes: EpisodesUnit;
  readonly guide: Unit<LiveGuideState>;
  readonly guideTimeline: Unit<GuideTimelineState>;
  readonly fullGuide: FullGuideUnit;
  readonly tmdb: Unit<TmdbHydrationState>;
  readonly titleExtras: Unit<TitleExtras>;
  readonly edit: BrowseEdit;
  /** The progress of a refresh or a sort that the person has started, else "idle". */
  readonly refresh: Unit<RefreshState>;
  /** Calls `listener` after every change of any store, until the returned function is called. */
  subscribe(listener: () => void): () => void;
  start(): () => void;
}

export interface BrowseOptions {
  readonly input: BrowseInput;
  readonly services: BrowseServices;
  readonly access: BrowseAccess;
}

function createCore({ services, access, ...options }: BrowseOptions) {
  const input: Store<BrowseInput> = createStore(options.input);
  const playlists = createBrowsePlaylistState({ input, services });
  const place = createPlace({ input });
  const sort = createSortPreference({ input, services });
  const items = createBrowseItemsState({ input, services, playlists, place, sort });
  return {
    input,
    services,
    playlists,
    place,
    sort,
    items,
    gate: createGate(access, { input, playlists, place }),
    counts: createPlaylistCounts({ services, playlists, place }),
    saved: createSavedReferencesState({ input, services, playlists, place, items }),
    intents: createViewIntents({ items }),
  } satisfies BrowseCore;
}

/** Creates the state and the actions of one browse screen, but not its React components. */
export function createBrowse(options: BrowseOptions): Browse {
  const core = createCore(options);
  const { input, gate, playlists, counts, place, sort, items, saved, intents } = core;

  const playActions = createPlayActions(core);
  const { cancelOpening, ...navigation } = createNavigation(core, playActions.handlePlayChannel);
  const { unit: refresh, ...refreshActions } = createRefresh(core);
  const route = createRouteHydration(core, playActions);
  const flow: BrowseFlow = {
    ...playActions,
    ...navigation,
    ...refreshActions,
    mirrorItems(ids, change) {
      items.patch(ids, change);
      const { directItem } = place.state.get();
      if (directItem && ids.includes(directItem.id)) place.update({ directItem: change(directItem) });
    },
  };
  const episodes = createSeriesEpisodesState(core);
  const askInTurn = createGuideTurns();
  const guide = createLiveGuideState(core, askInTurn);
  const guideTimeline = createGuideTimelineState(core);
  const fullGuide = createFullGuideState(core, askInTurn);
  const tmdb = createBrowseTmdbHydration(core, flow.mirrorItems);
  const titleExtras = createTitleExtras(core);
  const edit = createEdit({ ...core, flow });

  // The order matters: each unit reads the state of the units before it, which must be up to date.
  const pass = createPass([
    { state: input },
    { state: options.access.changes },
    { state: gate.revision },
    playlists,
    route,
    sort,
    items,
    createSelectionKeeper(core),
    place,
    gate,
    counts,
    saved,
    intents,
    episodes,
    guide,
    guideTimeline,
    fullGuide,
    tmdb,
    titleExtras,
    refresh,
    edit.items,
    edit.playlists,
    createShellReports(core, route),
  ]);

  function answerBack(_: unknown, request: Event) {
    cancelOpening();
    if (edit.claimsBack()) request.preventDefault();
  }

  return {
    ...core,
    flow,
    route,
    episodes,
    guide,
    guideTimeline,
    fullGuide,
    tmdb,
    titleExtras,
    edit,
    refresh,
    subscribe: pass.subscribe,

    start() {
      const stops = [
        pass.start(),
        onListsOutdated(playlists.reload),
        onAppEvent('qelvo:content-back-request', answerBack),
        edit.listen(),
        cancelOpening,
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
