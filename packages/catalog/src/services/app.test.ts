import 'fake-indexeddb/auto';
import { appLibraryDatabase, copyPlaylistSnapshotToFavorites } from '@qelvo/library';
import { expect, it, vi } from 'vitest';
import { startLab } from '../../../../lab/index.ts';
import { createProvider } from '../materialization/fixture';
import { appCatalogMaterializationService } from './app';

it('fills a category that was never opened before it is copied to the favourites', async () => {
  vi.stubGlobal('location', new URL('https://app.example/'));
  const lab = await startLab({ items: 200 });
  const provider = createProvider(lab);
  await appLibraryDatabase.providers.upsert(provider);
  const [category] = await appCatalogMaterializationService.ensurePlaylists(provider, 'live');
  if (!category) throw new Error('The lab has no channels.');

  const copy = await copyPlaylistSnapshotToFavorites(category);
  await lab.close();
  const channels = await appLibraryDatabase.assets.countByPlaylist(category.id, 'live');
  expect(channels).toBeGreaterThan(0);
  expect(await appLibraryDatabase.assets.countByPlaylist(copy.id, 'live')).toBe(channels);
});
