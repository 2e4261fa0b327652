import { expect, it } from 'vitest';
import { createLock, handOnLocks, listLocksOf, noteFlags } from './locks';

const film = createLock({ id: 'film', playlistId: 'late' });
const locks = handOnLocks([createLock({ id: 'late' }), film], ['late'], [{ id: 'later' }, { id: 'latest' }]);
const listEnded = (...ids: string[]) => listLocksOf(locks, ids).map(({ id }) => id);

it('unlocks a renamed playlist under either name, with the film that was locked in it before', () => {
  expect(listEnded('later')).toEqual(['film', 'later']);
  // After a failed update, the library still has the playlist under its old id.
  expect(listEnded('late')).toEqual(['film', 'later', 'latest']);
});

it('notes nothing new for a record whose lock was handed on', () => {
  expect(noteFlags(locks, [{ id: 'late', isProtected: true }])).toEqual(locks);
});
