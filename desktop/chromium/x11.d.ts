// The x11 package has no types. Only the parts that Qelvo uses are declared here.
declare module 'x11' {
  import type { EventEmitter } from 'node:events';

  // `result` is typed as present even if there is an error, so `error` has to be checked first.
  type Answer<T> = (error: Error | null, result: T) => void;

  // One type covers all events, and `name` tells them apart. Fields that only some events have are
  // optional and need a check, as in `passOnWindowChanges`.
  interface XEvent {
    readonly name: string;
    readonly wid: number;
    readonly atom?: number;
    readonly mode?: number;
    readonly detail?: number;
    /** Only in a "DamageNotify" event. */
    readonly damage?: number;
    readonly drawable?: number;
  }

  interface XClient extends EventEmitter {
    readonly atoms: Record<string, number>;
    /**
     * Only reserves a number. Nothing exists under it until a request such as `CreateWindow` uses
     * it.
     */
    AllocID(): number;
    /**
     * The position is relative to the parent. A 0 for depth, class or visual takes the parent's.
     */
    CreateWindow(
      wid: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      borderWidth: number,
      depth: number,
      windowClass: number,
      visual: number,
      values: { backgroundPixel?: number; overrideRedirect?: boolean; eventMask?: number },
    ): void;
    /**
     * Replaces this client's whole event mask for the window, so the bits to keep must be given
     * again.
     */
    ChangeWindowAttributes(wid: number, values: { eventMask: number }): void;
    /**
     * Inner windows go with it, so `createVideoWindow` destroys only the outer one.
     */
    DestroyWindow(wid: number): void;
    MapWindow(wid: number): void;
    UnmapWindow(wid: number): void;
    /**
     * Values left out stay as they are. `sibling` is valid only together with `stackMode`.
     */
    ConfigureWindow(
      wid: number,
      options: {
        x?: number;
        y?: number;
        width?: number;
        height?: number;
        sibling?: number;
        stackMode?: number;
      },
    ): void;
    GetGeometry(wid: number, answer: Answer<{ width: number; height: number }>): void;
    /**
     * For a window at (100, 50) on the root, its point (0, 0) becomes `destX` 100 and `destY` 50
     * there.
     */
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      answer: Answer<{ destX: number; destY: number }>,
    ): void;
    /**
     * `children` are in stacking order, the bottom one first.
     */
    QueryTree(wid: number, answer: Answer<{ root: number; parent: number; children: number[] }>): void;
    /**
     * Answers 0 if `onlyIfExists` is set and nobody has used the name yet.
     */
    InternAtom(onlyIfExists: boolean, name: string, answer: Answer<number>): void;
    GetInputFocus(answer: Answer<{ focus: number }>): void;
    GetSelectionOwner(selection: number, answer: Answer<number>): void;
    ChangeProperty(
      mode: number,
      wid: number,
      name: number,
      type: number,
      format: number,
      data: Buffer | string | number[],
    ): void;
    /**
     * `offset` and `length` count units of 4 bytes: a length of 2 reads up to 8 bytes.
     */
    GetProperty(
      remove: number,
      wid: number,
      name: number,
      type: number,
      offset: number,
      length: number,
      answer: Answer<{ type: number; data: Buffer }>,
    ): void;
    SendClientMessage(
      destination: number,
      wid: number,
      type: number,
      format: number,
      data: number[],
      eventMask?: number,
    ): void;
    require(name: 'damage', answer: Answer<Damage>): void;
    require(name: 'screen-saver', answer: Answer<ScreenSaver>): void;
    require(name: 'shape', answer: Answer<Shape>): void;
    close(): void;
  }

  interface Damage {
    readonly ReportLevel: { readonly NonEmpty: number };
    Create(id: number, window: number, level: number): void;
    /**
     * A 0 for both regions clears all the damage. With `NonEmpty`, the next change is reported
     * only after that.
     */
    Subtract(id: number, repaired: number, removed: number): void;
    Destroy(id: number): void;
  }

  interface Shape {
    readonly Kind: { readonly Bounding: number };
    Offset(kind: number, window: number, x: number, y: number): void;
  }

  interface ScreenSaver {
    Suspend(isSuspended: boolean): void;
  }

  interface XDisplay {
    readonly client: XClient;
    readonly screen: readonly {
      readonly root: number;
      readonly pixel_width: number;
      readonly pixel_height: number;
    }[];
  }

  const x11: {
    createClient(answer: Answer<XDisplay>): void;
    readonly eventMask: Readonly<Record<string, number>>;
  };
  export default x11;
  export type { Damage, ScreenSaver, Shape, XClient, XDisplay, XEvent };
}
