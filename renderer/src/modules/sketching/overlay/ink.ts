import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { STROKE_SHAPE_LABELS, type StrokeShape } from "../strokes/stroke-shape.ts";

import { pathThrough } from "./screen-path.ts";

/** The stroke that is being drawn, in pixels of the view. */
export interface Ink {
  readonly path: string;
  readonly width: number;
  /** What it would become. */
  readonly shape: InkShape | null;
  /** A wiggle has changed that. */
  readonly switched: boolean;
}

interface InkShape {
  readonly path: string;
  readonly label: string;
  readonly end: Vec2;
}

/** Only for what the line tool draws segment by segment. */
export function inkShapePreview(shape: StrokeShape): InkShape | null {
  if (shape.kind === "line") {
    return { path: pathThrough([shape.a, shape.b]), label: STROKE_SHAPE_LABELS.line, end: shape.b };
  }
  if (shape.kind === "polyline") {
    const end = shape.points.at(-1) ?? [0, 0];
    return { path: pathThrough(shape.points, shape.closed), label: STROKE_SHAPE_LABELS.polyline, end };
  }
  if (shape.kind !== "arc") return null;
  const { start, end, radius, sweep } = shape;
  const arc = [radius, radius, 0, Number(Math.abs(sweep) > 180), Number(sweep > 0), ...end].join(" ");
  return { path: `${pathThrough([start])}A${arc}`, label: STROKE_SHAPE_LABELS.arc, end };
}
