/** Scrolls a list so that one of its cards can be seen. */
export type RevealCard = (card: HTMLElement, list: HTMLElement) => void;

export const revealByLeastMove: RevealCard = (card) =>
  card.scrollIntoView({ block: 'nearest', inline: 'nearest' });

const edgeMargin = 48;

/** Scrolls the card to the middle of the list, but only when the card is close to an edge or out of view. */
export const scrollPlaylistRowIntoViewport: RevealCard = (card, list) => {
  const { top, height } = card.getBoundingClientRect();
  const distance = top - list.getBoundingClientRect().top;
  if (distance >= edgeMargin && distance + height <= list.clientHeight - edgeMargin) return;
  list.scrollTop += Math.round(distance + height / 2 - list.clientHeight / 2);
};
