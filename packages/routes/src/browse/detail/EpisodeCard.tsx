import { type Asset, resolvePictureUrl, type SavedReference, type Series } from '@qelvo/library';
import { DesktopDownloadButton, TvIcon, useStore } from '@qelvo/shell';
import { memo } from 'react';
import { ArtworkImage } from '../../artwork/ArtworkImage';
import { getPosterUrl } from '../../artwork/choice';
import { ProgressLine, ProtectedLockBadge } from '../../cards/marks';
import { sanitizeOverviewText } from '../../display/itemTexts';
import { useBrowse, useBrowseInput } from '../useBrowse';
import { handleDetailPagePlay } from './detailActions';
import { resolveEpisodeNumberFromTitle, resolveEpisodeSeason } from './seasons';

interface EpisodeCardProps {
  readonly series: Series;
  readonly episode: Asset;
  /** The episode's place in the season, counted from 0. */
  readonly index: number;
}

const resolveProgress = ({ playbackPosition, playbackDuration }: SavedReference) =>
  playbackPosition && playbackDuration ? Math.min(1, playbackPosition / playbackDuration) : 0;

export const EpisodeCard = memo(function EpisodeCard({ series, episode, index }: EpisodeCardProps) {
  const browse = useBrowse();
  const t = useBrowseInput((input) => input.t);
  const locale = useBrowseInput((input) => input.locale);
  const isSelected = useStore(browse.place.state, (place) => place.selectedEpisodeId === episode.id);
  // `buildReference` reads the history, so this card must be drawn again when the history changes.
  useStore(browse.saved.state, (saved) => saved.history);
  const reference = browse.flow.buildReference(series, episode);
  const select = () => browse.place.update({ selectedEpisodeId: episode.id });
  const number = resolveEpisodeNumberFromTitle(episode.name, index);
  const progress = resolveProgress(reference);
  return (
    <div className="app-shell__episode">
      <button
        type="button"
        className="app-shell__episode-card"
        aria-current={isSelected}
        onFocus={select}
        onClick={() => {
          select();
          handleDetailPagePlay(browse, reference);
        }}
      >
        <span className="app-shell__episode-art">
          <ArtworkImage url={resolvePictureUrl(episode.iconUrl) ?? getPosterUrl(series)} type="serie" />
          {series.isProtected && <ProtectedLockBadge />}
          <TvIcon name="play-fill" />
          {progress > 0 && <ProgressLine progress={progress} />}
        </span>
        <span className="app-shell__episode-copy">
          <span className="app-shell__episode-number">
            <b>{String(number).padStart(2, '0')}</b>
            {`S${resolveEpisodeSeason(episode) ?? 1} · E${number}`}
          </span>
          <span className="app-shell__episode-name">{episode.name}</span>
          <span className="app-shell__episode-overview">
            {sanitizeOverviewText(episode.tmdbOverview) ?? '-'}
          </span>
        </span>
      </button>
      <DesktopDownloadButton reference={reference} t={t} locale={locale} compact />
    </div>
  );
});
