import { createDesktopPlaybackAdapter } from '@qelvo/playback';
import { AppShell } from '@qelvo/shell';
import { createRoot } from 'react-dom/client';
import { createDesktopDownloadsClient, createDesktopM3uFilesClient } from './bridgeClients';
import { DesktopWindowChrome } from './DesktopWindowChrome';
import { createDesktopBridge } from './platformBridge';
import { screens } from './screens';

document.documentElement.classList.add('qelvo-desktop-document');
document.body.classList.add('qelvo-desktop-body');

const rootElement = document.getElementById('root');
if (!rootElement) throw new Error('Root element not found.');

const bridge = createDesktopBridge();
const playbackAdapter = createDesktopPlaybackAdapter();
const desktopDownloads = createDesktopDownloadsClient();
const desktopM3uFiles = createDesktopM3uFilesClient();

createRoot(rootElement, {
  // `ErrorBoundary` logs these errors. React would log them too, but with the passwords in their URLs.
  onCaughtError: () => {},
}).render(
  <>
    <AppShell
      bridge={bridge}
      playbackAdapter={playbackAdapter}
      desktopDownloads={desktopDownloads}
      desktopM3uFiles={desktopM3uFiles}
      screens={screens}
    />
    {/* Must come after `AppShell`: where two drag regions overlap, the later element wins. */}
    <DesktopWindowChrome />
  </>,
);
