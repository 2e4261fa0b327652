import type { Translator } from '@qelvo/i18n';
import type { DraftNotes } from './draft';

interface ComposerNotesProps {
  readonly notes: DraftNotes;
  readonly statusMessage: string | null;
  readonly isSubmitting: boolean;
  readonly t: Translator;
}

export function ComposerNotes({ notes, statusMessage, isSubmitting, t }: ComposerNotesProps) {
  const errors = [
    statusMessage,
    notes.hasNameConflict && t('provider.form.nameExists'),
    notes.hasInvalidUrl && t('provider.form.invalidUrl'),
    notes.hasInvalidServerUrl && t('provider.form.invalidServerUrl'),
  ];
  const hints = [
    notes.hasPanelAccount && t('provider.form.xtreamDetected'),
    isSubmitting && t('provider.form.authenticating'),
  ];
  const renderNote = (text: string | false | null, className: string) =>
    text && (
      <p key={text} className={className}>
        {text}
      </p>
    );
  return (
    <div className="app-shell__provider-notes" aria-live="polite">
      {errors.map((text) => renderNote(text, 'tv-note tv-note--error'))}
      {hints.map((text) => renderNote(text, 'tv-note'))}
    </div>
  );
}
