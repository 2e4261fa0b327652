import type { PlatformBridge } from '@qelvo/shell';

export const createDesktopBridge = (): PlatformBridge => ({
  id: 'desktop',
  capabilities: {
    presentation: 'desktop',
    primaryInput: 'pointer',
    persistentSidebar: true,
    naturalTabOrder: true,
  },
  // The host has prepared everything, and a desktop has no remote to register.
  bootstrap() {},
  registerRemoteKeys() {},
  requestAppExit: () => window.close(),
});
