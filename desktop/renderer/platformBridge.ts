import type { PlatformBridge } from '@qelvo/shell';

export const createDesktopBridge = (): PlatformBridge => ({
  id: 'desktop',
  capabilities: {
    presentation: 'desktop',
    primaryInput: 'pointer',
    persistentSidebar: true,
    naturalTabOrder: true,
  },
  // Nothing to do here: the host is ready before the page loads, and a desktop has no remote control.
  bootstrap() {},
  registerRemoteKeys() {},
  requestAppExit: () => window.close(),
});
