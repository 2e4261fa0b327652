import type { MessageKey, Translator } from '@qelvo/i18n';
import { readTvAppConfig, useStore } from '@qelvo/shell';
import { ComposerFields } from './ComposerFields';
import { ComposerNotes } from './ComposerNotes';
import { isProviderDraftValid, type ProviderDraft, type ProviderDraftMode, resolveDraftNotes } from './draft';
import { OverlayHeader } from './OverlayHeader';
import { ProviderOverlay } from './ProviderOverlay';
import { PhonePanel } from './phone/PhonePanel';
import type { ProviderActions } from './providerActions';
import { appProvidersState } from './providersState';
import type { ProviderOverlays } from './useProviderOverlays';

const texts: Readonly<
  Record<ProviderDraftMode, { readonly title: MessageKey; readonly subtitle: MessageKey }>
> = {
  url: { title: 'provider.add.url', subtitle: 'provider.add.url.subtitle' },
  xtream: { title: 'provider.add.xtream', subtitle: 'provider.add.xtream.subtitle' },
  file: { title: 'desktop.m3u.add', subtitle: 'desktop.m3u.subtitle' },
};
const modeButtons = [
  ['url', 'provider.add.url'],
  ['xtream', 'provider.add.xtream'],
  ['file', 'desktop.m3u.mode'],
] as const;

interface ComposerProps {
  readonly formId: number;
  readonly draft: ProviderDraft;
  readonly actions: ProviderActions;
  readonly overlays: ProviderOverlays;
  readonly t: Translator;
}

/** The form that adds a provider. */
export function Composer({ formId, draft, actions, overlays, t }: ComposerProps) {
  const { providers, busyAction, statusMessage } = useStore(appProvidersState, (state) => state);
  const { mode } = draft;
  const title = t(texts[mode].title);
  const hasWebService = readTvAppConfig().apiBaseUrl !== '';
  const isBusy = busyAction !== null;
  const isSubmitting = busyAction === 'submit';
  const canSubmit = !isBusy && isProviderDraftValid(draft, providers ?? []);
  // During the import the new provider is in the list already; its own name must not count as taken.
  const notes = resolveDraftNotes(draft, isSubmitting ? [] : (providers ?? []));
  const changeFields = (fields: Partial<ProviderDraft>) => overlays.changeDraft({ ...draft, ...fields });

  function receiveFields(fields: Partial<ProviderDraft>) {
    const filled = { ...draft, ...fields };
    overlays.changeDraft(filled);
    return overlays.submitDraft(filled);
  }

  return (
    <ProviderOverlay
      title={title}
      closeLabel={t('provider.detail.title')}
      className="app-shell__provider-panel app-shell__provider-panel--composer"
      isBusy={isBusy}
      onClose={overlays.closeOverlay}
    >
      <OverlayHeader title={title} t={t} onClose={overlays.closeOverlay} />
      {mode !== 'file' && hasWebService && (
        <PhonePanel
          // With a new key React mounts a new panel, so each form gets its own QR code.
          key={formId}
          formType={mode}
          t={t}
          onFields={receiveFields}
          onUnusableFields={actions.refusePhoneFields}
        />
      )}
      <div className="app-shell__provider-modes">
        {modeButtons.map(([buttonMode, labelKey]) => (
          <button
            key={buttonMode}
            type="button"
            className={`app-shell__provider-mode-button${buttonMode === mode ? ' app-shell__provider-mode-button--active' : ''}`}
            aria-pressed={buttonMode === mode}
            onClick={() => overlays.openComposer(buttonMode)}
          >
            {t(labelKey)}
          </button>
        ))}
      </div>
      <p className="app-shell__provider-subtitle">{t(texts[mode].subtitle)}</p>
      <form
        className="app-shell__provider-form"
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          if (canSubmit) void overlays.submitDraft(draft);
        }}
      >
        <ComposerFields
          draft={draft}
          notes={notes}
          isBusy={isBusy}
          t={t}
          onChange={changeFields}
          onChooseFile={() => overlays.openComposer('file')}
        />
        <ComposerNotes notes={notes} statusMessage={statusMessage} isSubmitting={isSubmitting} t={t} />
        <div className="app-shell__provider-actions">
          <button
            type="button"
            className="app-shell__provider-action"
            disabled={isSubmitting}
            onClick={overlays.closeOverlay}
          >
            {t('tv.browse.action.cancel')}
          </button>
          <button
            type="submit"
            className="app-shell__provider-action app-shell__provider-action--primary"
            // An import takes minutes, and a disabled button would lose the focus for that time.
            disabled={!canSubmit && !isSubmitting}
            aria-disabled={isSubmitting || undefined}
          >
            {t(isSubmitting ? 'provider.form.authenticating' : 'provider.add')}
          </button>
        </div>
      </form>
    </ProviderOverlay>
  );
}
