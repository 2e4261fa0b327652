const detailItemLongPressDurationMs = 900;

/** Finds out whether a key was pressed on a card for a short or a long time. */
export function createLongPress(onLongPress: (id: string) => void) {
  let pressedId: string | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function cancel() {
    clearTimeout(timer);
    pressedId = null;
  }

  return {
    cancel,
    press(id: string) {
      cancel();
      pressedId = id;
      timer = setTimeout(() => {
        cancel();
        onLongPress(id);
      }, detailItemLongPressDurationMs);
    },
    /** True after a short press. A key that went down elsewhere, such as in a dialog, doesn't count. */
    release(id: string) {
      const wasShort = pressedId === id;
      cancel();
      return wasShort;
    },
  };
}
