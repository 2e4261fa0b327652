/** Shows a subtitle over the video, for an engine that doesn't draw subtitles itself. */
export const SubtitleText = ({ html }: { readonly html: string }) => (
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the engine has escaped the cue's text.
  <div className="app-playback__subtitle-overlay" dangerouslySetInnerHTML={{ __html: html }} />
);
