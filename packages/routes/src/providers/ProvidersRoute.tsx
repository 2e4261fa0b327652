/*
 * Connects one set of provider actions to the shared `appProvidersState` store and draws the
 * screen from that store. The first load and the reload event go through the actions, and the
 * component then renders the list that the store holds. `overlay.kind` picks the form, the details
 * or the delete confirmation, so these exclude each other. Providers are looked up again by id on
 * each render, which lets an overlay notice that its provider has left the list.
 */
import { appCatalogMaterializationService } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import { appLibraryDatabase, appLibraryWrites, type Provider } from '@qelvo/library';
import { onAppEvent, type ProvidersRouteProps, TvIcon, useParentalAccess, useStore } from '@qelvo/shell';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { authenticateProviderDraft } from './authentication';
import { Composer } from './Composer';
import { DeleteConfirmation } from './DeleteConfirmation';
import { LaunchCards } from './LaunchCards';
import { ProviderDetails } from './ProviderDetails';
import { ProviderRow } from './ProviderRow';
import { createProviderActions } from './providerActions';
import { appProvidersState } from './providersState';
import { useMainFocus } from './useMainFocus';
import { useProviderOverlays } from './useProviderOverlays';

/** The Providers screen, where providers are added and managed. */
export function ProvidersRoute({ locale, t, desktopM3uFiles }: ProvidersRouteProps) {
  // New actions are made when the file client, the language or the translator changes. The
  // remaining inputs are module-level objects, so they need no place in the dependency list.
  const actions = useMemo(
    () =>
      createProviderActions({
        state: appProvidersState,
        database: appLibraryDatabase,
        writes: appLibraryWrites,
        catalog: appCatalogMaterializationService,
        authenticate: authenticateProviderDraft,
        files: desktopM3uFiles,
        locale,
        t,
      }),
    [desktopM3uFiles, locale, t],
  );
  const { providers, activeProviderId, selectedProviderId } = useStore(appProvidersState, (state) => state);
  // The PIN is needed to add or delete a provider. Otherwise a person could add the same provider again, and
  // the new playlists would have no locks.
  const { ensurePinAccess, modal } = useParentalAccess(t);
  const overlays = useProviderOverlays(actions, ensurePinAccess);
  const { overlay } = overlays;
  const { rootRef, focusFirst, handleKeyDown } = useMainFocus();

  // As effect events, `load` and `reload` use the actions of the latest render, while the effect
  // below keeps an empty dependency list. With `actions` as a dependency, a change of language
  // would load the providers again and subscribe anew.
  const load = useEffectEvent(() => actions.loadInitialProviders());
  const reload = useEffectEvent(() =>
    actions.refreshProviders().catch((error: unknown) => warn('[providers] list not read again', error)),
  );
  useEffect(() => {
    void load();
    // What `onAppEvent` returns becomes the effect's cleanup, which React runs on unmount.
    return onAppEvent('qelvo:reload-providers', () => void reload());
  }, []);

  const findProvider = (wantedId: string | null) => providers?.find(({ id }) => id === wantedId);
  // The first id that is still in the list wins. With providers a and b, a selected id c and the
  // active id b, this is b.
  const shownProvider = findProvider(selectedProviderId) ?? findProvider(activeProviderId) ?? providers?.[0];
  // There is no fallback here, unlike in the line above, so the confirmation can't pass over to a
  // different provider.
  const deleteCandidate = overlay?.kind === 'deleteConfirm' ? findProvider(overlay.providerId) : undefined;
  const isOrphaned =
    (overlay?.kind === 'detail' && !shownProvider) || (overlay?.kind === 'deleteConfirm' && !deleteCandidate);
  // Runs after every render, because it has no dependency list. It can't loop, since `isOrphaned`
  // needs an open overlay and is false again once that is closed.
  useEffect(() => {
    if (isOrphaned) overlays.closeOverlay();
  });

  // The PIN comes first, and a refusal leaves the confirmation open. The overlay closes before the
  // deletion starts, so it doesn't stay on screen while that runs.
  async function deleteProvider(provider: Provider) {
    if (!(await ensurePinAccess())) return;
    overlays.closeOverlay();
    focusFirst();
    await actions.handleDelete(provider);
  }

  // Null means that no list is known yet, which differs from an empty list. Without this check the
  // empty screen could show before the first load ends. It must stay below the hooks, which React
  // needs to run in the same order on each render.
  if (!providers) return null;
  const launchCards = <LaunchCards t={t} onLaunch={overlays.openComposer} />;
  return (
    <>
      <div ref={rootRef} className="app-shell__providers" onKeyDownCapture={handleKeyDown}>
        {providers.length === 0 ? (
          <div className="app-shell__empty">
            <TvIcon name="providers" />
            <h2>{t('provider.empty.title')}</h2>
            <p>{t('provider.empty.message')}</p>
            {launchCards}
          </div>
        ) : (
          <>
            {launchCards}
            {providers.map((provider) => (
              <ProviderRow
                key={provider.id}
                provider={provider}
                isActive={provider.id === activeProviderId}
                isSelected={provider.id === selectedProviderId}
                t={t}
                onOpen={() => overlays.openDetail(provider.id)}
              />
            ))}
          </>
        )}
      </div>
      {overlay?.kind === 'composer' && (
        <Composer formId={overlay.formId} draft={overlay.draft} actions={actions} overlays={overlays} t={t} />
      )}
      {overlay?.kind === 'detail' && shownProvider && (
        <ProviderDetails
          provider={shownProvider}
          actions={actions}
          locale={locale}
          t={t}
          onRequestDelete={() => overlays.openDeleteConfirm(shownProvider.id)}
          onClose={overlays.closeOverlay}
        />
      )}
      {deleteCandidate && (
        <DeleteConfirmation
          provider={deleteCandidate}
          t={t}
          onConfirm={() => void deleteProvider(deleteCandidate)}
          onClose={overlays.closeOverlay}
        />
      )}
      {modal}
    </>
  );
}
