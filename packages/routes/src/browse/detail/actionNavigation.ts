/** The arrows go round the actions. From anywhere else they lead to the first. */
export function resolveVodDetailActionNavigationTarget(input: {
  readonly actionIds: readonly string[];
  readonly direction: 'next' | 'prev';
  readonly currentActionId: string | null;
}): string | null {
  const { actionIds, direction, currentActionId } = input;
  const current = actionIds.indexOf(currentActionId ?? '');
  const next = current < 0 ? 0 : (current + (direction === 'next' ? 1 : -1)) % actionIds.length;
  return actionIds.at(next) ?? null;
}
