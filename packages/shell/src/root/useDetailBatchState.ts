import { useEffect, useState } from 'react';
import { onAppEvent } from '../events';

/** Returns whether items are being selected in the open list, and how many are selected. */
export function useDetailBatchState() {
  const [state, setState] = useState({ active: false, selectionCount: 0 });
  useEffect(
    () =>
      onAppEvent('qelvo:detail-batch-state', (detail) =>
        setState({
          active: Boolean(detail?.active),
          selectionCount: typeof detail?.selectionCount === 'number' ? detail.selectionCount : 0,
        }),
      ),
    [],
  );
  return state;
}
