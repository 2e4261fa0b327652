import { resolvePanelBase } from '@qelvo/catalog';
import { buildStableNumericId } from '@qelvo/common';
import type { LibrarySnapshot, Provider, Series } from '@qelvo/library';
import { buildM3uSeriesId } from '../document/m3uSeries';

const describeAccount = ({ isXtream, xtreamUrl, login, url }: Provider) =>
  isXtream ? `${URL.parse(resolvePanelBase(xtreamUrl))?.href} ${login}` : url;

/** Returns the new ids of those restored providers that the present library has under another id. */
function findPresentIds(restored: readonly Provider[], present: readonly Provider[]) {
  const taken = new Set(restored.map(({ id }) => id));
  const newIds = new Map<string | null, string>();
  for (const provider of restored) {
    if (present.some(({ id }) => id === provider.id)) continue;
    const account = describeAccount(provider);
    const same = present.find((other) => !taken.has(other.id) && describeAccount(other) === account);
    if (!same) continue;
    newIds.set(provider.id, same.id);
    taken.add(same.id);
  }
  return newIds;
}

function moveSeries(series: Series, providerId: string): Series {
  const { sourceProviderId, sourceSeriesId } = series;
  const moved = { ...series, sourceProviderId: providerId };
  if (!sourceProviderId || !sourceSeriesId) return moved;
  if (!sourceSeriesId.startsWith('m3u:'))
    return { ...moved, sourceSeriesId: sourceSeriesId.replace(sourceProviderId, providerId) };
  // An M3U series has hashes of the provider's id in its id and its number.
  const newId = buildM3uSeriesId(providerId, series);
  return { ...moved, sourceSeriesId: newId, xtreamId: buildStableNumericId(newId) };
}

/**
 * Every computer gives the same account another id. A provider that this computer already has keeps the id
 * that it has here, because the parental locks and the history contain that id.
 */
export function keepProviderIds(snapshot: LibrarySnapshot, present: readonly Provider[]): LibrarySnapshot {
  const newIds = findPresentIds(snapshot.providers, present);
  return {
    ...snapshot,
    providers: snapshot.providers.map((provider) => ({
      ...provider,
      id: newIds.get(provider.id) ?? provider.id,
    })),
    series: snapshot.series.map((series) => {
      const providerId = newIds.get(series.sourceProviderId);
      return providerId ? moveSeries(series, providerId) : series;
    }),
  };
}
