import type { GuideEntry } from '@qelvo/library';
import { useStore } from '@qelvo/shell';
import { useBrowse } from '../useBrowse';

/** What is on air, for a channel row that is in view or selected. */
export const useCurrentGuide = (channelId: string): GuideEntry | null =>
  useStore(useBrowse().guide.state, (state) => state.guidesByItemId.get(channelId)?.current ?? null);
