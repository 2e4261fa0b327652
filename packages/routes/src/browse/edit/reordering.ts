import type { Ids } from '@qelvo/library';
import type { ActivationGuard } from './activationGuard';
import { type Card, insertCard, type Rearrange, restoreOrder } from './listOrder';

/**
 * A click or key this soon after the choice of "Move" still belongs to that choice, and doesn't drop the
 * card.
 */
const shortestMoveMs = 450;

interface ReorderingOptions<T extends Card> {
  readonly guard: ActivationGuard;
  /** How a moving card takes another card's place: `swapCards` or `insertCard`. */
  readonly step: Rearrange;
  getList(): readonly T[];
  showList(list: readonly T[]): void;
  save(shown: Ids, movedId: string): void;
  focusCard(id: string): void;
  onMovingChange(movingId: string | null): void;
}

interface DirectMove {
  readonly id: string;
  readonly startedAt: number;
  /** The order of the cards before the move. Cards that are loaded during the move are added at the end. */
  formerIds: Ids;
}

const idsOf = (list: readonly Card[]) => list.map(({ id }) => id);

/**
 * Cards can be moved in two ways: by a drag, or by a direct move. A direct move begins with "Move" in the
 * card's menu. The card then goes where the arrow keys move the focus.
 */
export function createReordering<T extends Card>(options: ReorderingOptions<T>) {
  const { guard, step, getList, showList, save, focusCard, onMovingChange } = options;
  let pickedId: string | null = null;
  let move: DirectMove | null = null;

  function endMove() {
    if (!move) return;
    move = null;
    onMovingChange(null);
  }

  /**
   * Puts the card back, so that the next save doesn't store this move. Returns false if no card is being
   * moved.
   */
  function cancelMove() {
    if (!move) return false;
    showList(restoreOrder(getList(), move.formerIds));
    endMove();
    return true;
  }

  /** Puts the moving card in the place of the focused card. The list then focuses the moving card again. */
  function followFocus(focusedId: string) {
    if (!move) return;
    const list = getList();
    const next = step(list, move.id, focusedId);
    if (next === list) return;
    move.formerIds = move.formerIds.concat(idsOf(list.slice(move.formerIds.length)));
    showList(next);
  }

  return {
    /** Ends a move without putting the card back. To be used when the list is no longer shown. */
    endMove,
    cancelMove,

    startMove(id: string) {
      move = { id, startedAt: Date.now(), formerIds: [] };
      onMovingChange(id);
      focusCard(id);
    },

    followFocus,

    /**
     * Puts the moving card in the place of the card `targetId`, ends the move and saves the order. Ignores the
     * call if the move has only just begun. Returns false if no card is being moved.
     */
    dropMoved(targetId: string) {
      if (!move) return false;
      const { id, startedAt } = move;
      if (Date.now() - startedAt < shortestMoveMs) return true;
      followFocus(targetId);
      guard.lockAfterDrop();
      endMove();
      save(idsOf(getList()), id);
      focusCard(id);
      return true;
    },

    pick(id: string | null) {
      pickedId = id;
    },

    dropPicked(targetId: string) {
      const movedId = pickedId;
      pickedId = null;
      if (movedId === null) return;
      const list = getList();
      const next = insertCard(list, movedId, targetId);
      if (next === list) return;
      endMove();
      showList(next);
      save(idsOf(next), movedId);
    },
  };
}
