/** For how many milliseconds cards can't be opened after each of these events. */
const suppressionMs = {
  cancel: 300,
  selectionEnd: 450,
  confirm: 500,
  playlistDelete: 900,
  menuChoice: 1200,
};
const dropLockMs = 1400;

export type SuppressionCause = keyof typeof suppressionMs;

/**
 * After a dialog or a move has ended, no card can be opened for a moment. Otherwise the same click or key
 * could open one.
 */
export function createActivationGuard() {
  let suppressedUntil = 0;
  let lockedUntil = 0;
  return {
    isHolding: () => Date.now() < Math.max(suppressedUntil, lockedUntil),
    /** The latest cause replaces an earlier one, even if the earlier one would have lasted longer. */
    arm(cause: SuppressionCause) {
      suppressedUntil = Date.now() + suppressionMs[cause];
    },
    lockAfterDrop() {
      lockedUntil = Date.now() + dropLockMs;
    },
    release() {
      suppressedUntil = 0;
      lockedUntil = 0;
    },
  };
}

export type ActivationGuard = ReturnType<typeof createActivationGuard>;
