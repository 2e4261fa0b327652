export interface MetadataChip {
  readonly id: 'rating' | 'year' | 'runtime' | 'genres';
  readonly label: string;
}

/**
 * Labels that mean "unknown". `resolveHeroMetadata` returns "----" for the year and "--:--" for the runtime.
 */
const placeholders = ['', '----', '--:--'];
const shownGenres = 3;

export function resolveDesktopVodMetadataChips(facts: {
  readonly rating?: string | null;
  readonly year?: string;
  readonly runtime?: string;
  readonly genres: readonly string[];
  readonly isSeries: boolean;
}): MetadataChip[] {
  const genres = facts.genres.map((genre) => genre.trim()).filter(Boolean);
  const chips: MetadataChip[] = [
    { id: 'rating', label: facts.rating?.trim() ?? '' },
    { id: 'year', label: facts.year?.trim() ?? '' },
    { id: 'runtime', label: (!facts.isSeries && facts.runtime?.trim()) || '' },
    { id: 'genres', label: genres.slice(0, shownGenres).join(', ') },
  ];
  return chips.filter(({ label }) => !placeholders.includes(label));
}
