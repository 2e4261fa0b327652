const tmdbSuccessTtlMs = 24 * 60 * 60 * 1000;
const tmdbNegativeTtlMs = 10 * 60 * 1000;

/** Limits how often TMDB is asked about the same film or series. */
export function createTmdbCooldowns(now: () => number = Date.now) {
  const enrichmentCooldownByKey = new Map<string, number>();
  return {
    hasActiveCooldown(key: string): boolean {
      if ((enrichmentCooldownByKey.get(key) ?? 0) > now()) return true;
      enrichmentCooldownByKey.delete(key);
      return false;
    },
    setCooldown(key: string, status: 'success' | 'empty' | 'error'): void {
      enrichmentCooldownByKey.set(key, now() + (status === 'success' ? tmdbSuccessTtlMs : tmdbNegativeTtlMs));
    },
  };
}

export type TmdbCooldowns = ReturnType<typeof createTmdbCooldowns>;
