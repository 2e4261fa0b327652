import { parseHttpUrl, warn } from '@qelvo/common';
import { createHtmlPlaybackAdapter, type PlaybackAdapter, type PlaybackSession } from '@qelvo/playback';

interface PreviewRuntime {
  proxyUrl(rawUrl: string): string;
}

const loopbackHosts = ['localhost', '127.0.0.1', '[::1]'];

const readDesktopEpgPreviewRuntime = (): PreviewRuntime | null => window.qelvoDesktop ?? null;

/** The page isn't allowed to read a provider's streams itself, so the desktop app's proxy fetches them. */
export function resolveDesktopEpgPreviewUrl(rawUrl: string, runtime: PreviewRuntime | null) {
  const url = parseHttpUrl(rawUrl);
  if (!url || !runtime || loopbackHosts.includes(url.hostname)) return rawUrl;
  try {
    return runtime.proxyUrl(rawUrl) || rawUrl;
  } catch (error) {
    warn('[epg] preview not proxied', error);
    return rawUrl;
  }
}

const prepareDesktopEpgPreviewSession = (session: PlaybackSession, runtime: PreviewRuntime | null) => ({
  ...session,
  streamUrl: resolveDesktopEpgPreviewUrl(session.streamUrl, runtime),
});

export function createDesktopEpgPreviewPlaybackAdapter(
  readRuntime = readDesktopEpgPreviewRuntime,
): PlaybackAdapter {
  const engine = createHtmlPlaybackAdapter({
    id: 'desktop-epg-preview',
    label: 'Desktop EPG preview',
    preferHlsPlayerForHls: true,
    enableProtocolRetry: false,
    mutedPlayback: true,
    probeVodMetadata: false,
    enableContainerSubtitleExtraction: false,
    containerSubtitleExtractionDisabledReason: 'desktop-epg-preview',
    mapPlaybackResourceUrl: (rawUrl) => resolveDesktopEpgPreviewUrl(rawUrl, readRuntime()),
  });
  return {
    ...engine,
    mount: (input) =>
      engine.mount({ ...input, session: prepareDesktopEpgPreviewSession(input.session, readRuntime()) }),
  };
}
