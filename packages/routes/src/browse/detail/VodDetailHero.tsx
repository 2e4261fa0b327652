/*
 * Draws artwork, name, score, facts and overview of the current detail item. The item and locale
 * come from the browse object, the episode count and the lookup flag from two of its stores, and
 * the helpers in `itemTexts` turn them into text. Without an item it draws nothing.
 */
import { isSeriesRecord } from '@qelvo/library';
import { TvIcon, useStore } from '@qelvo/shell';
import { memo } from 'react';
import { resolveVodArtwork } from '../../artwork/choice';
import { ProviderArtworkCanvas } from '../../artwork/ProviderArtworkCanvas';
import { ScheduledArtworkImage } from '../../artwork/ScheduledArtworkImage';
import {
  formatScore,
  resolveHeroMetadata,
  resolveHeroOverviewText,
  resolveScorePercent,
} from '../../display/itemTexts';
import { resolveEpisodesLabel } from '../../references/labels';
import { selectDetailItem } from '../selectors';
import { useBrowse, useBrowseInput, useBrowseValue } from '../useBrowse';

const scoreClass = 'app-shell__vod-score-row';

/**
 * Adds the colour band to the base class. Both limits belong to the middle band: 49 gives `low`,
 * 50 and 80 give `medium`, 81 gives `high`. An unknown score gets the base class alone, so it
 * isn't shown as a low one.
 */
function resolveScoreClass(percent: number | null) {
  if (percent === null) return scoreClass;
  return `${scoreClass} ${scoreClass}--${percent < 50 ? 'low' : percent <= 80 ? 'medium' : 'high'}`;
}

/** A summary of the film or series. It is in the document while the detail page is open, but hidden. */
export const VodDetailHero = memo(function VodDetailHero() {
  const browse = useBrowse();
  const t = useBrowseInput((input) => input.t);
  const locale = useBrowseInput((input) => input.locale);
  const item = useBrowseValue(selectDetailItem);
  const seriesEpisodeCount = useStore(browse.episodes.state, ({ episodes }) => episodes.length);
  const isLookingUp = useStore(browse.tmdb.state, (state) => state.isFocusedItemTmdbHydrating);
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // on every render.
  if (!item) return null;

  // `box` is whatever the artwork result holds besides the address and its source, and goes
  // unchanged to whichever image component is chosen. Without an address the icon stands alone;
  // for a provider's picture it is the fallback.
  const { url, sourceType, ...box } = resolveVodArtwork({ item, surface: 'preview' });
  const icon = <TvIcon name={isSeriesRecord(item) ? 'series' : 'movies'} />;
  const score = resolveScorePercent(item);
  const metadata = resolveHeroMetadata(item, null, locale, {
    seriesEpisodeCount,
    episodesLabel: resolveEpisodesLabel(t),
    unknownGenreLabel: t('tv.browse.detail.label.unknownGenre'),
  });
  return (
    <div className="app-shell__vod-hero" aria-busy={isLookingUp}>
      {!url && icon}
      {url && sourceType === 'provider' && <ProviderArtworkCanvas url={url} {...box} fallback={icon} />}
      {url && sourceType !== 'provider' && <ScheduledArtworkImage url={url} {...box} />}
      <h2>{item.name}</h2>
      <p className={resolveScoreClass(score)}>★ {score === null ? '-' : formatScore(score)}</p>
      <p>{metadata.join(' · ')}</p>
      <p>{resolveHeroOverviewText(item, null, locale)}</p>
    </div>
  );
});
