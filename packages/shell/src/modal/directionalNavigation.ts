const defaultBounceWindowMs = 140;

export interface ModalBounceState {
  readonly direction: 'next' | 'prev';
  /** The time at which the focus last moved. */
  readonly atMs: number;
}

interface ModalNavigationInput {
  readonly direction: 'next' | 'prev';
  readonly focusableCount: number;
  /** -1 when none of the dialog's actions has the focus. */
  readonly currentIndex: number;
  readonly previousBounceState: ModalBounceState | null;
  readonly nowMs: number;
  readonly bounceWindowMs?: number;
}

interface ModalNavigationResult {
  readonly shouldConsumeEvent: boolean;
  readonly shouldMoveFocus: boolean;
  readonly nextFocusIndex: number;
  readonly nextBounceState: ModalBounceState | null;
}

/**
 * Returns which of a dialog's actions an arrow key leads to. The focus moves in the same direction at most
 * once in `bounceWindowMs`.
 */
export function resolveModalDirectionalNavigation(input: ModalNavigationInput): ModalNavigationResult {
  const { direction, focusableCount, previousBounceState, nowMs } = input;
  const stay = (shouldConsumeEvent: boolean, nextFocusIndex: number) => ({
    shouldConsumeEvent,
    shouldMoveFocus: false,
    nextFocusIndex,
    nextBounceState: previousBounceState,
  });
  if (focusableCount <= 0) return stay(false, -1);

  const current = input.currentIndex >= 0 && input.currentIndex < focusableCount ? input.currentIndex : -1;
  const isBounce =
    previousBounceState?.direction === direction &&
    nowMs - previousBounceState.atMs <= (input.bounceWindowMs ?? defaultBounceWindowMs);
  if (isBounce) return stay(true, Math.max(current, 0));

  const step = direction === 'next' ? 1 : -1;
  const next = current < 0 ? 0 : (current + step + focusableCount) % focusableCount;
  if (next === current) return stay(false, next);
  return {
    shouldConsumeEvent: true,
    shouldMoveFocus: true,
    nextFocusIndex: next,
    nextBounceState: { direction, atMs: nowMs },
  };
}
