import type { ComponentType } from 'react';
import type { RevealCard } from '../../focus/reveal';

export interface CardRecord {
  readonly id: string;
}

export interface CardContentProps<T> {
  readonly record: T;
  readonly isNearView: boolean;
  /** True if the card is checked. Null unless the person is selecting several cards. */
  readonly isChosen: boolean | null;
}

/** How one kind of list differs from the others. Must be a constant: a new object draws all cards again. */
export interface CardKind<T> {
  readonly listClass: string;
  readonly cardClass: string;
  /** Added to the card that had the focus last. */
  readonly selectedClass: string;
  readonly Content: ComponentType<CardContentProps<T>>;
  readonly dragType: string;
  /** How many pixels above and below the view count as near. */
  readonly nearMargin: number;
  /** `nearEnd` is called when fewer pixels than this are left to scroll. */
  readonly endDistance: number;
  readonly reveal: RevealCard;
}

/** What a list reports to the component that uses it. */
export interface CardEvents {
  focus(id: string, row: number): void;
  /**
   * Called before `activate`, on a click or when Enter is pressed. Returns true if the card must not open,
   * because an edit mode has used the press.
   */
  claimsActivation(id: string): boolean;
  /** Called after a click, or when Enter is released after a short press. */
  activate(id: string): void;
  /** Opens the card's menu: after a right click, a click on "•••", or a long press of Enter. */
  menu(id: string): void;
  /** Called with the card's id when a drag begins, and with null when it ends, with or without a drop. */
  pick(id: string | null): void;
  drop(id: string): void;
  /** Called when the left arrow key is pressed. */
  leave(): void;
  nearEnd?(): void;
  visible?(ids: readonly string[]): void;
  hover?(id: string | null): void;
}

/** A part of the list: the index of its first card, and the index after its last card. */
export interface RowRange {
  readonly start: number;
  readonly end: number;
}
