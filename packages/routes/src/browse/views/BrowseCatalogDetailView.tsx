import { Activity } from 'react';
import { VodDetailHero } from '../detail/VodDetailHero';
import { GuideSectionView } from '../guide/GuideSectionView';
import { selectIsDetailPageOpen } from '../selectors';
import { useBrowseInput, useBrowseValue } from '../useBrowse';
import { ItemList } from './ItemList';
import { vodPosters, vodRows } from './itemCards';

/**
 * The films or series of the opened playlist. While the detail page covers them, the document also holds a
 * hidden summary of the title. React runs no effects in a hidden `Activity`, so the summary loads no picture.
 */
export function BrowseCatalogDetailView() {
  const isGrid = useBrowseInput((input) => input.viewMode === 'grid');
  const isCovered = useBrowseValue(selectIsDetailPageOpen);
  return (
    <>
      <ItemList kind={isGrid ? vodPosters : vodRows} isHidden={isCovered} />
      {isCovered && (
        <Activity mode="hidden">
          <VodDetailHero />
          <GuideSectionView />
        </Activity>
      )}
    </>
  );
}
