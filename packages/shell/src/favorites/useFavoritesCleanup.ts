import type { Locale, Translator } from '@qelvo/i18n';
import { useEffect, useRef, useState } from 'react';
import type { ScreenName } from '../contracts';
import { sendAppEvent } from '../events';
import { canTakeFocus } from '../focus/focusable';
import { deleteAllFavorites } from './deleteAllFavorites';

interface FavoritesCleanupOptions {
  readonly screen: ScreenName;
  readonly locale: Locale;
  readonly t: Translator;
  /** Called when the favourites were deleted, so that screens read them again. */
  readonly onDeleted: () => void;
}

/** Deletes all favourites after the person has asked for it in Settings and confirmed it in a dialog. */
export function useFavoritesCleanup({ screen, locale, t, onDeleted }: FavoritesCleanupOptions) {
  const [isConfirmOpen, setConfirmOpen] = useState(false);
  const [isDeletingFavorites, setDeleting] = useState(false);
  const [deleteFavoritesError, setError] = useState<string | null>(null);
  const returnTarget = useRef<Element | null>(null);
  const wasOpen = useRef(false);

  useEffect(() => {
    if (screen !== 'settings') setConfirmOpen(false);
  }, [screen]);

  useEffect(() => {
    const hasClosed = wasOpen.current && !isConfirmOpen;
    wasOpen.current = isConfirmOpen;
    if (!hasClosed) return;
    const frame = requestAnimationFrame(() => focusSettingsAction(returnTarget.current));
    return () => cancelAnimationFrame(frame);
  }, [isConfirmOpen]);

  async function run() {
    setError(null);
    setDeleting(true);
    try {
      await deleteAllFavorites(locale);
      sendAppEvent('qelvo:reload-playlists', { source: 'settings:delete-favorites' });
      onDeleted();
    } catch (error) {
      const message = error instanceof Error ? error.message : '';
      setError(message || t('tv.shell.settings.deleteFavorites.error.generic'));
    } finally {
      setDeleting(false);
    }
  }

  return {
    /** Properties for the Settings screen. */
    settings: {
      isDeletingFavorites,
      deleteFavoritesError,
      onDeleteAllFavorites() {
        if (isDeletingFavorites) return;
        returnTarget.current = document.activeElement;
        setError(null);
        setConfirmOpen(true);
      },
    },
    isConfirmOpen,
    cancel: () => setConfirmOpen(false),
    confirm() {
      setConfirmOpen(false);
      void run();
    },
  };
}

/** Focuses the button that opened the dialog, or else the selected action in Settings, or the first one. */
function focusSettingsAction(opener: Element | null) {
  const action = '.app-shell__settings-actions .app-shell__settings-action';
  const candidates = [opener, document.querySelector(`${action}--selected`), document.querySelector(action)];
  const target = candidates.find((element) => element instanceof HTMLElement && canTakeFocus(element));
  if (target instanceof HTMLElement) target.focus();
}
