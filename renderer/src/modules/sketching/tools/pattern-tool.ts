import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { linearSketchPattern, type PatternDirection } from "#foundation/sketch-edit/copy/linear-pattern.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";

import type { SketchToolKind } from "./sketch-tool-kind.ts";

export interface PatternTool {
  readonly kind: "pattern";
  readonly mode: "linear" | "circular";
  readonly ids: readonly string[];
  /** Whether the next click picks geometry or places its copies. */
  readonly step: "geometry" | "place";
  readonly count: number;
  /** Of a circular pattern, from the first instance to the last, in degrees. */
  readonly angle: number;
  readonly directions: 1 | 2;
  /** Along the second direction. */
  readonly count2: number;
  /** Placed while the second direction is still open. */
  readonly first: PatternDirection | null;
}

export const patternTool: SketchToolKind<PatternTool> = {
  start: (ids) => ({
    kind: "pattern",
    mode: "linear",
    ids,
    step: ids.length > 0 ? "place" : "geometry",
    count: 3,
    angle: 360,
    directions: 1,
    count2: 2,
    first: null,
  }),
  hasPendingInput: ({ ids }) => ids.length > 0,
};

/** Nothing before the first direction is placed, or when the second runs along it. */
export const twoDirectionPattern = (
  sketch: Sketch,
  { ids, count, count2, first }: PatternTool,
  second: PatternDirection,
): SketchEdit | undefined =>
  first ? linearSketchPattern(sketch, ids, { ...first, count }, { ...second, count: count2 }) : undefined;
