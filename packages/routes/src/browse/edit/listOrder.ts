export interface Card {
  readonly id: string;
}

/** Moves a card to another card's place. Returns the same list if a card is missing or both are the same. */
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

/** Puts the card in the target's place. The cards between its old and its new place move by one. */
export const insertCard: Rearrange = (list, movedId, targetId) => {
  const pair = findPair(list, movedId, targetId);
  return pair ? list.toSpliced(pair.from, 1).toSpliced(pair.to, 0, pair.moved) : list;
};

/** Swaps the two cards, so that no other card in the grid moves. */
export const swapCards: Rearrange = (list, movedId, targetId) => {
  const pair = findPair(list, movedId, targetId);
  return pair ? list.with(pair.from, pair.target).with(pair.to, pair.moved) : list;
};

/** Sorts the cards in the order of `ids`. Cards whose id isn't in `ids` come last. */
export function restoreOrder<T extends Card>(list: readonly T[], ids: readonly string[]): readonly T[] {
  const places = new Map(ids.map((id, index) => [id, index]));
  const placeOf = ({ id }: T) => places.get(id) ?? ids.length;
  return list.toSorted((first, second) => placeOf(first) - placeOf(second));
}
