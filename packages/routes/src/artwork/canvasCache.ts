import { releaseCanvas } from './canvasDrawing';
import { type LoadPicture, loadScaledPicture } from './loadScaledPicture';
import { type ScheduleArtworkRequest, scheduleArtworkRequest } from './requestQueue';

/** `picture` is null when loading has failed. */
type PictureCallback = (picture: HTMLCanvasElement | null) => void;

export interface ProviderArtworkCanvasCache {
  /**
   * Calls `callback` once, after `subscribe` has returned. The picture stays usable until you unsubscribe.
   */
  subscribe(url: string, callback: PictureCallback): () => void;
}

interface CanvasCacheOptions {
  readonly loadPicture?: LoadPicture;
  readonly scheduleRequest?: ScheduleArtworkRequest;
}

interface Entry {
  readonly callbacks: Set<PictureCallback>;
  /** Null while the picture loads. */
  picture: HTMLCanvasElement | null;
  cancelRequest?: () => void;
}

const maximumEntries = 24;
const maximumBytes = 24 * 1024 * 1024;
const loadTimeoutMs = 8000;
const failureCooldownMs = 10 * 60 * 1000;

const getByteSize = ({ width, height }: HTMLCanvasElement) => width * height * 4;

function answerSoon(callback: PictureCallback, picture: HTMLCanvasElement | null) {
  const timer = setTimeout(callback, 0, picture);
  return () => clearTimeout(timer);
}

/** Loads a provider's picture once for all components that show it, and keeps a small copy for later. */
export function createProviderArtworkCanvasCache({
  loadPicture = loadScaledPicture,
  scheduleRequest = scheduleArtworkRequest,
}: CanvasCacheOptions = {}): ProviderArtworkCanvasCache {
  /** The entry that was used longest ago comes first. */
  const entries = new Map<string, Entry>();
  const failedAt = new Map<string, number>();

  function markUsed(url: string, entry: Entry) {
    entries.delete(url);
    entries.set(url, entry);
  }

  function evict() {
    const pictures = [...entries.values()].flatMap((entry) => entry.picture ?? []);
    let count = pictures.length;
    let bytes = pictures.reduce((sum, picture) => sum + getByteSize(picture), 0);
    for (const [url, { picture, callbacks }] of entries) {
      if (count <= maximumEntries && bytes <= maximumBytes) return;
      if (!picture || callbacks.size > 0) continue;
      count -= 1;
      bytes -= getByteSize(picture);
      releaseCanvas(picture);
      entries.delete(url);
    }
  }

  function settle(url: string, entry: Entry, picture: HTMLCanvasElement | null) {
    entry.picture = picture;
    if (!picture) {
      entries.delete(url);
      failedAt.set(url, Date.now());
    }
    for (const callback of [...entry.callbacks]) callback(picture);
    evict();
  }

  function startLoading(url: string): Entry {
    const entry: Entry = { callbacks: new Set(), picture: null };
    entry.cancelRequest = scheduleRequest((finish) => {
      const end = (picture: HTMLCanvasElement | null) => {
        stop();
        finish();
        settle(url, entry, picture);
      };
      const timer = setTimeout(end, loadTimeoutMs, null);
      const stopLoad = loadPicture(url, end);
      const stop = () => {
        clearTimeout(timer);
        stopLoad();
      };
      return stop;
    });
    return entry;
  }

  function hasFailedLately(url: string) {
    const time = failedAt.get(url);
    if (time !== undefined && Date.now() - time < failureCooldownMs) return true;
    failedAt.delete(url);
    return false;
  }

  return {
    subscribe(address, callback) {
      const url = address.trim();
      if (!url || hasFailedLately(url)) return answerSoon(callback, null);

      const entry = entries.get(url) ?? startLoading(url);
      markUsed(url, entry);
      entry.callbacks.add(callback);
      const cancelAnswer = entry.picture && answerSoon(callback, entry.picture);
      return () => {
        cancelAnswer?.();
        entry.callbacks.delete(callback);
        if (entries.get(url) !== entry) return;
        if (entry.picture) {
          markUsed(url, entry);
          evict();
        } else if (entry.callbacks.size === 0) {
          entries.delete(url);
          entry.cancelRequest?.();
        }
      };
    },
  };
}

export const providerArtworkCanvasCache = createProviderArtworkCanvasCache();
