import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";

/** What lies under the pointer; of a text, the text itself. */
export interface SketchHit {
  readonly kind: "point" | "curve";
  readonly id: string;
}

export type SketchToolEvent =
  | {
      readonly type: "click";
      readonly snap: PlacedPoint;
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
      readonly snap: PlacedPoint;
    }
  | { readonly type: "finish" };
