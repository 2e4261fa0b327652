import { nativePlayerCloseEvent } from '@qelvo/playback';
import { onAppEvent, type PlaybackOverlayProps } from '@qelvo/shell';
import { useEffect } from 'react';
import { PlayerScreen } from './PlayerScreen';
import { useVolume } from './useVolume';

/** The player above the whole interface. What belongs to one film or channel begins anew with the next. */
export function PlaybackOverlay(props: PlaybackOverlayProps) {
  const { session, playbackAdapter, spatialNavigation, onClose } = props;
  const volume = useVolume(playbackAdapter);

  useEffect(() => onAppEvent(nativePlayerCloseEvent, onClose), [onClose]);

  useEffect(() => {
    spatialNavigation.resume();
    spatialNavigation.setPlaybackActive(true);
    return () => {
      spatialNavigation.setPlaybackActive(false);
      spatialNavigation.setPlaybackSheetActive(false);
    };
  }, [spatialNavigation]);

  return <PlayerScreen key={session.id} {...props} volume={volume} />;
}
