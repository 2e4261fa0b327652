export interface Card {
  readonly id: string;
}

/** Brings one card to another's place. Hands back the same list when either is missing, or both are one. */
export type Rearrange = <T extends Card>(
  list: readonly T[],
  movedId: string,
  targetId: string,
) => readonly T[];

export const findIndexById = (list: readonly Card[], id: string) => list.findIndex((card) => card.id === id);

function findPair<T extends Card>(list: readonly T[], movedId: string, targetId: string) {
  const from = findIndexById(list, movedId);
  const to = findIndexById(list, targetId);
  const [moved, target] = [list[from], list[to]];
  return moved && target && from !== to ? { from, to, moved, target } : null;
}

/** The cards in between shift towards the gap. */
export const insertCard: Rearrange = (list, movedId, targetId) => {
  const pair = findPair(list, movedId, targetId);
  return pair ? list.toSpliced(pair.from, 1).toSpliced(pair.to, 0, pair.moved) : list;
};

/** No third card moves, which keeps a grid calm. */
export const swapCards: Rearrange = (list, movedId, targetId) => {
  const pair = findPair(list, movedId, targetId);
  return pair ? list.with(pair.from, pair.target).with(pair.to, pair.moved) : list;
};

/** The cards of `ids` in that order, then those that have come since. */
export function restoreOrder<T extends Card>(list: readonly T[], ids: readonly string[]): readonly T[] {
  const places = new Map(ids.map((id, index) => [id, index]));
  const placeOf = ({ id }: T) => places.get(id) ?? ids.length;
  return list.toSorted((first, second) => placeOf(first) - placeOf(second));
}
