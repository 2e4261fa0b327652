import { VodDetailHero } from '../detail/VodDetailHero';
import { GuideSectionView } from '../guide/GuideSectionView';
import { selectIsDetailPageOpen } from '../selectors';
import { useBrowseInput, useBrowseValue } from '../useBrowse';
import { ItemList } from './ItemList';
import { vodPosters, vodRows } from './itemCards';

/** The films or series of the opened playlist. */
export function BrowseCatalogDetailView() {
  const isGrid = useBrowseInput((input) => input.viewMode === 'grid');
  const isCovered = useBrowseValue(selectIsDetailPageOpen);
  return (
    <>
      <ItemList kind={isGrid ? vodPosters : vodRows} isHidden={isCovered} />
      {isCovered && (
        <div inert>
          <VodDetailHero />
          <GuideSectionView />
        </div>
      )}
    </>
  );
}
