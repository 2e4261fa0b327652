/** Returns true while the header's search box has the focus. The list must not take it from there. */
export const isTypingInListSearch = () =>
  document.activeElement?.closest('.app-shell__desktop-route-search') != null;
