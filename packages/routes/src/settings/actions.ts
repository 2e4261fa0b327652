/*
 * Holds the fixed data of the settings rows: icon, title and summary for each id. Rows and detail
 * views look up their texts here, and `buildActionSelector` finds a row's button in the page by
 * the same id. The texts are message keys, not finished texts, so each component translates them
 * when it renders.
 */
import type { MessageKey } from '@qelvo/i18n';
import type { IconName } from '@qelvo/shell';

export type SettingsActionId =
  'providers' | 'download-folder' | 'drive' | 'favorites-cleanup' | 'parental-pin' | 'support';

export interface SettingsAction {
  readonly icon: IconName;
  readonly titleKey: MessageKey;
  readonly summaryKey: MessageKey;
}

/**
 * The `Record` type demands an entry for every id, so a new id without one doesn't compile.
 */
export const settingsActions: Readonly<Record<SettingsActionId, SettingsAction>> = {
  providers: {
    icon: 'providers',
    titleKey: 'tv.shell.sidebar.tools.iptvProviders',
    summaryKey: 'tv.shell.settings.action.providers.summary',
  },
  'download-folder': {
    icon: 'downloads',
    titleKey: 'desktop.download.folder.title',
    summaryKey: 'desktop.download.folder.summary',
  },
  drive: {
    icon: 'cloud',
    titleKey: 'tv.shell.settings.action.drive.title',
    summaryKey: 'tv.shell.settings.action.drive.summary',
  },
  'favorites-cleanup': {
    icon: 'trash',
    titleKey: 'tv.shell.settings.action.favoritesCleanup.title',
    summaryKey: 'tv.shell.settings.action.favoritesCleanup.summary',
  },
  'parental-pin': {
    icon: 'shield',
    titleKey: 'tv.shell.settings.action.parentalPin.title',
    summaryKey: 'tv.shell.settings.action.parentalPin.summary',
  },
  support: {
    icon: 'search',
    titleKey: 'tv.shell.settings.action.support.title',
    summaryKey: 'tv.shell.settings.action.support.summary',
  },
};

/**
 * For `drive` this gives `[data-settings-action-id="drive"]`. The attribute name must match the
 * one that `ActionRow` writes. The id is inserted without escaping, so ids must not contain
 * quotes.
 */
export const buildActionSelector = (id: SettingsActionId) => `[data-settings-action-id="${id}"]`;
