/** App windows of Chromium have no menu bar, so there is nothing to build. */
export const Menu = {
  buildFromTemplate: (_template: unknown) => null,
  setApplicationMenu(_menu: unknown) {},
};
