import { type Direction, findNearestBox, listFocusable } from '@qelvo/shell';

const resolveVodDetailActionDirection = (arrow: Direction) =>
  arrow === 'right' || arrow === 'down' ? 'next' : 'prev';

/** Returns the id of the next or previous action. After the last action, starts again with the first. */
function resolveVodDetailActionNavigationTarget(input: {
  readonly actionIds: readonly string[];
  readonly direction: 'next' | 'prev';
  readonly currentActionId: string | null;
}): string | null {
  const { actionIds, direction, currentActionId } = input;
  const current = actionIds.indexOf(currentActionId ?? '');
  const next = current < 0 ? 0 : (current + (direction === 'next' ? 1 : -1)) % actionIds.length;
  return actionIds.at(next) ?? null;
}

/**
 * Each selector finds one band of the page's controls. The bands are one below the other, and a film's page
 * has only the first.
 */
const bandSelectors = [
  '.app-shell__vod-detail-btn',
  '.app-shell__episodes-head :is(button, select)',
  '.app-shell__episodes button',
];

export const listBands = (page: HTMLElement | null): HTMLElement[][] =>
  bandSelectors.map((selector) => listFocusable(page, selector)).filter((band) => band.length > 0);

function findNextAction(actions: readonly HTMLElement[], from: HTMLElement | null, direction: Direction) {
  const idOf = ({ dataset }: HTMLElement) => dataset.actionId ?? 'download';
  const id = resolveVodDetailActionNavigationTarget({
    actionIds: actions.map(idOf),
    direction: resolveVodDetailActionDirection(direction),
    currentActionId: from && idOf(from),
  });
  return actions.find((action) => idOf(action) === id);
}

/**
 * Returns the control to which an arrow key leads, or `from` itself if there is none in that direction.
 * Returns undefined if the page has no controls.
 */
export function findNextControl(
  bands: readonly (readonly HTMLElement[])[],
  from: HTMLElement | null,
  direction: Direction,
): HTMLElement | undefined {
  const index = bands.findIndex((band) => from && band.includes(from));
  const band = bands[index];
  if (!from || !band) return findNextAction(bands[0] ?? [], null, direction);

  const isSideways = direction === 'left' || direction === 'right';
  if (index === 0 && (isSideways || bands.length === 1)) return findNextAction(band, from, direction);

  const boxes = band.map((control) => control.getBoundingClientRect());
  const neighbour = band[findNearestBox(from.getBoundingClientRect(), boxes, direction, isSideways)];
  if (neighbour || isSideways) return neighbour ?? from;
  return bands[index + (direction === 'down' ? 1 : -1)]?.[0] ?? from;
}
