/*
 * Shows the opened playlist's items as live channel rows.
 */
import { ItemList } from './ItemList';
import { channelRows } from './itemCards';

export const LiveChannelView = () => <ItemList kind={channelRows} />;
