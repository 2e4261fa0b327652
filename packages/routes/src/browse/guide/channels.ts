import { type CatalogItem, isGuideUrlUsable } from '@qelvo/catalog';
import { type Asset, type GuideEntry, isSeriesRecord } from '@qelvo/library';
import type { BrowseGate } from '../contracts';

export const isAsset = (item: CatalogItem | null): item is Asset => item !== null && !isSeriesRecord(item);

/** Returns true if the item is a channel whose guide can be requested, and `gate` doesn't block it. */
export const mayLoadGuide = (gate: BrowseGate, item: CatalogItem | null): item is Asset =>
  isAsset(item) && isGuideUrlUsable(item.xmltvChannelId) && !gate.isPassiveLoadBlockedForItem(item);

export const hasEnded = (entry: GuideEntry) => Date.parse(entry.stopAt) < Date.now();
