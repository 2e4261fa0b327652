import type { GuideEntry } from '@qelvo/library';
import { useStore } from '@qelvo/shell';
import { useBrowse } from '../useBrowse';

/**
 * Returns the programme on air, or null if it isn't known. It is loaded only for the channels in view and the
 * selected one.
 */
export const useCurrentGuide = (channelId: string): GuideEntry | null =>
  useStore(useBrowse().guide.state, (state) => state.guidesByItemId.get(channelId)?.current ?? null);
