import type { ContentType } from '@qelvo/library';
import { memo } from 'react';
import { PlaylistPicture } from './PlaylistPicture';
import type { PlaylistIcon, PlaylistIconOption } from './playlistIcons';

interface IconGridProps {
  readonly options: readonly PlaylistIconOption[];
  readonly chosen: PlaylistIcon;
  readonly type: ContentType;
  /** The CSS class by which the dialog finds its controls. */
  readonly focusableClass: string;
  readonly onChoose: (icon: PlaylistIcon) => void;
}

/** Uses `memo`, so that hundreds of flags aren't drawn again for each letter typed in the name. */
export const IconGrid = memo(({ options, chosen, type, focusableClass, onChoose }: IconGridProps) => (
  <div className="app-shell__playlist-edit-options">
    {options.map((option) => {
      const isChosen = chosen.iconUrl === option.iconUrl && chosen.isSystemIcon === option.isSystemIcon;
      return (
        <button
          key={option.iconUrl}
          type="button"
          className={`app-shell__playlist-edit-option ${focusableClass}${isChosen ? ' app-shell__playlist-edit-option--active' : ''}`}
          aria-label={option.label}
          aria-pressed={isChosen}
          title={option.label}
          onClick={() => onChoose(option)}
        >
          <PlaylistPicture icon={option} type={type} />
        </button>
      );
    })}
  </div>
));
