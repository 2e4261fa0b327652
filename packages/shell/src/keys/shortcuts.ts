export type DesktopShortcut = 'global-search' | 'route-search' | 'back';

export function resolveDesktopShortcut(input: {
  readonly key: string;
  readonly metaKey: boolean;
  readonly ctrlKey: boolean;
  readonly altKey: boolean;
  readonly isBrowseRoute: boolean;
}): DesktopShortcut | null {
  const key = input.key.toLowerCase();
  const hasCommand = input.metaKey || input.ctrlKey;
  if (hasCommand && key === 'k') return 'global-search';
  if (hasCommand && key === 'f' && input.isBrowseRoute) return 'route-search';
  if ((input.altKey && key === 'arrowleft') || (input.metaKey && key === '[')) return 'back';
  return null;
}
