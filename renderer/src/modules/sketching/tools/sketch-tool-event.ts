import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SketchSnap } from "../snapping/sketch-snap.ts";

/** What lies under the pointer; of a text, the text itself. */
export interface SketchHit {
  readonly kind: "point" | "curve";
  readonly id: string;
}

/** What a tool reads of a snap. */
export type ToolSnap = Omit<SketchSnap, "hints" | "guides">;

export type SketchToolEvent =
  | {
      readonly type: "click";
      readonly snap: ToolSnap;
      readonly hit: SketchHit | null;
      /** Where the pointer is, whatever it caught. */
      readonly raw: Vec2;
    }
  | {
      readonly type: "value";
      /** The typed quantity, as the preview's chip names it. */
      readonly field: string;
      /** In millimetres or degrees, or a number of instances. */
      readonly value: number;
      /** Gives the quantity its direction or side. */
      readonly snap: ToolSnap;
    }
  | { readonly type: "finish" };
