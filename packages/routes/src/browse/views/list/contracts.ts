import type { ComponentType } from 'react';
import type { RevealCard } from '../../focus/reveal';

export interface CardRecord {
  readonly id: string;
}

export interface CardContentProps<T> {
  readonly record: T;
  readonly isNearView: boolean;
  /** Null outside the batch mode. */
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
  /** Called first, at a click or when Enter goes down. True when an edit mode has handled the event. */
  claimsActivation(id: string): boolean;
  /** A click, or the end of a short press. */
  activate(id: string): void;
  /** Opens the card's menu: after a right click, a click on "•••", or a long press of Enter. */
  menu(id: string): void;
  /** Called with the card's id when a drag begins, and with null when it ends, with or without a drop. */
  pick(id: string | null): void;
  drop(id: string): void;
  /** The left arrow was pressed. */
  leave(): void;
  nearEnd?(): void;
  visible?(ids: readonly string[]): void;
  hover?(id: string | null): void;
}

/** From `start` up to, but without, `end`. */
export interface RowRange {
  readonly start: number;
  readonly end: number;
}
