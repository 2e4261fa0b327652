import { type Asset, resolvePictureUrl } from '@qelvo/library';
import { TvIcon } from '@qelvo/shell';
import { useState } from 'react';

export function ChannelLogo({ channel }: { readonly channel: Pick<Asset, 'iconUrl'> }) {
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  const url = resolvePictureUrl(channel.iconUrl);
  if (!url || url === failedUrl) return <TvIcon name="live" />;
  return (
    <img
      src={url}
      alt=""
      loading="lazy"
      decoding="async"
      draggable={false}
      onError={() => setFailedUrl(url)}
    />
  );
}
