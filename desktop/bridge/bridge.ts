/**
 * Runs in the page before the interface starts. The interface can call the app's main process only through
 * the object that is made here.
 */
import { contextBridge, ipcRenderer } from 'electron';
import {
  type BridgeOperation,
  bridgeChannel,
  bridgeGlobalName,
  bridgeOperations,
  type DesktopBridge,
  downloadsChangedChannel,
  mpvEventChannel,
  proxyArgumentPrefix,
} from './contract';

const proxyBaseUrl =
  process.argv
    .find((argument) => argument.startsWith(proxyArgumentPrefix))
    ?.slice(proxyArgumentPrefix.length) ?? '';

function proxyUrl(rawUrl: string) {
  if (!/^https?:$/.test(readProtocol(rawUrl))) return rawUrl;
  const url = new URL(proxyBaseUrl);
  url.searchParams.set('url', rawUrl);
  return url.href;
}

function readProtocol(rawUrl: string) {
  try {
    return new URL(rawUrl).protocol;
  } catch {
    return '';
  }
}

const invoke = (operation: BridgeOperation) => (input?: unknown) =>
  ipcRenderer.invoke(bridgeChannel(operation), input);

const subscribe =
  (channel: string) =>
  <Value>(listener: (value: Value) => void) => {
    const handle = (_event: unknown, value: Value) => listener(value);
    ipcRenderer.on(channel, handle);
    return () => {
      ipcRenderer.removeListener(channel, handle);
    };
  };

const operations = Object.fromEntries(bridgeOperations.map((name) => [name, invoke(name)])) as Pick<
  DesktopBridge,
  BridgeOperation
>;

const bridge: DesktopBridge = {
  // QELVO_PAGE_PLATFORM=win32 or darwin shows the interface as it is on that system.
  platform: process.env.QELVO_PAGE_PLATFORM ?? process.platform,
  proxyUrl,
  ...operations,
  onMpvEvent: subscribe(mpvEventChannel),
  onDownloadsChanged: subscribe(downloadsChangedChannel),
};

contextBridge.exposeInMainWorld(bridgeGlobalName, bridge);
