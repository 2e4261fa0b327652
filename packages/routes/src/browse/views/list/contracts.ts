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

/** What sets one kind of list apart from the others. Each kind is a constant. */
export interface CardKind<T> {
  readonly listClass: string;
  readonly cardClass: string;
  /** Added to the card that the person was last on. */
  readonly selectedClass: string;
  readonly Content: ComponentType<CardContentProps<T>>;
  readonly dragType: string;
  /** How many pixels above and below the view count as near. */
  readonly nearMargin: number;
  /** With fewer pixels than these left to scroll, the end is near. */
  readonly endDistance: number;
  readonly reveal: RevealCard;
}

/** What a list tells its owner. */
export interface CardEvents {
  focus(id: string, row: number): void;
  /** Asked first, at a click and when Enter goes down. True: an edit mode has taken it, and nothing follows. */
  claimsActivation(id: string): boolean;
  /** A click, or the end of a short press. */
  activate(id: string): void;
  /** A right click, the card's trigger, or a long press: a remote has no other way to it. */
  menu(id: string): void;
  /** A drag begins; with null it has ended, dropped or not. */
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
