import { useRef, useState } from 'react';
import { createProviderDraft, type ProviderDraft, type ProviderDraftMode } from './draft';
import type { ProviderActions } from './providerActions';

/** The dialog that is open. "composer" adds a provider, "detail" shows the selected provider. */
type ProviderOverlayState =
  | { readonly kind: 'composer'; readonly formId: number; readonly draft: ProviderDraft }
  | { readonly kind: 'detail' }
  | { readonly kind: 'deleteConfirm'; readonly providerId: string };

/** Only one dialog is open at a time. A new dialog doesn't show the error of the previous one. */
export function useProviderOverlays(actions: ProviderActions, mayAdd: () => Promise<boolean>) {
  const [overlay, setOverlay] = useState<ProviderOverlayState | null>(null);
  const formCount = useRef(0);
  const draft = overlay?.kind === 'composer' ? overlay.draft : null;

  function show(next: ProviderOverlayState | null) {
    actions.clearStatusMessage();
    setOverlay(next);
  }

  function showNewForm(firstDraft: ProviderDraft) {
    discardFile();
    formCount.current += 1;
    show({ kind: 'composer', formId: formCount.current, draft: firstDraft });
  }

  function discardFile() {
    if (draft) actions.discardDraftFileSource(draft);
  }

  async function openFileComposer() {
    const chosen = await actions.chooseFile();
    if (chosen) showNewForm(chosen);
  }

  return {
    overlay,

    closeOverlay() {
      discardFile();
      show(null);
    },

    /** Opens an empty form. For an M3U file, the person first has to choose the file. */
    openComposer(mode: ProviderDraftMode) {
      if (mode === 'file') return void openFileComposer();
      showNewForm(createProviderDraft(mode));
    },

    openDetail(providerId: string) {
      actions.selectProvider(providerId);
      show({ kind: 'detail' });
    },

    openDeleteConfirm: (providerId: string) => show({ kind: 'deleteConfirm', providerId }),

    changeDraft: (changed: ProviderDraft) =>
      show({ kind: 'composer', formId: formCount.current, draft: changed }),

    async submitDraft(submitted: ProviderDraft) {
      const formId = formCount.current;
      if (!(await mayAdd())) return false;
      const isAdded = await actions.submitProviderDraft(submitted);
      if (!isAdded) return false;
      // The person may have opened another form during the import. That form must stay open.
      setOverlay((current) => (current?.kind === 'composer' && current.formId === formId ? null : current));
      return true;
    },
  };
}

export type ProviderOverlays = ReturnType<typeof useProviderOverlays>;
