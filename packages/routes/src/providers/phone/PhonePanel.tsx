/*
 * Shows the state of a phone hand-off, which `startPhoneHandOff` runs outside React and reports
 * through `onChange`. Fields from the phone go to the parent's callbacks and not into this
 * component's state. The hand-off lasts as long as the panel shows the same kind of form.
 */
import type { MessageKey, Translator } from '@qelvo/i18n';
import { readTvAppConfig, resolveApiBase } from '@qelvo/shell';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { ProviderDraft } from '../draft';
import { appProvidersState } from '../providersState';
import { initialPhoneHandOffState, startPhoneHandOff } from './handOff';
import { drawQrCode } from './qrCode';
import { createTypedInputService, type ProviderQrFormType, type ProviderQrStatus } from './typedInput';

/**
 * A status without an entry, such as `pending`, shows no extra line under the code.
 */
const summaryKeys: Readonly<Partial<Record<ProviderQrStatus, MessageKey>>> = {
  ready: 'provider.form.authenticating',
  consumed: 'tv.shell.access.message.preparing',
  expired: 'tv.shell.access.error.pairingPollFailed',
  invalid: 'tv.shell.access.error.pairingPollFailed',
};

interface PhonePanelProps {
  readonly formType: ProviderQrFormType;
  readonly t: Translator;
  readonly onFields: (fields: Partial<ProviderDraft>) => Promise<boolean>;
  readonly onUnusableFields: () => void;
}

/** Shows a QR code. A phone that scans it can fill in the form. */
export function PhonePanel({ formType, t, onFields, onUnusableFields }: PhonePanelProps) {
  const [{ status, pairUrl, error }, setState] = useState(initialPhoneHandOffState);
  // Effect events let the running hand-off call the parent's latest callbacks. If they were
  // dependencies, a new function from the parent would stop the hand-off and start another.
  const receiveFields = useEffectEvent(onFields);
  const refuseFields = useEffectEvent(onUnusableFields);
  // Read when a hand-off starts, so that run keeps the text even if the language changes.
  const getGenericError = useEffectEvent(() => t('tv.provider.form.error.generic'));

  // The function that `startPhoneHandOff` returns is the cleanup. A new `formType` therefore stops
  // the old hand-off before the next one starts.
  useEffect(
    () =>
      startPhoneHandOff({
        formType,
        service: createTypedInputService(resolveApiBase(readTvAppConfig().apiBaseUrl)),
        // Reads the store at the time of the call, so the hand-off sees the current action and not
        // that of an earlier render.
        isBusy: () => appProvidersState.get().busyAction !== null,
        onChange: setState,
        onFields: (fields) => receiveFields(fields),
        onUnusableFields: () => refuseFields(),
        genericError: getGenericError(),
      }),
    [formType],
  );

  const summaryKey = summaryKeys[status];
  // Takes the place of the code while there is no address to draw, and otherwise stands below it.
  const failure = error && <p className="tv-note tv-note--error">{error}</p>;
  return (
    <div className="app-shell__provider-qr">
      {pairUrl ? (
        <QrCode text={pairUrl} label={t('tv.shell.access.label.qrAlt')} />
      ) : (
        <div className="app-shell__provider-qr-missing">
          {failure || <p className="tv-note">{t('tv.shell.access.message.preparing')}</p>}
        </div>
      )}
      <span>{t('provider.form.typeUsingPhone')}</span>
      {summaryKey && <span>{t(summaryKey)}</span>}
      {pairUrl && failure}
    </div>
  );
}

/** Drawn here and not by a web service, because anyone who knows the URL can fill in and send the form. */
function QrCode({ text, label }: { readonly text: string; readonly label: string }) {
  // The hand-off renders this panel again on each change, but the code is drawn anew just for
  // another address.
  const { path, size } = useMemo(() => drawQrCode(text), [text]);
  return (
    <svg viewBox={`0 0 ${size} ${size}`} role="img" aria-label={label} shapeRendering="crispEdges">
      <path d={path} />
    </svg>
  );
}
