import type { PlaybackOverlayProps, SettingsRouteProps } from '@qelvo/shell';
import { useEffect } from 'react';
import { ComingPage } from './ComingPage';

export const SettingsRoute = ({ t }: SettingsRouteProps) => (
  <ComingPage icon="settings" title={t('tv.shell.sidebar.tools.globalSettings')} t={t} />
);

/** Nothing can play without a player, so whatever was started ends at once. */
export function PlaybackOverlay({ onClose }: PlaybackOverlayProps) {
  useEffect(onClose, [onClose]);
  return null;
}
