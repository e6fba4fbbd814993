interface Place {
  readonly x: number;
  readonly y: number;
}
/** In pixels for a millisecond. */
export interface Velocity {
  readonly vx: number;
  readonly vy: number;
}
interface Box extends Place {
  /** Where the finger came down. */
  readonly x0: number;
  readonly y0: number;
}

/** What fingers on the view mean. */
export type TouchGesture =
  | ({ readonly type: "tap"; readonly count: 1 | 2 } & Place)
  /** The finger has rested: what follows is a context menu, or a box when it moves on. */
  | ({ readonly type: "longPress" } & Place)
  | ({ readonly type: "contextMenu" } & Place)
  | ({ readonly type: "boxStart" | "boxMove" | "boxEnd" } & Box)
  | { readonly type: "boxCancel" }
  | ({ readonly type: "orbitStart" } & Place)
  | { readonly type: "orbit"; readonly dx: number; readonly dy: number }
  | ({ readonly type: "orbitEnd" } & Velocity)
  /** `cx` and `cy` are the middle between two fingers. */
  | { readonly type: "transformStart"; readonly cx: number; readonly cy: number }
  | {
      readonly type: "transform";
      readonly cx: number;
      readonly cy: number;
      readonly dx: number;
      readonly dy: number;
      /** Above 1 the fingers move apart. */
      readonly scale: number;
      /** Anticlockwise, in degrees. */
      readonly rotation: number;
    }
  | ({ readonly type: "transformEnd" } & Velocity)
  | { readonly type: "twoFingerTap" | "threeFingerTap" }
  | { readonly type: "threeFingerSwipe"; readonly direction: "left" | "right" };
