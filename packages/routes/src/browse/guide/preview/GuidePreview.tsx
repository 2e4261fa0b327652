import type { Asset } from '@qelvo/library';
import { createPlaybackSession, waitForNativePlayerClose } from '@qelvo/playback';
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { buildRemoteReference } from '../../../references/builders';
import { createDesktopEpgPreviewPlaybackAdapter } from './adapter';

/**
 * Many accounts allow only one stream at a time. The provider needs this delay to notice that the previous
 * stream has ended.
 */
const startDelayMs = 250;

const ignore = () => undefined;

/** Plays the channel live and muted. Stays dark without a channel, and when the stream doesn't play. */
export function GuidePreview({ channel }: { readonly channel: Asset | null }) {
  const [adapter] = useState(() => createDesktopEpgPreviewPlaybackAdapter());
  const videoRef = useRef<HTMLVideoElement>(null);
  const channelId = channel?.id;

  const start = useEffectEvent(() => {
    if (!channel) return;
    const providerId = channel.providerId ?? '';
    const session = createPlaybackSession(
      buildRemoteReference({ providerId, routeType: 'live', item: channel }),
    );
    const host = { video: videoRef.current, surface: null };
    if (session) adapter.mount({ session, host, onStatusChange: ignore, onProgress: ignore });
  });

  useLayoutEffect(() => {
    if (!channelId) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      // The native player can take longer than this delay to close.
      await waitForNativePlayerClose();
      if (isCurrent) start();
    }, startDelayMs);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      adapter.unmount();
    };
  }, [adapter, channelId]);

  return (
    <div className="tv-guide__preview">
      <video ref={videoRef} muted playsInline disablePictureInPicture />
    </div>
  );
}
