import { compareSpeeds, measureCurl, startLabProcess, watchMemory } from '../testing/transferSpeed';
import { startDesktopNetworkProxy } from './proxy';

export default {
  name: 'A gigabyte through the loopback proxy',
  async run() {
    const lab = await startLabProcess();
    const proxy = await startDesktopNetworkProxy();
    try {
      const url = `${lab.baseUrl}/bytes/${1024 ** 3}`;
      const proxied = `${proxy.baseUrl}?url=${encodeURIComponent(url)}`;
      await measureCurl(proxied);
      const direct = await measureCurl(url);
      const { result, growth } = await watchMemory(() => measureCurl(proxied));
      return compareSpeeds(result, direct, growth);
    } finally {
      await proxy.close();
      lab.close();
    }
  },
};
