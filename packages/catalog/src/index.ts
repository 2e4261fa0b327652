export type { CatalogItem } from '@qelvo/library';
export {
  authenticateProvider,
  getEffectiveProviderMode,
  normalizeXtreamAllowedFormats,
  resolveXtreamExpirationDate,
  urlCarriesXtreamCredentials,
} from './auth/authenticateProvider';
export {
  authenticateXtreamWithFetch,
  buildXtreamAuthUrl,
  createFetchProviderAuthGateway,
  defaultPlaylistProbeBytes,
  type ProviderAuthGateway,
  probePlaylistUrlWithFetch,
} from './auth/gateway';
export {
  type CatalogBrowser,
  GuideBrowseError,
  M3uBrowseError,
  ProviderAuthError,
  XtreamBrowseError,
} from './contracts';
export {
  buildAssetId,
  buildEpisodeId,
  buildPlaylistId,
  buildRemoteAssetId,
  buildRemoteEpisodeId,
  buildRemotePlaylistId,
  buildRemoteSeriesId,
  buildSeriesId,
  parseRemoteSeriesNumber,
} from './foundations/identifiers';
export { resolvePanelBase, trimTrailingSlash } from './foundations/panel';
export {
  createDevProxyingFetch,
  resolveRequestUrl,
  shouldProxyDesktopRequest,
  shouldProxyDevProviderRequest,
} from './foundations/proxyingFetch';
export { resolveNetworkErrorMessage } from './foundations/request';
export {
  asList,
  asRecord,
  type JsonRecord,
  parseAllowedFormats,
  parseDateText,
  resolveBooleanishInt,
  resolveLossyInt,
  resolveLossyString,
  serializeAllowedFormats,
} from './foundations/values';
export {
  createXtreamGuideBrowser,
  type GuideChannel,
  isGuideUrlUsable,
  type XtreamGuideBrowser,
} from './guide/browser';
export { buildCatchupUrl, catchupSeparator, createCatchupAsset } from './guide/catchup';
export {
  type GuideSelection,
  getGuideEntryProgress,
  isGuideEntryAiring,
  resolveCurrentAndNextGuideEntries,
  resolveGuideWindowEntries,
  sortGuideEntries,
} from './guide/selection';
export { createM3uCachedCatalogBrowser } from './m3u/browser';
export { m3uCachePrefix } from './m3u/snapshotStore';
export { buildEnsurePlaylistItemsKey, filterItemsByQuery } from './materialization/catalogItems';
export { mergeMissingCatalogContext } from './materialization/catalogSearch';
export {
  catalogMaterializationPrefix,
  defaultNamespace,
  deferredPersistChunkSize,
  deferredPersistFallbackDelayMs,
  deferredPersistIdleTimeoutMs,
  deferredPersistQuietWindowMs,
  firstLoadImmediatePersistChunkSize,
  providerSyncFallbackConcurrency,
} from './materialization/constants';
export {
  getBrowseListPersistenceLastActivityAt,
  hasActiveBrowseListPersistence,
} from './materialization/persistenceTracker';
export type { ImportProgressSnapshot, ImportStage } from './materialization/progress';
export {
  type CatalogMaterializationService,
  createCatalogMaterializationService,
} from './materialization/service';
export { findTitle } from './materialization/titleRecords';
export {
  appCatalogMaterializationService,
  appCatalogServices,
  appM3uCachedCatalogBrowser,
  appTmdbEnrichmentService,
  appXtreamGuideBrowser,
  appXtreamRemoteCatalogBrowser,
  devProxyingFetch,
  providerNetworkTimeoutMs,
} from './services/app';
export {
  applyTmdbPayloadToItem,
  buildLanguageCandidates,
  buildTmdbImageUrl,
  createTmdbNoMatchPayload,
  currentTmdbMatchVersion,
  isTmdbPayloadCurrent,
  readCurrentTmdbPayloadFromMetadataBlob,
  readMatchedTmdbPayloadFromMetadataBlob,
  readTmdbPayloadFromMetadataBlob,
  resolveTmdbImageUrl,
  type TmdbPayload,
  tmdbNoMatchTtlMs,
  writeTmdbPayloadToMetadataBlob,
} from './tmdb/payloads';
export { createTmdbEnrichmentService, type TmdbCastMember, type TmdbEnrichmentService } from './tmdb/service';
export { tmdbSiteUrl } from './tmdb/settings';
export { cleanTmdbCandidateTitle, resolveTmdbCandidateYear } from './tmdb/titles';
export { buildXtreamSeriesInfoUrl } from './xtream/addresses';
export { createXtreamRemoteCatalogBrowser } from './xtream/browser';
