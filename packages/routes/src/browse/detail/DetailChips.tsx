import { type CatalogItem, readMatchedTmdbPayloadFromMetadataBlob } from '@qelvo/catalog';
import { isSeriesRecord } from '@qelvo/library';
import { TvIcon } from '@qelvo/shell';
import { formatScore, resolveHeroMetadata, resolveScorePercent } from '../../display/itemTexts';
import { resolveDesktopVodMetadataChips } from './metadataChips';

const chipIcons = { rating: 'favorites', year: 'calendar', runtime: 'clock', genres: 'tag' } as const;

export function DetailChips({ item, locale }: { readonly item: CatalogItem; readonly locale: string }) {
  const score = resolveScorePercent(item);
  const metadata = resolveHeroMetadata(item, null, locale);
  const chips = resolveDesktopVodMetadataChips({
    rating: score === null ? null : formatScore(score),
    year: metadata.at(0),
    runtime: metadata.at(-1),
    genres: readMatchedTmdbPayloadFromMetadataBlob(item.metadataBlob, locale)?.tmdbGenres ?? [],
    isSeries: isSeriesRecord(item),
  });
  if (chips.length === 0) return null;
  return (
    <section className="app-shell__vod-detail-chips" aria-label={item.name}>
      {chips.map(({ id, label }) => (
        <span key={id} className="app-shell__vod-detail-chip">
          <TvIcon name={chipIcons[id]} />
          {label}
        </span>
      ))}
    </section>
  );
}
