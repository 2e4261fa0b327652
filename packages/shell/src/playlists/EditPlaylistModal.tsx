import type { Translator } from '@qelvo/i18n';
import { type Playlist, resolvePictureUrl } from '@qelvo/library';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { Direction } from '../focus/geometry';
import { shouldHandleShellBackKey } from '../keys/backRules';
import { consumeModalKeyboardEvent, getKeyCode, resolveDirectionFromKeyboard } from '../keys/keyMeanings';
import { ModalFrame } from '../modal/ModalFrame';
import { useModalKeys } from '../modal/useModalKeys';
import { IconGrid } from './IconGrid';
import { moveIconGridFocus, resolveIconGridColumns } from './iconGridMoves';
import { PlaylistPicture } from './PlaylistPicture';
import { type PlaylistIcon, resolveIconOptions } from './playlistIcons';

export type PlaylistChanges = Pick<Playlist, 'name' | 'iconUrl' | 'isSystemIcon'>;

interface EditPlaylistModalProps {
  /** The playlist to edit or, for "create", a new one that isn't stored yet. */
  readonly playlist: Playlist;
  readonly dialogKind: 'edit' | 'create';
  readonly t: Translator;
  readonly title?: string;
  readonly confirmLabel?: string;
  readonly onConfirm: (changes: PlaylistChanges) => void;
  readonly onCancel: () => void;
}

const focusableClass = 'app-shell__playlist-edit-focusable';

export function EditPlaylistModal(props: EditPlaylistModalProps) {
  const { playlist, dialogKind, t, onConfirm, onCancel } = props;
  const containerRef = useRef<HTMLDivElement>(null);
  const nameRef = useRef<HTMLInputElement>(null);
  const confirmRef = useRef<HTMLButtonElement>(null);
  const [name, setName] = useState(playlist.name);
  const [icon, setIcon] = useState<PlaylistIcon>(playlist);
  const pictureUrl = resolvePictureUrl(icon.iconUrl);
  const options = useMemo(() => resolveIconOptions(playlist.type, t), [playlist.type, t]);

  const confirm = () => {
    const { iconUrl, isSystemIcon } = icon;
    onConfirm({ name: name.trim() || playlist.name, iconUrl, isSystemIcon });
  };

  // The old name is selected, so that typing replaces it.
  useEffect(() => nameRef.current?.select(), []);

  const findAll = (selector: string) => [
    ...(containerRef.current?.querySelectorAll<HTMLElement>(selector) ?? []),
  ];

  function moveFocus(direction: Direction) {
    const focused = document.activeElement as HTMLElement;
    const cells = findAll('.app-shell__playlist-edit-option');
    const cell = cells.indexOf(focused);
    if (cell >= 0) {
      const next = moveIconGridFocus(cell, direction, {
        count: cells.length,
        columns: resolveIconGridColumns(cells),
      });
      if (next !== null) cells[next]?.focus();
      else if (direction === 'down') confirmRef.current?.focus();
      else if (direction === 'up') nameRef.current?.focus();
      return;
    }
    const controls = findAll(`.${focusableClass}`);
    const step = direction === 'left' || direction === 'up' ? -1 : 1;
    const current = controls.indexOf(focused);
    controls.at(current < 0 ? 0 : (current + step) % controls.length)?.focus();
  }

  useModalKeys({
    containerRef,
    takeFocus: () => nameRef.current?.focus(),
    onKeyDown(event, gate) {
      // While a word is being composed, as in Chinese or Japanese, the keys choose among its characters.
      if (event.isComposing) return;
      const isNaming = document.activeElement === nameRef.current;
      const keyCode = getKeyCode(event);
      const direction = resolveDirectionFromKeyboard(event);
      if (shouldHandleShellBackKey({ key: event.key, keyCode, isEditableTarget: isNaming })) onCancel();
      else if (direction) {
        const movesCaret = isNaming && name !== '' && (direction === 'left' || direction === 'right');
        if (movesCaret) return;
        moveFocus(direction);
      } else {
        const writesSpace = isNaming && event.key === ' ';
        if (!writesSpace) gate.onActivationKeyDown(event, clickFocusedButton);
        return;
      }
      consumeModalKeyboardEvent(event, true);
    },
  });

  return (
    <ModalFrame
      containerRef={containerRef}
      title={props.title ?? t('tv.browse.playlist.edit.title')}
      className="app-shell__playlist-edit-modal"
      overlayClassName={`app-shell__modal-overlay--playlist-editor app-shell__modal-overlay--playlist-${dialogKind}`}
    >
      <div className="app-shell__playlist-edit-body">
        <label className="tv-field app-shell__playlist-edit-name">
          {t('tv.browse.playlist.label.name')}
          <input
            ref={nameRef}
            className={`tv-input ${focusableClass}`}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </label>
        <IconGrid
          options={options}
          chosen={icon}
          type={playlist.type}
          focusableClass={focusableClass}
          onChoose={setIcon}
        />
        <div className="app-shell__playlist-edit-preview">
          <span>{t('tv.browse.playlist.label.preview')}</span>
          <span>
            <PlaylistPicture icon={icon} type={playlist.type}>
              {pictureUrl && <img src={pictureUrl} alt="" />}
            </PlaylistPicture>
          </span>
        </div>
      </div>
      <div className="app-shell__modal-actions">
        <button
          ref={confirmRef}
          type="button"
          className={`app-shell__modal-action app-shell__modal-action--danger ${focusableClass}`}
          onClick={confirm}
        >
          {props.confirmLabel ?? t('tv.browse.playlist.action.save')}
        </button>
        <button type="button" className={`app-shell__modal-action ${focusableClass}`} onClick={onCancel}>
          {t('tv.browse.action.cancel')}
        </button>
      </div>
    </ModalFrame>
  );
}

function clickFocusedButton() {
  if (document.activeElement instanceof HTMLButtonElement) document.activeElement.click();
}
