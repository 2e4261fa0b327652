/*
 * Joins the hooks of the player to the parts on the screen. `usePlayback` gives the status, the
 * progress and the surface for the picture, and `useLayers` tells which panel or list is open.
 * `useControlsVisibility` takes the error state and the layers into account, and its answer
 * decides what the header, the buttons and the progress bar show. Buttons in the row open a layer
 * by name, and that name then selects the panel drawn over the video.
 */
import type { SavedReference } from '@qelvo/library';
import type { PlaybackStatus } from '@qelvo/playback';
import type { PlaybackOverlayProps } from '@qelvo/shell';
import { useEffect, useRef } from 'react';
import { BackButton } from './BackButton';
import { ControlsRow } from './ControlsRow';
import { fadingClass } from './fadingClass';
import { GuidePanel } from './guide/GuidePanel';
import { ProgrammeBlock } from './guide/ProgrammeBlock';
import { useChannelGuide } from './guide/useChannelGuide';
import { reportInteraction, reportQuietInteraction } from './interaction';
import { PlaybackError } from './PlaybackError';
import { PlaybackSign } from './PlaybackSign';
import { PlayerHeader } from './PlayerHeader';
import { ProgressBar } from './ProgressBar';
import { SideList } from './siblings/SideList';
import type { Siblings } from './siblings/useSiblings';
import { SubtitleText } from './tracks/SubtitleText';
import { AudioPanel, SubtitlePanel } from './tracks/trackPanels';
import { UtilityButtons } from './UtilityButtons';
import { useControlsVisibility } from './useControlsVisibility';
import { useLayers } from './useLayers';
import type { LiveRecording } from './useLiveRecording';
import { usePlayback } from './usePlayback';
import { usePlayerKeys } from './usePlayerKeys';
import type { VolumeState } from './useVolume';

interface PlayerScreenProps extends PlaybackOverlayProps {
  readonly volume: VolumeState | null;
  /**
   * Null leaves the record button out of the row.
   */
  readonly recording: LiveRecording | null;
  /**
   * Null leaves out the side list and its button, and the header then has no series picture to
   * fall back on.
   */
  readonly siblings: Siblings | null;
  readonly isAskingForPin: boolean;
  readonly onStatusChange: (status: PlaybackStatus) => boolean;
  /** Returns true if it plays another URL. */
  readonly onRetry: () => boolean;
  readonly onSwitch: (reference: SavedReference) => void;
}

/** Plays one film, episode or channel, and shows the controls over the video. */
export function PlayerScreen(props: PlayerScreenProps) {
  const { session, routeLabel, t, playbackAdapter, spatialNavigation, siblings, onClose } = props;
  const { isLive } = session;
  const rootRef = useRef<HTMLDivElement>(null);
  const playback = usePlayback(props);
  const { status } = playback;
  const layers = useLayers();
  const { openName, isPanelOpen } = layers;
  // Called here and not in the panel, because the header and the record button need `onAir` while
  // the panel is closed. The second argument is true just while the panel is open.
  const guide = useChannelGuide(session, openName === 'epg');
  // True while the Retry button is on the screen or the PIN prompt is open.
  const isHeld = status === 'error' || props.isAskingForPin;
  const isVisible = useControlsVisibility({ rootRef, isHeld, layers });
  // The button row and the progress bar give way to an open layer, while the header and the Back
  // button follow `isVisible` alone. With the guide open and the controls visible, the header
  // shows but the row does not.
  const isRowVisible = isVisible && !openName;
  // Tests for null alone, so a `siblings` object with an empty list still counts.
  const hasSiblings = siblings !== null;
  usePlayerKeys({ isLive, hasSiblings, isVisible, playback, layers, spatialNavigation, onClose });
  // Runs on mount and at each change of visibility, so the adapter hears both when the controls
  // appear and when they go. An adapter without `raiseSubtitles` is skipped.
  useEffect(() => playbackAdapter.raiseSubtitles?.(isVisible), [playbackAdapter, isVisible]);

  function pressPicture() {
    // While a panel is open, a click on the picture neither pauses the video nor counts as an
    // interaction here.
    if (isPanelOpen) return;
    reportInteraction();
    // `isVisible` is the value of the render that made this handler, so the report just above
    // doesn't change it. If the controls were hidden in that render, the click leaves playback as
    // it is.
    if (isVisible) playback.toggle();
  }

  function retry() {
    // The adapter is told to play again only when there was no other URL to try, so one press
    // never starts both. The promise is not awaited, so the focus moves without waiting for the
    // video.
    if (!props.onRetry()) void playbackAdapter.play();
    // The Retry button disappears with the error, so the focus has to move to the controls.
    reportInteraction();
  }

  // Spread into the side list and the three panels. `GuidePanel`, for one, fills the ref with
  // `takeFocus` and `moveFocus`, through which keys reach it.
  const layer = { ref: layers.layerRef, onClose: layers.close, t };

  return (
    <section
      ref={rootRef}
      className={`app-playback app-playback--desktop${isPanelOpen ? ' app-playback--panel-open' : ''}`}
      tabIndex={-1}
      aria-label={session.title}
      onPointerDownCapture={reportQuietInteraction}
    >
      {window.qelvoDesktop?.platform === 'win32' && <div className="app-playback__windows-hit-test-plane" />}
      <BackButton isVisible={isVisible} onPress={onClose} />
      <div className={fadingClass('app-playback__backdrop', isVisible)} />
      <div className={`app-playback__frame${isVisible ? ' app-playback__frame--meta-visible' : ''}`}>
        <PlayerHeader
          session={session}
          seriesImageUrl={siblings?.seriesImageUrl ?? null}
          isVisible={isVisible}
        >
          {isLive && <ProgrammeBlock programme={guide.onAir.current} t={t} />}
          {status === 'error' && <PlaybackError t={t} onRetry={retry} />}
        </PlayerHeader>
        <div className="app-playback__surface">
          {/* biome-ignore lint/a11y: for the pointer only; the controls above do the same by keys. */}
          <div
            ref={playback.surfaceRef}
            onClick={pressPicture}
            className={`app-playback__native-surface${playback.hasPicture ? '' : ' app-playback__native-surface--empty'}`}
          />
          <PlaybackSign status={status} areControlsVisible={isVisible} />
          {siblings && (
            <SideList
              {...layer}
              isOpen={openName === 'siblings'}
              title={isLive ? routeLabel : t('tv.browse.action.episodes')}
              siblings={siblings}
              currentId={session.id}
              onSwitch={props.onSwitch}
            />
          )}
          <ControlsRow
            isVisible={isRowVisible}
            isLive={isLive}
            playback={playback}
            volume={props.volume}
            t={t}
          >
            <UtilityButtons
              isLive={isLive}
              hasSiblings={hasSiblings}
              capabilities={playbackAdapter.getCapabilities()}
              recording={props.recording}
              programTitle={guide.onAir.current?.title ?? ''}
              isFocusable={isRowVisible}
              onOpen={layers.open}
              t={t}
            />
          </ControlsRow>
          {openName === 'subtitles' && <SubtitlePanel {...layer} playback={playback} />}
          {openName === 'audio' && <AudioPanel {...layer} playback={playback} />}
          {openName === 'epg' && (
            <GuidePanel {...layer} session={session} routeLabel={routeLabel} guide={guide} />
          )}
          {playback.subtitleHtml !== null && <SubtitleText html={playback.subtitleHtml} />}
        </div>
        {!isLive && (
          <ProgressBar
            progress={playback.progress}
            isVisible={isRowVisible}
            onSeekBy={playback.seekBy}
            onSeekTo={playback.seekTo}
            t={t}
          />
        )}
      </div>
    </section>
  );
}
