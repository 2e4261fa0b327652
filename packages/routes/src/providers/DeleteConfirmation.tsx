import type { Translator } from '@qelvo/i18n';
import type { Provider } from '@qelvo/library';
import { ProviderOverlay } from './ProviderOverlay';
import { buildDeleteQuestion } from './providerTexts';

interface DeleteConfirmationProps {
  readonly provider: Provider;
  readonly t: Translator;
  readonly onConfirm: () => void;
  readonly onClose: () => void;
}

export function DeleteConfirmation({ provider, t, onConfirm, onClose }: DeleteConfirmationProps) {
  const title = t('provider.delete.title');
  return (
    <ProviderOverlay title={title} closeLabel={title} className="app-shell__modal" onClose={onClose}>
      <h2 className="app-shell__modal-title">{title}</h2>
      <p className="app-shell__modal-message">{buildDeleteQuestion(provider, t)}</p>
      <div className="app-shell__modal-actions">
        <button
          type="button"
          className="app-shell__modal-action app-shell__modal-action--danger"
          onClick={onConfirm}
        >
          {t('tv.browse.delete.action.confirm')}
        </button>
        <button type="button" className="app-shell__modal-action" onClick={onClose}>
          {t('tv.browse.delete.action.cancel')}
        </button>
      </div>
    </ProviderOverlay>
  );
}
