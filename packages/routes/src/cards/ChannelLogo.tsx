/*
 * Draws a channel's logo and always hands over the live icon as fallback, even when there is a
 * logo URL.
 */
import { type Asset, resolvePictureUrl } from '@qelvo/library';
import { TvIcon } from '@qelvo/shell';
import { ArtworkImage } from '../artwork/ArtworkImage';

export const ChannelLogo = ({ channel }: { readonly channel: Pick<Asset, 'iconUrl'> }) => (
  <ArtworkImage url={resolvePictureUrl(channel.iconUrl)} type="live" fallback={<TvIcon name="live" />} />
);
