/** Scrolls a list so that one of its cards can be seen. */
export type RevealCard = (card: HTMLElement, list: HTMLElement) => void;

export const revealByLeastMove: RevealCard = (card) =>
  card.scrollIntoView({ block: 'nearest', inline: 'nearest' });

const edgeMargin = 48;

/** The list rests while the card is clear of its edges, and then brings it to the middle. */
export const scrollPlaylistRowIntoViewport: RevealCard = (card, list) => {
  const { top, height } = card.getBoundingClientRect();
  const distance = top - list.getBoundingClientRect().top;
  if (distance >= edgeMargin && distance + height <= list.clientHeight - edgeMargin) return;
  list.scrollTop += Math.round(distance + height / 2 - list.clientHeight / 2);
};
