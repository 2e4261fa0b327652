// Starts the player that runs inside the page, and lets it find and show subtitles. The app uses this player
// only for previews without subtitles, so a test loads this file into the app's page.
import { createHtmlPlaybackAdapter, type PlaybackSession } from '@qelvo/playback';

export type EngineOptions = NonNullable<Parameters<typeof createHtmlPlaybackAdapter>[0]>;
export type Engine = ReturnType<typeof startEngine>;

function proxy(url: string) {
  if (!window.qelvoDesktop) throw new Error('The page has no bridge.');
  return url.startsWith('http://127.0.0.1') ? url : window.qelvoDesktop.proxyUrl(url);
}

export function startEngine(session: PlaybackSession, options: EngineOptions, showsSubtitles: boolean) {
  const video = document.body.appendChild(document.createElement('video'));
  const adapter = createHtmlPlaybackAdapter({
    mutedPlayback: true,
    mapPlaybackResourceUrl: proxy,
    ...options,
  });
  const seen = { statuses: [] as string[], subtitle: null as string | null };
  const onSubtitleChange = (html: string | null) => {
    seen.subtitle = html;
  };
  adapter.mount({
    session: { ...session, streamUrl: proxy(session.streamUrl) },
    host: { video, surface: null },
    onStatusChange: (status) => seen.statuses.push(status),
    onProgress: () => undefined,
    ...(showsSubtitles && { onSubtitleChange }),
  });

  async function standAt(seconds: number) {
    video.pause();
    video.currentTime = seconds;
    await new Promise((resolve) => video.addEventListener('seeked', resolve, { once: true }));
  }

  return { adapter, video, seen, standAt };
}
