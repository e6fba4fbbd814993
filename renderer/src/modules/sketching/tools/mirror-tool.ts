import type { SketchToolKind } from "./sketch-tool-kind.ts";

export interface MirrorTool {
  readonly kind: "mirror";
  readonly ids: readonly string[];
  /** What the next click picks. */
  readonly step: "geometry" | "axis";
}

export const mirrorTool: SketchToolKind<MirrorTool> = {
  start: (ids) => ({ kind: "mirror", ids, step: ids.length > 0 ? "axis" : "geometry" }),
  hasPendingInput: ({ ids }) => ids.length > 0,
};
