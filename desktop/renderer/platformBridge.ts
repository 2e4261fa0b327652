import type { PlatformBridge } from '@qelvo/shell';

export const createDesktopBridge = (): PlatformBridge => ({
  id: 'desktop',
  capabilities: {
    presentation: 'desktop',
    primaryInput: 'pointer',
    persistentSidebar: true,
    naturalTabOrder: true,
  },
  // These two do nothing: a desktop app is ready before its page loads, and has no remote control.
  bootstrap() {},
  registerRemoteKeys() {},
  requestAppExit: () => window.close(),
});
