import {
  type Asset,
  createLockTest,
  appLibraryDatabase as library,
  type SavedReference,
  type Series,
} from '@qelvo/library';
import type { AppRoute } from '../contracts';
import { type Id, listHoldersById, listItemHolders, listReferenceHolders } from './lockHolders';

/**
 * Returns true if any of these records is locked. Deleted records count too, because history, downloads and
 * copies still refer to them.
 */
export async function isAnyLocked(ids: readonly Id[]): Promise<boolean> {
  return ids.some(createLockTest(await library.listLocks()));
}

export const isPlaylistProtectedById = (id: Id): Promise<boolean> => isAnyLocked([id]);

export const isCatalogItemProtected = async (item: Asset | Series | null): Promise<boolean> =>
  item !== null && isAnyLocked(await listItemHolders(item));

export const isReferenceProtected = async (reference: SavedReference | null): Promise<boolean> =>
  reference !== null && isAnyLocked(await listReferenceHolders(reference));

/** Returns true if the film, series or playlist that a route names is locked. */
export const isRouteProtected = async ({ assetId, playlistId }: AppRoute): Promise<boolean> =>
  isAnyLocked([playlistId, ...(await listHoldersById(assetId, playlistId))]);
