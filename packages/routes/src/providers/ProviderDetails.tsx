import type { Provider } from '@qelvo/library';
import { DefinitionList, type ProvidersRouteProps, useStore } from '@qelvo/shell';
import { parseLocalFile } from './localFiles';
import { OverlayHeader } from './OverlayHeader';
import { ProviderOverlay } from './ProviderOverlay';
import { ProviderPills } from './ProviderPills';
import type { ProviderActions } from './providerActions';
import { appProvidersState } from './providersState';
import { getProviderName, listProviderDetails } from './providerTexts';

interface ProviderDetailsProps extends Pick<ProvidersRouteProps, 'locale' | 't'> {
  readonly provider: Provider;
  readonly actions: ProviderActions;
  readonly onRequestDelete: () => void;
  readonly onClose: () => void;
}

export function ProviderDetails(props: ProviderDetailsProps) {
  const { provider, actions, locale, t, onClose } = props;
  const { busyAction, activeProviderId, statusMessage } = useStore(appProvidersState, (state) => state);
  const isBusy = busyAction !== null;
  const isActive = provider.id === activeProviderId;
  const title = getProviderName(provider, t);
  return (
    <ProviderOverlay
      title={title}
      closeLabel={t('provider.detail.title')}
      className="app-shell__provider-panel"
      isBusy={isBusy}
      onClose={onClose}
    >
      <OverlayHeader title={title} t={t} onClose={onClose} />
      <div className="app-shell__provider-pills">
        <ProviderPills
          isActive={isActive}
          typeKey={provider.isXtream ? 'provider.add.xtream' : 'provider.add.url'}
          t={t}
        />
      </div>
      <DefinitionList items={listProviderDetails(provider, locale, t)} />
      {statusMessage && (
        <p className="tv-note tv-note--error" role="alert">
          {statusMessage}
        </p>
      )}
      <div className="app-shell__provider-actions">
        <button
          type="button"
          className="app-shell__provider-action"
          disabled={isBusy || isActive}
          onClick={() => actions.handleActivate(provider)}
        >
          {t('tv.provider.action.activate')}
        </button>
        {(provider.isXtream || parseLocalFile(provider.url)) && (
          <button
            type="button"
            className="app-shell__provider-action"
            disabled={isBusy}
            onClick={() => actions.handleUpdate(provider)}
          >
            {t('tv.shared.action.update')}
          </button>
        )}
        <button
          type="button"
          className="app-shell__provider-action app-shell__provider-action--danger"
          disabled={isBusy}
          onClick={props.onRequestDelete}
        >
          {t('tv.provider.action.delete')}
        </button>
      </div>
    </ProviderOverlay>
  );
}
