import { sendAppEvent } from '@qelvo/shell';

/** Someone has done something: the controls show, and take the focus when nothing has it. */
export const reportInteraction = () => void sendAppEvent('qelvo:playback-interaction');

/** The same, where the focus must stay as it is. */
export const reportQuietInteraction = () =>
  void sendAppEvent('qelvo:playback-interaction', { preserveFocus: true });
