import {
  hasActionModalOverlayOpen,
  onAppEvent,
  sendAppEvent,
  TvIcon,
  useLostFocus,
  useStore,
} from '@qelvo/shell';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { useBrowse, useBrowseInput } from './useBrowse';

const exits: Readonly<Record<string, 'qelvo:focus-sidebar' | 'qelvo:focus-header'>> = {
  ArrowLeft: 'qelvo:focus-sidebar',
  ArrowUp: 'qelvo:focus-header',
};

function leaveByArrow(event: KeyboardEvent) {
  const exit = exits[event.key];
  if (!exit || event.altKey || event.ctrlKey || event.metaKey) return;
  event.preventDefault();
  sendAppEvent(exit);
}

/** What the screen shows while there is no provider to browse. */
export function SupportStateView() {
  const { t, onNavigateProviders } = useBrowseInput((input) => input);
  const errorKey = useStore(useBrowse().playlists.state, (state) => state.errorKey);
  const button = useRef<HTMLButtonElement>(null);
  useEffect(
    () =>
      onAppEvent('qelvo:focus-browse-content', () => {
        if (!hasActionModalOverlayOpen()) button.current?.focus();
      }),
    [],
  );
  useLostFocus(true, () => button.current?.focus());

  return (
    <section className="app-shell__no-results-overlay">
      <div className="app-shell__empty">
        <TvIcon name="providers" />
        <p>{t('provider.empty.message')}</p>
        {errorKey && <p className="tv-note--error">{t(errorKey)}</p>}
        <button
          ref={button}
          type="button"
          className="tv-button tv-button--primary"
          onClick={onNavigateProviders}
          onKeyDown={leaveByArrow}
        >
          {t('provider.add.button')}
        </button>
      </div>
    </section>
  );
}
