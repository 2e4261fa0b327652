// Under a dark colour scheme Chromium paints its own dark grey instead of the background that the host has
// chosen. Only the root's scheme counts for that; everything in it stays dark.
const sheet = new CSSStyleSheet();
sheet.replaceSync(':root { color-scheme: light !important } body { color-scheme: dark }');

/** While video plays beneath the page, its background must be the colour that gives way to the video. */
export function setSeeThrough(isEnabled: boolean) {
  const others = document.adoptedStyleSheets.filter((other) => other !== sheet);
  document.adoptedStyleSheets = isEnabled ? [...others, sheet] : others;
}
