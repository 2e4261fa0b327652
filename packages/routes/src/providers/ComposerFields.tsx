import type { MessageKey, Translator } from '@qelvo/i18n';
import type { HTMLInputTypeAttribute } from 'react';
import type { DraftNotes, ProviderDraft } from './draft';

type TextField = 'name' | 'url' | 'username' | 'password' | 'xtreamUrl';

interface ComposerFieldsProps {
  readonly draft: ProviderDraft;
  readonly notes: DraftNotes;
  readonly isBusy: boolean;
  readonly t: Translator;
  readonly onChange: (fields: Partial<ProviderDraft>) => void;
  readonly onChooseFile: () => void;
}

/** URLs and account names are always written from left to right, and the browser must not correct them. */
const verbatim = { dir: 'ltr', spellCheck: false, autoCapitalize: 'off', autoCorrect: 'off' } as const;

export function ComposerFields(props: ComposerFieldsProps) {
  const { draft, notes, isBusy, t, onChange, onChooseFile } = props;

  const renderField = (
    field: TextField,
    labelKey: MessageKey,
    options: {
      readonly type?: HTMLInputTypeAttribute;
      readonly isInvalid?: boolean;
      readonly isHalf?: boolean;
    },
  ) => (
    <label className={`tv-field${options.isHalf ? ' tv-field--half' : ''}`}>
      {t(labelKey)}
      <input
        className="app-shell__provider-input"
        type={options.type ?? 'text'}
        autoComplete="off"
        aria-invalid={options.isInvalid}
        value={draft[field]}
        onChange={({ target }) => onChange({ [field]: target.value })}
        {...(field !== 'name' && verbatim)}
      />
    </label>
  );

  return (
    <div className="app-shell__provider-fields">
      {renderField('name', 'provider.field.providerName', { isInvalid: notes.hasNameConflict })}
      {draft.mode === 'url' &&
        renderField('url', 'provider.field.providerUrlHint', { type: 'url', isInvalid: notes.hasInvalidUrl })}
      {draft.mode === 'xtream' && (
        <>
          {renderField('username', 'provider.field.username', { isHalf: true })}
          {renderField('password', 'provider.detail.password', { type: 'password', isHalf: true })}
          {renderField('xtreamUrl', 'provider.detail.serverurl', {
            type: 'url',
            isInvalid: notes.hasInvalidServerUrl,
          })}
        </>
      )}
      {draft.fileSource && (
        <div className="tv-field">
          {t('desktop.m3u.field.file')}
          <div className="app-shell__provider-file">
            <span className="app-shell__provider-file-name">{draft.fileSource.displayName}</span>
            <button
              type="button"
              className="app-shell__provider-action"
              disabled={isBusy}
              onClick={onChooseFile}
            >
              {t('desktop.m3u.action.change')}
            </button>
          </div>
        </div>
      )}
    </div>
  );
}
