export {
  type AuthenticationOptions,
  authenticateProvider,
  getEffectiveProviderMode,
  normalizeXtreamAllowedFormats,
  type ProviderMode,
  resolveXtreamExpirationDate,
  urlCarriesXtreamCredentials,
} from './auth/authenticateProvider';
export {
  authenticateXtreamWithFetch,
  buildXtreamAuthUrl,
  createFetchProviderAuthGateway,
  defaultPlaylistProbeBytes,
  type ProviderAuthGateway,
  type ProviderAuthGatewayOptions,
  probePlaylistUrlWithFetch,
  type XtreamLogin,
} from './auth/gateway';
export {
  type CatalogBrowser,
  type CatalogErrorCode,
  type FetchImplementation,
  GuideBrowseError,
  M3uBrowseError,
  type PlaylistReference,
  ProviderAuthError,
  type SeriesReference,
  XtreamBrowseError,
} from './contracts';
export { createAnswerCache } from './foundations/answerCache';
export {
  buildAssetId,
  buildEpisodeId,
  buildPlaylistId,
  buildProviderWidePlaylistId,
  buildRemoteAssetId,
  buildRemoteEpisodeId,
  buildRemotePlaylistId,
  buildRemoteSeriesId,
  buildSeriesId,
  buildStableNumericId,
  parseRemoteSeriesNumber,
} from './foundations/identifiers';
export { buildPlayerApiUrl, trimTrailingSlash } from './foundations/panel';
export { createPlaylistSearch } from './foundations/playlistMark';
export {
  createDevProxyingFetch,
  isLocalhost,
  type RequestTarget,
  resolveRequestUrl,
  shouldProxyDesktopRequest,
  shouldProxyDevProviderRequest,
} from './foundations/proxyingFetch';
export { createRequests, resolveNetworkErrorMessage } from './foundations/request';
export { runInSlices } from './foundations/slices';
export {
  asList,
  asRecord,
  type JsonRecord,
  parseAllowedFormats,
  parseDateText,
  resolveBooleanishInt,
  resolveLossyInt,
  resolveLossyString,
  resolvePositiveInt,
  serializeAllowedFormats,
} from './foundations/values';
export {
  createXtreamGuideBrowser,
  type GuideBrowserOptions,
  type GuideChannel,
  isGuideUrlUsable,
  type XtreamGuideBrowser,
} from './guide/browser';
export { buildCatchupUrl, type CatchupInput, createCatchupAsset } from './guide/catchup';
export {
  type GuideSelection,
  type GuideWindowOptions,
  getGuideEntryProgress,
  isGuideEntryAiring,
  resolveCurrentAndNextGuideEntries,
  resolveGuideWindowEntries,
  sortGuideEntries,
} from './guide/selection';
export { createM3uCachedCatalogBrowser, type M3uBrowserOptions } from './m3u/browser';
export { m3uCachePrefix } from './m3u/snapshotStore';
export {
  buildEnsurePlaylistItemsKey,
  type CatalogItem,
  filterItemsByQuery,
} from './materialization/catalogItems';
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
  providerSyncPartSize,
} from './materialization/constants';
export {
  getBrowseListPersistenceLastActivityAt,
  hasActiveBrowseListPersistence,
} from './materialization/persistenceTracker';
export type { ImportOptions, ImportProgressSnapshot, ImportStage } from './materialization/progress';
export {
  type CatalogMaterializationService,
  type CatalogMaterializationServiceOptions,
  createCatalogMaterializationService,
} from './materialization/service';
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
  type StoredTmdbPayload,
  type TmdbPayload,
  tmdbNoMatchTtlMs,
  writeTmdbPayloadToMetadataBlob,
} from './tmdb/payloads';
export { createTmdbEnrichmentService, type TmdbCastMember, type TmdbEnrichmentService } from './tmdb/service';
export { tmdbBaseUrl, tmdbSiteUrl, tmdbToken } from './tmdb/settings';
export { cleanTmdbCandidateTitle, resolveTmdbCandidateYear } from './tmdb/titles';
export { buildXtreamSeriesInfoUrl } from './xtream/addresses';
export { createXtreamRemoteCatalogBrowser, type XtreamBrowserOptions } from './xtream/browser';
