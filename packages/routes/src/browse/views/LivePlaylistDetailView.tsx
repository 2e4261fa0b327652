/*
 * Shows the opened playlist as the TV guide or as channel rows, depending on the input's
 * `isFullEpgMode`.
 */
import { TvGuideView } from '../guide/TvGuideView';
import { useBrowseInput } from '../useBrowse';
import { ItemList } from './ItemList';
import { channelRows } from './itemCards';

export function LivePlaylistDetailView() {
  const isFullEpgMode = useBrowseInput((input) => input.isFullEpgMode);
  return isFullEpgMode ? <TvGuideView /> : <ItemList kind={channelRows} />;
}
