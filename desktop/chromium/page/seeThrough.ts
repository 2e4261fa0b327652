// With a dark colour scheme on the root element, Chromium paints dark grey instead of the background that the
// host (the app's main process) has set. So the root element becomes light, and the body keeps everything in
// it dark.
const sheet = new CSSStyleSheet();
sheet.replaceSync(':root { color-scheme: light !important } body { color-scheme: dark }');

/**
 * Call this with true while a video plays beneath the page. The video is visible only where the page shows
 * exactly the background colour that the host has set.
 */
export function setSeeThrough(isEnabled: boolean) {
  const others = document.adoptedStyleSheets.filter((other) => other !== sheet);
  document.adoptedStyleSheets = isEnabled ? [...others, sheet] : others;
}
