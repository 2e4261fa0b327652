/*
 * Draws films and series as list rows or as poster cards. Both pass their props on to one shared
 * poster, which picks the artwork and decides whether it may be loaded yet. They differ in the
 * scale of the drawing, and the poster card adds the score.
 */
import type { CatalogItem } from '@qelvo/catalog';
import { isSeriesRecord } from '@qelvo/library';
import { memo } from 'react';
import { ArtworkImage } from '../artwork/ArtworkImage';
import { resolveVodArtwork } from '../artwork/choice';
import { ProviderArtworkCanvas } from '../artwork/ProviderArtworkCanvas';
import { formatScore, getItemSecondaryText, resolveScorePercent } from '../display/itemTexts';
import { ProtectedLockBadge } from './marks';

interface VodCardProps {
  readonly item: CatalogItem;
  /**
   * False while the card is far outside the visible part of the list. The provider's picture isn't loaded
   * then, because the pictures of a long list would fill the memory.
   */
  readonly isNearView: boolean;
}

/**
 * Only the provider's pictures go through the canvas, which gets its size in pixels from `scale`:
 * a width of 100 at scale 2.5 is drawn 250 pixels wide. Other artwork ignores both `scale` and
 * `isNearView`.
 */
function Poster({ item, isNearView, scale }: VodCardProps & { readonly scale: number }) {
  const { url, sourceType, width, height } = resolveVodArtwork({ item, surface: 'list' });
  const type = isSeriesRecord(item) ? 'serie' : 'movie';
  if (sourceType !== 'provider' || !url) return <ArtworkImage url={url} type={type} />;
  const fallback = <ArtworkImage url={null} type={type} />;
  // The same placeholder stands here and in the canvas's fallback, so a distant card looks like
  // one without a picture.
  if (!isNearView) return fallback;
  return (
    <ProviderArtworkCanvas url={url} width={width * scale} height={height * scale} fallback={fallback} />
  );
}

/**
 * Without a secondary text the row leaves its element out, whereas the poster card keeps an empty
 * one.
 */
export const VodListRow = memo(function VodListRow(props: VodCardProps) {
  const { item } = props;
  const secondaryText = getItemSecondaryText(item);
  return (
    <>
      <span className="app-shell__vod-art">
        <Poster {...props} scale={1} />
      </span>
      <span className="app-shell__vod-copy">
        <span className="app-shell__vod-title">
          <span className="app-shell__vod-name">{item.name}</span>
          {item.isProtected && <ProtectedLockBadge />}
        </span>
        {secondaryText && <span className="app-shell__vod-secondary">{secondaryText}</span>}
      </span>
    </>
  );
});

/**
 * Returns how many pixels to draw for one CSS pixel. The factor 1.25 is for wide windows, which enlarge the
 * posters.
 */
const getPosterScale = () => Math.min(3, 1.25 * window.devicePixelRatio);

/**
 * The scale is read while rendering: a pixel ratio of 2 gives 2.5, and a ratio of 3 gives 3
 * instead of 3.75 because of the limit.
 */
export const VodPosterCard = memo(function VodPosterCard(props: VodCardProps) {
  const { item } = props;
  // Runs from 0 to 100, so 73 is shown as 7.3. Null leaves out the star as well.
  const score = resolveScorePercent(item);
  return (
    <>
      <span className="app-shell__poster-art">
        <Poster {...props} scale={getPosterScale()} />
        {score !== null && (
          <span className="app-shell__poster-score">
            <span aria-hidden="true">★</span> {formatScore(score)}
          </span>
        )}
        {item.isProtected && <ProtectedLockBadge />}
      </span>
      <span className="app-shell__poster-name">{item.name}</span>
      <span className="app-shell__poster-secondary">{getItemSecondaryText(item)}</span>
    </>
  );
});
