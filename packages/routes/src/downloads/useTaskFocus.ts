import { onAppEvent, sendAppEvent } from '@qelvo/shell';
import { useEffect, useLayoutEffect, useRef } from 'react';

const rowSelector = '.desktop-download-row';

const getRows = (container: HTMLElement) => [...container.querySelectorAll<HTMLElement>(rowSelector)];

function describePlace(button: HTMLElement, container: HTMLElement) {
  const row = button.closest<HTMLElement>(rowSelector);
  return row && { button, taskId: row.dataset.taskId, rowIndex: getRows(container).indexOf(row) };
}

/**
 * When the focused task moves to another group, the keyboard focus follows it. When the task is deleted, the
 * focus goes to the row that is now in its place, or to the sidebar if no task is left.
 */
export function useTaskFocus() {
  const containerRef = useRef<HTMLDivElement>(null);
  const place = useRef<ReturnType<typeof describePlace>>(null);

  useEffect(() => {
    const container = containerRef.current;
    const remember = ({ target }: FocusEvent) => {
      const isByKeyboard = target instanceof HTMLElement && target.matches(':focus-visible');
      place.current = container && isByKeyboard ? describePlace(target, container) : null;
    };
    container?.addEventListener('focusin', remember);
    return () => container?.removeEventListener('focusin', remember);
  }, []);

  // A dialog that closes after its task is gone asks the screen to take the focus. Without tasks, it can't.
  useEffect(
    () =>
      onAppEvent('qelvo:focus-browse-content', () => {
        if (document.activeElement !== document.body) return;
        if (!containerRef.current?.querySelector(rowSelector)) sendAppEvent('qelvo:focus-sidebar');
      }),
    [],
  );

  useLayoutEffect(() => {
    const lost = place.current;
    if (!containerRef.current || !lost || lost.button.isConnected) return;
    if (document.activeElement !== document.body) return;
    const rows = getRows(containerRef.current);
    const row =
      rows.find(({ dataset }) => dataset.taskId === lost.taskId) ?? rows[lost.rowIndex] ?? rows.at(-1);
    if (!row) {
      place.current = null;
      return void sendAppEvent('qelvo:focus-sidebar');
    }
    const buttons = [...row.querySelectorAll('button')];
    (buttons.find(({ title }) => title === lost.button.title) ?? buttons[0])?.focus();
  });

  return containerRef;
}
