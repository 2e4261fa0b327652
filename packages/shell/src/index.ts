export { type AppConfig, readTvAppConfig, resolveApiBase, shouldUseDevProxy } from './config/appConfig';
export {
  type AppRoute,
  type DesktopDownloadsClient,
  type DesktopM3uFilesClient,
  type ParentalControlState,
  type PlatformBridge,
  type PlayReference,
  type ReloadPlaylistsSource,
  routeOrder,
  shellClass,
  type ToastTone,
} from './contracts';
export { DesktopDownloadButton, formatProgressLabel } from './downloads/DesktopDownloadButton';
export {
  type DesktopDownloads,
  DesktopDownloadsProvider,
  emptySnapshot,
  useDesktopDownloads,
} from './downloads/DesktopDownloadsContext';
export { resolveDownloadErrorKey } from './downloads/errors';
export { buildDesktopDownloadReference, buildDownloadSourceReference } from './downloads/reference';
export { onAppEvent, sendAppEvent } from './events';
export { DeleteFavoritesConfirmModal } from './favorites/DeleteFavoritesConfirmModal';
export { type AppSpatialNavigationController, resolveFocusableNodes } from './focus/controller';
export { isFocusLost, listFocusable } from './focus/focusable';
export { type Direction, findNearestBox } from './focus/geometry';
export { useLostFocus } from './focus/lostFocus';
export {
  focusBrowseContentDomTarget,
  focusLiveEpgDomTarget,
  isContentFocusTarget,
  isSidebarFocusTarget,
  resolveSidebarRouteFromFocusableElement,
} from './focus/targets';
export { defaultTimingProfile } from './focus/timingProfile';
export { SceneHeader } from './header/SceneHeader';
export { appleCatalogAssets } from './icons/artwork';
export type { IconName } from './icons/shapes';
export { TvIcon } from './icons/TvIcon';
export { shouldHandleShellBackKey } from './keys/backRules';
export {
  consumeModalKeyboardEvent,
  getKeyCode,
  hasActionModalOverlayOpen,
  isActivationEvent,
  isBackKeyEvent,
  isEditableElement,
  isExitKey,
  isTvActivationKey,
  resolveArrowDirection,
  resolveDirectionFromKeyboard,
  shellBackKeyCodes,
  toActivationKeyOptions,
} from './keys/keyMeanings';
export { pressBack } from './keys/shellKeys';
export { DefinitionList } from './layout/DefinitionList';
export { LoadingRouteView } from './layout/LoadingRouteView';
export { Panel } from './layout/Panel';
export { Pill } from './layout/Pill';
export { RouteCard } from './layout/RouteCard';
export { Spinner } from './layout/Spinner';
export { TvShellLayout } from './layout/TvShellLayout';
export { ActionDialog, type DialogAction } from './modal/ActionDialog';
export { createModalActivationGate } from './modal/activationGate';
export { resolveModalDirectionalNavigation } from './modal/directionalNavigation';
export { useModalActionNavigation } from './modal/useModalActionNavigation';
export { useModalKeys } from './modal/useModalKeys';
export {
  disableParentalControl,
  getDefaultParentalControlState,
  isParentalControlEnabled,
  normalizeParentalControlState,
  readParentalControlState,
  setParentalControlPin,
  verifyParentalControlPin,
  watchParentalControlState,
} from './parental/controlState';
export { rememberLockHolders } from './parental/lockHolders';
export { ParentalPinModal } from './parental/ParentalPinModal';
export { hashPin } from './parental/pinHash';
export {
  isCatalogItemProtected,
  isPlaylistProtectedById,
  isReferenceProtected,
} from './parental/protection';
export { useParentalAccess } from './parental/useParentalAccess';
export { createCurrentPinRequest, useParentalPinPrompt } from './parental/useParentalPinPrompt';
export { ConfirmDeleteModal } from './playlists/ConfirmDeleteModal';
export { DetailBatchActionsModal } from './playlists/DetailBatchActionsModal';
export { EditPlaylistModal } from './playlists/EditPlaylistModal';
export { PlaylistPicture } from './playlists/PlaylistPicture';
export { PlaylistSystemGlyph } from './playlists/PlaylistSystemGlyph';
export { resolveIconOptions, resolvePlaylistSystemGlyph } from './playlists/playlistIcons';
export { reportFailedEdit } from './playlists/reportFailedEdit';
export { usePlaylistManagement } from './playlists/usePlaylistManagement';
export { AppShell } from './root/AppShell';
export { createScreenLoader } from './root/screenLoader';
export type {
  DownloadsRouteProps,
  Navigate,
  PlaybackOverlayProps,
  ProvidersRouteProps,
  RemoteCatalogRouteProps,
  SavedRouteProps,
  SearchRouteProps,
  SettingsRouteProps,
  ShellScreens,
} from './root/screens';
export {
  isAutomaticDetailSortEnabledForRoute,
  resolvePlaylistItemSortOptionForRoute,
} from './routing/detailSort';
export { buildPlaylistVisitHistoryReference } from './routing/playlistVisit';
export {
  buildHashFromRoute,
  createRoute,
  isAppRoute,
  parseRouteFromHash,
  ROUTE_SOURCE_FAVORITES,
  ROUTE_SOURCE_HISTORY,
  ROUTE_SOURCE_SEARCH,
  ROUTE_SOURCE_SETTINGS,
} from './routing/routeHash';
export {
  getLibraryRouteLabel,
  getSavedRouteAppRoute,
  getSavedRouteEmptyKey,
} from './routing/routeLabels';
export {
  isBrowseAppRoute,
  isDetailRoute,
  isPlayerRoute,
  isPlaylistVisitRoute,
  isTrailerRoute,
  resolveParentRoute,
} from './routing/routeRules';
export {
  createIntentFromBrowse,
  createIntentFromDetail,
  createIntentFromPlayer,
  createPlaybackIntent,
} from './session/intent';
export { DesktopSidebar } from './sidebar/DesktopSidebar';
export { openExternalUrl, openExternalUrlWithResult } from './sidebar/externalUrls';
export { desktopPrimaryRoutes } from './sidebar/primaryRoutes';
export { loadHomeDashboardCounts } from './sidebar/sidebarCounts';
export { createStore, type Store, updateStore, useStore } from './store';
export { isLoginRefused, readErrorDetail, resolveErrorCode, resolveFailureCauseKey } from './toasts/failures';
export { useAppSpinnerScope } from './toasts/managers';
export { hideAppSpinner, pushAppToast, showAppSpinner } from './toasts/requests';
export { TrailerOverlayRoute } from './trailer/TrailerOverlayRoute';
export { type Loaded, useLoaded } from './useLoaded';
