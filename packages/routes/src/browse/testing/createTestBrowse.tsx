import {
  type CatalogBrowser,
  type CatalogItem,
  createCatalogMaterializationService,
  type TmdbEnrichmentService,
} from '@qelvo/catalog';
import {
  type Asset,
  createJsonLibraryDatabase,
  createLibraryWrites,
  createMemoryStorageAdapter,
  createUserStateStore,
  isSeriesRecord,
  type Playlist,
  type Provider,
} from '@qelvo/library';
import { createPlaylist, createProvider } from '@qelvo/library/testing';
import {
  buildHashFromRoute,
  createStore,
  defaultTimingProfile,
  type Navigate,
  parseRouteFromHash,
  resolveParentRoute,
  sendAppEvent,
} from '@qelvo/shell';
import { act, render, t } from '@qelvo/shell/testing';
import type { ReactNode } from 'react';
import { onTestFinished, vi } from 'vitest';
import type { BrowseInput, BrowseServices } from '../contracts';
import { createBrowse } from '../createBrowse';
import type { BrowseAccess } from '../flow/gate';
import { createListMemory } from '../lists/listMemory';
import { createTmdbCooldowns } from '../tmdb/cooldowns';
import { createTmdbRequestDeduper } from '../tmdb/requests';
import { BrowseContext } from '../useBrowse';

export interface TestBrowseOptions {
  /** The route at the start, such as "movies/list". */
  readonly route?: string;
  readonly input?: Partial<BrowseInput>;
  /** By default one active provider, "p1". */
  readonly providers?: readonly Provider[];
  /** By default one playlist, "list", of the screen's type. */
  readonly playlists?: readonly Playlist[];
  readonly items?: readonly CatalogItem[];
  /** What the provider answers; by default nothing. */
  readonly remote?: Partial<CatalogBrowser>;
  /** What TMDB answers; by default nothing. */
  readonly tmdb?: Partial<TmdbEnrichmentService>;
  /** The channels' guides; by default empty. */
  readonly guides?: Partial<BrowseServices['guides']>;
  /** The parental lock; by default it is off. */
  readonly access?: Partial<BrowseAccess>;
}

async function createServices(options: TestBrowseOptions, type: Playlist['type']): Promise<BrowseServices> {
  const adapter = createMemoryStorageAdapter();
  const library = createJsonLibraryDatabase({ adapter });
  const { items = [], playlists = [createPlaylist({ id: 'list', type })] } = options;
  await library.providers.upsertMany(options.providers ?? [createProvider({ id: 'p1', isActive: true })]);
  await library.playlists.upsertMany(playlists);
  await library.series.upsertMany(items.filter(isSeriesRecord));
  await library.assets.upsertMany(items.filter((item): item is Asset => !isSeriesRecord(item)));

  const nothing = async () => [];
  const remote: CatalogBrowser = {
    listPlaylists: nothing,
    listAssetsByPlaylist: nothing,
    listAssetsByProvider: nothing,
    listSeriesByPlaylist: nothing,
    listSeriesByProvider: nothing,
    listEpisodesBySeries: nothing,
    clearCache() {},
    ...options.remote,
  };
  const catalog = createCatalogMaterializationService({
    adapter,
    database: library,
    xtreamBrowser: remote,
    m3uBrowser: remote,
  });
  const writes = createLibraryWrites({ library, getCatalog: () => catalog });
  const memory = createListMemory();
  writes.onWritten(memory.forgetPlaylist);
  return {
    library,
    catalog,
    writes,
    memory,
    filmDatabase: {
      cooldowns: createTmdbCooldowns(),
      requests: createTmdbRequestDeduper({
        enrichItemFromTmdb: async () => null,
        fetchTopCast: nothing,
        fetchTrailerVideoKey: async () => null,
        ...options.tmdb,
      }),
    },
    guides: { listCurrentAndNext: nothing, listAll: nothing, ...options.guides },
    storage: adapter,
    userState: createUserStateStore({ adapter, historyLimit: 12 }),
    forgetGuides() {},
  };
}

/** Sets the window's hash, and returns the part of the screen's input that depends on this route. */
function enterRoute(hash: string): Partial<BrowseInput> {
  window.location.hash = `#/${hash}`;
  const route = parseRouteFromHash(hash);
  return {
    initialPlaylistId: route.playlistId ?? null,
    initialItemId: route.assetId ?? null,
    initialPlayerIntent: route.isPlayer === true,
    initialEpisodesView: route.isEpisodes === true,
    initialSeasonNumber: route.seasonNumber ?? null,
    isDirectDetailRoute: route.type.endsWith('-detail'),
  };
}

/**
 * Starts a browse screen with a library in memory. When the screen navigates, its input changes as in the
 * app. Needs happy-dom.
 */
export async function createTestBrowse(options: TestBrowseOptions = {}) {
  const { route = 'live' } = options;
  const routeType = route.startsWith('movie') ? 'movie' : route.startsWith('series') ? 'serie' : 'live';
  const setInput = (changes: Partial<BrowseInput>) => browse.input.set({ ...browse.input.get(), ...changes });
  const goto = (next: string) => setInput(enterRoute(next));
  /** Goes back as the shell does: to the route's parent, unless the screen has something else to close. */
  function back() {
    if (sendAppEvent('qelvo:content-back-request')) return;
    goto(buildHashFromRoute(resolveParentRoute(parseRouteFromHash(window.location.hash))));
  }
  const shell = {
    onNavigate: vi.fn<Navigate>((next) => goto(typeof next === 'string' ? next : buildHashFromRoute(next))),
    onCorrectRoute: vi.fn<BrowseInput['onCorrectRoute']>((route) => goto(buildHashFromRoute(route))),
    onNavigateProviders: vi.fn(),
    onPlayReference: vi.fn<BrowseInput['onPlayReference']>(),
    onBatchSelectionChange: vi.fn(),
    onRequestEditPlaylist: vi.fn(),
    onOpenPlaylistRoute: vi.fn(),
    onOpenedPlaylistChange: vi.fn(),
    onSetFullEpgMode: vi.fn(),
  };
  const allow = async () => true;

  const browse = createBrowse({
    services: await createServices(options, routeType),
    access: {
      changes: createStore(0),
      isEnabled: () => false,
      isPlaylistScopeUnlocked: () => false,
      setActivePlaylistScope() {},
      ensurePlaylistAccess: allow,
      ensureItemAccess: allow,
      ensureReferenceAccess: allow,
      mayGiveAway: allow,
      ...options.access,
    },
    input: {
      ...shell,
      routeType,
      locale: 'en',
      t,
      userStateRevision: 0,
      activePlaybackReferenceId: null,
      timingProfile: { ...defaultTimingProfile, minimumLoadingIndicatorMs: 0 },
      viewMode: 'list',
      editMode: false,
      playlistSearchQuery: '',
      favoritesHub: route === 'favorites',
      ...enterRoute(route),
      ...options.input,
    },
  });
  onTestFinished(browse.start());

  /** Waits for the running loads, and for the loads that they start. */
  const settle = () =>
    act(async () => {
      for (let turn = 0; turn < 6; turn++) {
        if (vi.isFakeTimers()) await vi.advanceTimersByTimeAsync(1);
        else await new Promise((resolve) => setTimeout(resolve));
      }
    });
  await settle();

  const draw = (children: ReactNode) => render(<BrowseContext value={browse}>{children}</BrowseContext>);
  return { browse, shell, goto, back, setInput, settle, draw };
}
