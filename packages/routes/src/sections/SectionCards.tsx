/*
 * Draws the cards and the "Show More" tile of a section. Each takes a `Control` and writes its
 * focus id and arrow targets into the element's attributes. The shared key handler reads the
 * targets from there, and the focus code finds elements by their id and class. So the attribute
 * names and the two class constants must stay in step with that code.
 */
import { resolvePictureUrl } from '@qelvo/library';
import { RouteCard, TvIcon } from '@qelvo/shell';
import type { CSSProperties, KeyboardEventHandler, ReactNode } from 'react';
import { ArtworkImage } from '../artwork/ArtworkImage';
import { resolveFallbackArtworkUrl } from '../artwork/fallback';
import { PlaylistArtwork } from '../cards/PlaylistCards';
import { type Card, cardClass, showMoreClass } from './contracts';
import type { ArrowTargets } from './rows';

export interface Control {
  readonly focusId: string;
  /**
   * A direction without a target leaves its attribute out. The key handler then ignores the key
   * and doesn't consume it.
   */
  readonly targets: ArrowTargets;
  readonly onActivate: () => void;
  readonly onKeyDown: KeyboardEventHandler<HTMLElement>;
}

interface CardProps {
  readonly card: Card;
  readonly control: Control;
}

interface ButtonProps {
  readonly className: string;
  readonly control: Control;
  readonly children: ReactNode;
}

const SectionButton = ({ className, control, children }: ButtonProps) => (
  <button
    type="button"
    className={className}
    data-sn-focusable="true"
    data-focus-id={control.focusId}
    data-sn-left={control.targets.left}
    data-sn-right={control.targets.right}
    data-sn-up={control.targets.up}
    data-sn-down={control.targets.down}
    onClick={control.onActivate}
    onKeyDown={control.onKeyDown}
  >
    {children}
  </button>
);

/**
 * An empty name also becomes a dash, so the button never lacks a visible label.
 */
const Caption = ({ card }: Pick<CardProps, 'card'>) => (
  <>
    <span className="app-search__title">{card.name || '-'}</span>
    {card.isProtected && <span className="app-search__lock">🔒</span>}
  </>
);

export const LiveCard = ({ card, control }: CardProps) => (
  <SectionButton className={`${cardClass} ${cardClass}--live`} control={control}>
    <ArtworkImage url={resolvePictureUrl(card.iconUrl)} type="live" />
    <Caption card={card} />
  </SectionButton>
);

/**
 * The spread comes after the default, so a card with its own `isSystemIcon` overrides `false`.
 */
export const PlaylistCard = ({ card, control }: CardProps) => (
  <SectionButton className={`${cardClass} ${cardClass}--playlist app-shell__playlist-card`} control={control}>
    <span className="app-shell__playlist-art">
      <PlaylistArtwork playlist={{ isSystemIcon: false, ...card }} />
    </span>
    <Caption card={card} />
  </SectionButton>
);

/**
 * Puts a backslash before quotes and backslashes, which would otherwise end or change the CSS
 * string: `a"b` becomes `url("a\"b")`.
 */
const toCssImage = (url: string) => `url("${url.replace(/["\\]/g, '\\$&')}")`;

/**
 * Lays the poster over the drawing for the card's type, so that the drawing shows when the poster can't be
 * loaded.
 */
const buildPosterStyle = (posterUrl: string | null, fallbackUrl: string): CSSProperties => ({
  backgroundImage: `${posterUrl ? toCssImage(posterUrl) : 'none'}, ${toCssImage(fallbackUrl)}`,
});

export function PosterCard({ card, control }: CardProps) {
  // Without a poster, the first background layer is `none` and the extra class marks the card as
  // showing only the drawing.
  const posterUrl = resolvePictureUrl(card.iconUrl);
  return (
    <RouteCard
      title={card.name || '-'}
      className={`${cardClass} ${cardClass}--poster${posterUrl ? '' : ` ${cardClass}--poster-fallback`}`}
      style={buildPosterStyle(posterUrl, resolveFallbackArtworkUrl(card.type))}
      dataFocusId={control.focusId}
      dataSnLeft={control.targets.left}
      dataSnRight={control.targets.right}
      dataSnUp={control.targets.up}
      dataSnDown={control.targets.down}
      onActivate={control.onActivate}
      onKeyDown={control.onKeyDown}
    />
  );
}

/**
 * Leaves out `cardClass`, because the focus code falls back to the first element with that class,
 * and this must be a card and not the tile.
 */
export const ShowMoreTile = ({ label, control }: { readonly label: string; readonly control: Control }) => (
  <SectionButton className={showMoreClass} control={control}>
    <TvIcon name="plus" />
    {label}
  </SectionButton>
);
