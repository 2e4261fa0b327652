/*
 * Checks the shape of history entries and the order in which they are written. The fake
 * `addHistory` records each position and stays pending until the test resolves it, so reports can
 * pile up behind a write.
 */
import type { SavedReference } from '@qelvo/library';
import { expect, it } from 'vitest';
import { createHistoryWriter, normalizeHistoryReferenceForPersistence } from './historyWriter';

const episode: SavedReference = {
  id: 'e1',
  providerId: 'p',
  routeType: 'serie',
  kind: 'episode',
  remoteId: 1,
  title: 'Episode 1',
  subtitle: 'The series',
  imageUrl: null,
  playlistId: 'P',
  seriesId: 's',
  playbackUrl: 'http://media/e1',
  playbackPosition: 10,
  playbackDuration: 100,
  updatedAt: '2026-01-01T00:00:00.000Z',
};

it('remembers an episode as its series', () => {
  const entry = { ...episode, id: 's', kind: 'series', title: 'The series', playbackUrl: null };
  expect(normalizeHistoryReferenceForPersistence(episode)).toEqual(entry);
});

it('writes the newest of many reports, and all of them before what follows', async () => {
  const started: (number | null)[] = [];
  let finish = () => {};
  const writer = createHistoryWriter({
    addHistory: ({ playbackPosition }) => {
      started.push(playbackPosition);
      return new Promise((resolve) => {
        finish = resolve;
      });
    },
    onChanged() {},
  });
  for (const playbackPosition of [1, 2, 3]) writer.writeProgress({ ...episode, playbackPosition });
  expect(started).toEqual([1]);
  finish();
  // Lets the finished write settle and the waiting report start. Position 3 had replaced 2 while 1
  // was being written.
  await new Promise((resolve) => setTimeout(resolve));
  expect(started).toEqual([1, 3]);
  writer.writeProgress({ ...episode, playbackPosition: 4 });
  // Position 3 is still pending, so 4 waits. `write` sends 4 first, then 5, without awaiting
  // either.
  writer.write({ ...episode, playbackPosition: 5 });
  expect(started).toEqual([1, 3, 4, 5]);
});
