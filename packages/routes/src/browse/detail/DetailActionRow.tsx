import type { CatalogItem } from '@qelvo/catalog';
import { isSeriesRecord } from '@qelvo/library';
import { DesktopDownloadButton, type IconName, TvIcon, useStore } from '@qelvo/shell';
import { selectTitleExtrasOf } from '../tmdb/titleExtras';
import { useBrowse, useBrowseInput } from '../useBrowse';
import { findTmdbPageId, handleDetailPageOpenTmdb, handleDetailPageOpenTrailer } from './detailActions';
import { useActiveReference } from './useActiveReference';
import { usePlayAction } from './usePlayAction';

const buttonClass = 'app-shell__vod-detail-btn';

interface DetailActionItem {
  readonly id: 'playback' | 'trailer' | 'my-list' | 'tmdb';
  readonly icon: IconName;
  readonly label: string;
  readonly showsLabel?: boolean;
  readonly isActive?: boolean;
  readonly isDisabled?: boolean;
  onActivate(): void;
}

const ActionButton = ({
  id,
  icon,
  label,
  showsLabel,
  isActive,
  isDisabled,
  onActivate,
}: DetailActionItem) => (
  <button
    type="button"
    className={isActive ? `${buttonClass} ${buttonClass}--active` : buttonClass}
    data-action-id={id}
    data-sn-focusable="true"
    aria-label={label}
    title={label}
    disabled={isDisabled}
    onClick={onActivate}
  >
    <TvIcon name={icon} />
    {showsLabel && label}
  </button>
);

export function DetailActionRow({ item }: { readonly item: CatalogItem }) {
  const browse = useBrowse();
  const t = useBrowseInput((input) => input.t);
  const locale = useBrowseInput((input) => input.locale);
  const trailerKey = useStore(
    browse.titleExtras.state,
    (state) => selectTitleExtrasOf(state, item.id).trailerKey,
  );
  const { reference, playLabel, isFavorite } = useActiveReference(item);
  const play = usePlayAction(item, reference);

  return (
    <div className="app-shell__vod-detail-actions">
      <ActionButton id="playback" icon="play-fill" label={playLabel} showsLabel onActivate={play} />
      {trailerKey && (
        <ActionButton
          id="trailer"
          icon="video"
          label={t('tv.browse.detail.action.trailer')}
          showsLabel
          onActivate={() => handleDetailPageOpenTrailer(browse, item, trailerKey)}
        />
      )}
      <ActionButton
        id="my-list"
        icon="favorites"
        label={t('tv.browse.detail.action.myList')}
        isActive={isFavorite}
        onActivate={() => browse.edit.favorites.handleToggleFavorite(item)}
      />
      <ActionButton
        id="tmdb"
        icon="film-database"
        label={t('tv.browse.detail.label.tmdb')}
        isDisabled={!findTmdbPageId(item, locale)}
        onActivate={() => void handleDetailPageOpenTmdb(browse, item)}
      />
      {!isSeriesRecord(item) && (
        <DesktopDownloadButton reference={reference} t={t} locale={locale} compact className={buttonClass} />
      )}
    </div>
  );
}
