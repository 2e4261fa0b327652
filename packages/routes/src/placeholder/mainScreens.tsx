/*
 * Shows the settings page as a `ComingPage` and uses only `t` from its props.
 */
import type { SettingsRouteProps } from '@qelvo/shell';
import { ComingPage } from './ComingPage';

export const SettingsRoute = ({ t }: SettingsRouteProps) => (
  <ComingPage icon="settings" title={t('tv.shell.sidebar.tools.globalSettings')} t={t} />
);
