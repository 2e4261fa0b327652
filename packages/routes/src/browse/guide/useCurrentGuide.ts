import type { GuideEntry } from '@qelvo/library';
import { useStore } from '@qelvo/shell';
import { useBrowse } from '../useBrowse';

/**
 * Returns the programme on air, or null if none is known. Only channels in view or selected are looked up.
 */
export const useCurrentGuide = (channelId: string): GuideEntry | null =>
  useStore(useBrowse().guide.state, (state) => state.guidesByItemId.get(channelId)?.current ?? null);
