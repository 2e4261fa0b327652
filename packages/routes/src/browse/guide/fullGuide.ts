import type { CatalogItem } from '@qelvo/catalog';
import type { Asset } from '@qelvo/library';
import { createStore, updateStore } from '@qelvo/shell';
import { listAllGuidesWithTimeout } from '../../guides/listAll';
import type { AskInTurn } from '../../guides/turns';
import type { BrowseCore, Unit } from '../contracts';
import { createLatestRun } from '../latestRun';
import { wait } from '../lists/waiting';
import { isAsset, mayLoadGuide } from './channels';
import { readFallbackChannels } from './fullGuideReads';
import { type Programme, resolveDay, resolveProgrammes, type TimeSpan } from './programmes';

const fullEpgInitialChannelBatchSize = 10;
const fullEpgBufferRowsAhead = 5;
const fullEpgInitialLoaderGuardTimeoutMs = 2500;

export interface FullGuideState {
  /** The id of the guide's playlist; null while the guide is closed. */
  readonly sourceKey: string | null;
  /** The day on which the guide was opened. */
  readonly day: TimeSpan;
  readonly fullEpgChannels: readonly Asset[];
  /**
   * Has an entry for each channel whose request has ended, even if it failed. No channel is requested twice.
   */
  readonly programmesByChannelId: ReadonlyMap<string, readonly Programme[]>;
  /** The channels whose programmes are being fetched or wait for their turn. */
  readonly loadingChannelIds: ReadonlySet<string>;
  /** "loading" until the first channel's request has ended or has taken too long. */
  readonly allGuideLoadState: 'idle' | 'loading';
}

export interface FullGuideUnit extends Unit<FullGuideState> {
  /** To be called with the rows in view. Loads the programmes of these rows and of a few rows below. */
  showRows(first: number, last: number): void;
}

/** The playlist that the open guide shows, and what is being loaded for it. */
interface Source {
  readonly playlistId: string;
  readonly signal: AbortSignal;
  readonly inFlight: Set<string>;
  rows: readonly [first: number, last: number] | null;
  /** The items and the value of `gate.revision` from which `fullEpgChannels` was last built. */
  items?: readonly CatalogItem[];
  revision?: number;
}

const createEmptyState = (sourceKey: string | null): FullGuideState => ({
  sourceKey,
  day: resolveDay(Date.now()),
  fullEpgChannels: [],
  programmesByChannelId: new Map(),
  loadingChannelIds: new Set(),
  allGuideLoadState: 'idle',
});

/** The channels of the full guide, and their programmes, which are fetched channel by channel. */
export function createFullGuideState(core: BrowseCore, askInTurn: AskInTurn): FullGuideUnit {
  const { input, gate, place, items, services } = core;
  const state = createStore(createEmptyState(null));
  const runSource = createLatestRun();
  const runFallback = createLatestRun();
  const runGuard = createLatestRun();
  let source: Source | null = null;

  /**
   * Returns the channels in view and a few below. Until `showRows` is called, returns the first channels of
   * the list.
   */
  function listWantedChannels({ rows }: Source) {
    const { fullEpgChannels } = state.get();
    const isEligible = (channel: Asset) => mayLoadGuide(gate, channel);
    if (!rows) return fullEpgChannels.filter(isEligible).slice(0, fullEpgInitialChannelBatchSize);
    return fullEpgChannels.slice(rows[0], rows[1] + 1 + fullEpgBufferRowsAhead).filter(isEligible);
  }

  function loadFullEpgBatch(owner: Source) {
    const { inFlight } = owner;
    const { programmesByChannelId: loaded } = state.get();
    const pending = listWantedChannels(owner).filter(({ id }) => !loaded.has(id) && !inFlight.has(id));
    for (const channel of pending) void fetchChannel(owner, channel);
    if (pending.length > 0) updateStore(state, { loadingChannelIds: new Set(inFlight) });
    const isWaitingForFirst = loaded.size === 0 && inFlight.size > 0;
    runGuard(isWaitingForFirst ? state.get().sourceKey : null, (signal) =>
      guardInitialFullEpgLoader(owner, signal),
    );
  }

  async function fetchChannel(owner: Source, channel: Asset) {
    const { inFlight, signal } = owner;
    inFlight.add(channel.id);
    // When the channel's turn comes, the person may have scrolled past it or closed the guide.
    const isWanted = () => !signal.aborted && listWantedChannels(owner).some(({ id }) => id === channel.id);
    const entries = await askInTurn(async () =>
      isWanted() ? listAllGuidesWithTimeout(services, channel) : null,
    );
    if (signal.aborted) return;
    inFlight.delete(channel.id);
    const { day, programmesByChannelId: loaded } = state.get();
    updateStore(state, {
      loadingChannelIds: new Set(inFlight),
      ...(entries && {
        programmesByChannelId: new Map(loaded).set(channel.id, resolveProgrammes(entries, day, Date.now())),
        allGuideLoadState: 'idle',
      }),
    });
    loadFullEpgBatch(owner);
  }

  async function guardInitialFullEpgLoader({ playlistId }: Source, signal: AbortSignal) {
    updateStore(state, { allGuideLoadState: 'loading' });
    await wait(fullEpgInitialLoaderGuardTimeoutMs);
    if (signal.aborted) return;
    const requestedChannels = state.get().loadingChannelIds.size;
    console.info('[epg] initial loader guard timeout', { playlistId, requestedChannels, loadedChannels: 0 });
    updateStore(state, { allGuideLoadState: 'idle' });
  }

  function showChannels(owner: Source, fullEpgChannels: readonly Asset[]) {
    updateStore(state, { fullEpgChannels });
    loadFullEpgBatch(owner);
  }

  async function hydrateFullEpgChannelsFromPlaylistFallback(owner: Source, signal: AbortSignal) {
    const { playlistId } = owner;
    const channels = await readFallbackChannels(services, playlistId);
    if (signal.aborted || channels.length === 0) return;
    const eligibleChannels = channels.filter((channel) => mayLoadGuide(gate, channel)).length;
    console.info('[epg] fallback channel bootstrap', {
      playlistId,
      channels: channels.length,
      eligibleChannels,
    });
    showChannels(owner, channels);
  }

  function syncAllLiveGuides(owner: Source) {
    const list = items.state.get();
    const revision = gate.revision.get();
    if (owner.items !== list.items || owner.revision !== revision) {
      owner.items = list.items;
      owner.revision = revision;
      const isUsable = list.playlistId === owner.playlistId && list.items.length > 0;
      showChannels(owner, isUsable ? list.items.filter(isAsset) : state.get().fullEpgChannels);
    }
    const { sourceKey, fullEpgChannels } = state.get();
    runFallback(fullEpgChannels.length === 0 ? sourceKey : null, (signal) =>
      hydrateFullEpgChannelsFromPlaylistFallback(owner, signal),
    );
  }

  function stop() {
    if (!source) return;
    source = null;
    for (const run of [runSource, runFallback, runGuard]) run(null);
    state.set(createEmptyState(null));
  }

  return {
    state,
    stop,
    follow() {
      const { routeType, isFullEpgMode } = input.get();
      // When the playlist is closed behind the guide, the guide continues to show it.
      const playlistId = place.state.get().openedPlaylistId ?? source?.playlistId;
      if (routeType !== 'live' || !isFullEpgMode || !playlistId) return stop();
      // `runSource` does nothing for the same playlist, so a reload doesn't throw the person back to the
      // first row.
      runSource(playlistId, async (signal) => {
        source = { playlistId, signal, inFlight: new Set(), rows: null };
        state.set(createEmptyState(playlistId));
      });
      if (source) syncAllLiveGuides(source);
    },
    showRows(first, last) {
      if (!source || (source.rows?.[0] === first && source.rows[1] === last)) return;
      source.rows = [first, last];
      loadFullEpgBatch(source);
    },
  };
}
