import { sendAppEvent } from '@qelvo/shell';

/** Reports that the person did something. The controls appear, and get the focus if nothing else has it. */
export const reportInteraction = () => void sendAppEvent('qelvo:playback-interaction');

/** Like `reportInteraction`, but the focus stays as it is. */
export const reportQuietInteraction = () =>
  void sendAppEvent('qelvo:playback-interaction', { preserveFocus: true });
