import type { Ids } from '../writes/order';
import type { ActivationGuard } from './activationGuard';
import { type Card, insertCard, type Rearrange, restoreOrder } from './listOrder';

/** A drop sooner than this is the end of the press that chose "Move". */
const shortestMoveMs = 450;

interface ReorderingOptions<T extends Card> {
  readonly guard: ActivationGuard;
  /** One step of a direct move. */
  readonly step: Rearrange;
  getList(): readonly T[];
  showList(list: readonly T[]): void;
  save(shown: Ids): void;
  focusCard(id: string): void;
  onMovingChange(movingId: string | null): void;
}

interface DirectMove {
  readonly id: string;
  readonly startedAt: number;
  /** The order before the first step. It grows with the pages that are loaded on the way. */
  formerIds: Ids;
}

const idsOf = (list: readonly Card[]) => list.map(({ id }) => id);

/** The two ways to give a card another place: a drag, and a direct move, in which it follows the focus. */
export function createReordering<T extends Card>(options: ReorderingOptions<T>) {
  const { guard, step, getList, showList, save, focusCard, onMovingChange } = options;
  let pickedId: string | null = null;
  let move: DirectMove | null = null;

  function endMove() {
    if (!move) return;
    move = null;
    onMovingChange(null);
  }

  /** Puts the card back, or the next order that is saved would store this move too. False when none runs. */
  function cancelMove() {
    if (!move) return false;
    showList(restoreOrder(getList(), move.formerIds));
    endMove();
    return true;
  }

  return {
    /** For a list that is no longer shown. */
    endMove,
    cancelMove,

    startMove(id: string) {
      move = { id, startedAt: Date.now(), formerIds: [] };
      onMovingChange(id);
      focusCard(id);
    },

    /** The list then gives the focus back to the moving card. */
    followFocus(focusedId: string) {
      if (!move) return;
      const list = getList();
      const next = step(list, move.id, focusedId);
      if (next === list) return;
      move.formerIds = move.formerIds.concat(idsOf(list.slice(move.formerIds.length)));
      showList(next);
    },

    /** False when no move runs. */
    dropMoved() {
      if (!move) return false;
      const { id, startedAt } = move;
      if (Date.now() - startedAt < shortestMoveMs) return true;
      guard.lockAfterDrop();
      endMove();
      save(idsOf(getList()));
      focusCard(id);
      return true;
    },

    pick(id: string | null) {
      pickedId = id;
    },

    dropPicked(targetId: string) {
      const list = getList();
      const next = pickedId === null ? list : insertCard(list, pickedId, targetId);
      pickedId = null;
      if (next === list) return;
      endMove();
      showList(next);
      save(idsOf(next));
    },
  };
}
