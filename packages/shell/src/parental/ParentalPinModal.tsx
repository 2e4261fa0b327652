import { type ButtonHTMLAttributes, useRef, useState } from 'react';
import type { Direction } from '../focus/geometry';
import {
  consumeModalKeyboardEvent,
  getKeyCode,
  isBackKeyEvent,
  resolveDirectionFromKeyboard,
} from '../keys/keyMeanings';
import { ModalFrame } from '../modal/ModalFrame';
import { useModalKeys } from '../modal/useModalKeys';
import { addDigit, findNeighbour, resolveDigitFromKeyboard } from './keypad';
import { pinLength } from './pinHash';

const digits = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '0'];

interface ParentalPinModalProps {
  readonly title: string;
  readonly message?: string;
  readonly submitLabel: string;
  readonly cancelLabel: string;
  readonly onCancel: () => void;
  readonly onSubmit: (pin: string) => void;
}

interface KeyProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  readonly row: number;
  readonly column: number;
}

const Key = ({ row, column, className, ...button }: KeyProps) => (
  <button
    type="button"
    className={`${className} app-shell__parental-pin-focusable`}
    data-sn-focusable="true"
    data-parental-row={row}
    data-parental-col={column}
    {...button}
  />
);

/**
 * The dialog for a PIN of four digits. They are entered with the pointer, the arrow keys or the digit keys.
 */
export function ParentalPinModal(props: ParentalPinModalProps) {
  const { title, message, submitLabel, cancelLabel, onCancel, onSubmit } = props;
  const containerRef = useRef<HTMLDivElement>(null);
  const [entered, setEntered] = useState('');
  const isComplete = entered.length === pinLength;

  const enter = (digit: string) => setEntered((current) => addDigit(current, digit));
  const submit = () => {
    setEntered('');
    onSubmit(entered);
  };

  const getCells = () => {
    const keys =
      containerRef.current?.querySelectorAll<HTMLElement>('[data-parental-row]:not([disabled])') ?? [];
    return Array.from(keys, (element) => ({
      element,
      row: Number(element.dataset.parentalRow),
      column: Number(element.dataset.parentalCol),
    }));
  };
  const focusFirst = () => getCells()[0]?.element.focus();

  function moveFocus(direction: Direction) {
    const cells = getCells();
    const focused = cells.find(({ element }) => element === document.activeElement);
    if (focused) findNeighbour(cells, focused, direction)?.element.focus();
    else focusFirst();
  }

  function activate() {
    const focused = getCells().find(({ element }) => element === document.activeElement)?.element;
    // When all four digits are entered, Enter submits the PIN, even if the button of a digit has the focus.
    if (isComplete && (!focused || digits.includes(focused.textContent))) submit();
    else focused?.click();
  }

  useModalKeys({
    containerRef,
    takeFocus: focusFirst,
    onKeyDown(event, gate) {
      if (gate.onActivationKeyDown(event, activate)) return;
      const direction = resolveDirectionFromKeyboard(event);
      const digit = resolveDigitFromKeyboard(event);
      const isBackspace = event.key === 'Backspace' || getKeyCode(event) === 8;
      if (direction) moveFocus(direction);
      else if (digit) enter(digit);
      else if (!isBackspace && isBackKeyEvent(event.key, getKeyCode(event))) onCancel();
      else return;
      consumeModalKeyboardEvent(event, true);
    },
  });

  return (
    <ModalFrame
      containerRef={containerRef}
      title={title}
      message={message}
      className="app-shell__parental-pin-modal"
      overlayClassName="app-shell__modal-overlay--pin"
    >
      <div className="app-shell__parental-pin-dots" aria-hidden="true">
        {[...Array(pinLength).keys()].map((index) => (
          <span
            key={index}
            className={`app-shell__parental-pin-dot${index < entered.length ? ' app-shell__parental-pin-dot--filled' : ''}`}
          />
        ))}
      </div>
      <div className="app-shell__parental-pin-keypad">
        {digits.map((digit, index) => (
          <Key
            key={digit}
            className="app-shell__parental-pin-key"
            row={Math.floor(index / 3)}
            column={index % 3}
            onClick={() => enter(digit)}
          >
            {digit}
          </Key>
        ))}
        <Key
          className="app-shell__parental-pin-key app-shell__parental-pin-key--meta"
          row={3}
          column={1}
          onClick={() => setEntered('')}
        >
          C
        </Key>
        <Key
          className="app-shell__parental-pin-key app-shell__parental-pin-key--meta"
          row={3}
          column={2}
          onClick={() => setEntered((current) => current.slice(0, -1))}
        >
          ⌫
        </Key>
      </div>
      <div className="app-shell__modal-actions">
        <Key className="app-shell__modal-action" row={4} column={1} onClick={onCancel}>
          {cancelLabel}
        </Key>
        <Key
          className={`app-shell__modal-action${isComplete ? '' : ' app-shell__modal-action--disabled'}`}
          row={4}
          column={2}
          disabled={!isComplete}
          onClick={submit}
        >
          {submitLabel}
        </Key>
      </div>
    </ModalFrame>
  );
}
