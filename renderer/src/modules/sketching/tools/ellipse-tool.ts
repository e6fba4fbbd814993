import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";

import type { SketchToolKind } from "./sketch-tool-kind.ts";

export interface EllipseTool {
  readonly kind: "ellipse";
  readonly mode: "full" | "arc";
  readonly center: PlacedPoint | null;
  /** The end of the long axis. */
  readonly major: PlacedPoint | null;
  /** Half the short axis. */
  readonly minor: number | null;
  /** Where an arc starts, as the ellipse's own angle in radians. */
  readonly start: number | null;
  /** The half axes as typed; they become dimensions. */
  readonly majorValue: number | null;
  readonly minorValue: number | null;
}

export const ellipseTool: SketchToolKind<EllipseTool> = {
  start: () => ({
    kind: "ellipse",
    mode: "full",
    center: null,
    major: null,
    minor: null,
    start: null,
    majorValue: null,
    minorValue: null,
  }),
  hasPendingInput: ({ center }) => center !== null,
};
