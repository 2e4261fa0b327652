/*
 * Draws the player's back button and leaves the action to `onPress`. When `isVisible` is false,
 * the button stays in the page and only its class changes.
 */
import { TvIcon } from '@qelvo/shell';
import { fadingClass } from './fadingClass';

interface BackButtonProps {
  readonly isVisible: boolean;
  readonly onPress: () => void;
}

export const BackButton = ({ isVisible, onPress }: BackButtonProps) => (
  <button
    type="button"
    className={fadingClass('app-playback__desktop-back', isVisible)}
    data-sn-focusable="true"
    aria-label="Back to library"
    title="Back to library"
    onClick={onPress}
  >
    <TvIcon name="back" />
  </button>
);
