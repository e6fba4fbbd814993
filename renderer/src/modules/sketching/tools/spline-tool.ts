/*
 * Collects clicked points for a spline and turns them into one sketch edit when the input ends. A
 * click away from both ends of the list adds a point; a click on the first or last point, or an
 * event that is neither click nor value, hands the points to finishedSpline and empties the list.
 * The preview takes the same path on an empty sketch, so what is drawn while pointing comes from
 * the code that builds the final curve.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { EMPTY_SKETCH, type Sketch, type SplineEntity } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { curvesAddedBy } from "#foundation/sketch-edit/shapes/added-curves.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import { addSplineToComposer } from "#foundation/sketch-edit/shapes/spline.ts";
import type { PlacedPoint, SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";

import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { toolModes } from "./tool-modes.ts";

export interface SplineTool {
  readonly kind: "spline";
  /** Whether the curve passes through the clicked points or is drawn towards them. */
  readonly mode: SplineEntity["mode"];
  readonly points: readonly PlacedPoint[];
}

export const splineTool: SketchToolKind<SplineTool> = {
  label: "Spline",
  command: {
    id: "sketch.spline",
    shortcut: "I",
    keywords: ["curve", "bezier", "freeform", "fit point", "control point"],
    draws: true,
  },
  place: "shapes",
  start: () => ({ kind: "spline", mode: "fit", points: [] }),
  kept: ({ mode }) => ({ mode }),
  hasPendingInput: ({ points }) => points.length > 0,
  anchor: (_sketch, { points }) => points.at(-1),
  ...toolModes<SplineTool>({
    label: "Mode",
    ariaLabel: "Spline mode",
    names: { fit: "Fit points", control: "Control points" },
    cleared: { points: [] },
  }),

  step(sketch, tool, event, { construction }) {
    // Typed values leave the tool as it is; without this they would fall through and end the
    // spline.
    if (event.type === "value") return { tool };
    if (event.type === "click" && !endsAt(tool, event.snap)) {
      return { tool: { ...tool, points: [...tool.points, event.snap] } };
    }
    // The click that ends the spline isn't added as a point. It is passed on so that
    // finishedSpline can tell a click on the first point, which closes the curve, from one on the
    // last, which leaves it open.
    const edit = finishedSpline(sketch, tool, event.type === "click" ? event.snap : undefined, construction);
    return { tool: { ...tool, points: [] }, edit };
  },

  preview(_sketch, tool, { snap }) {
    // Over an end the pointer adds no point, just as a click there wouldn't.
    const drawn = endsAt(tool, snap) ? tool.points : [...tool.points, snap];
    const points = drawn.map(({ pos }) => pos);
    // The points go in by position alone, as the empty sketch has no points that their ids could
    // refer to.
    const edit = finishedSpline(EMPTY_SKETCH, { ...tool, points: points.map((pos) => ({ pos })) }, snap);
    const curves = curvesAddedBy(EMPTY_SKETCH, edit);
    // In control mode the polygon through the control points is drawn along with the curve.
    return { curves: edit && tool.mode === "control" ? [...curves, points] : curves, points };
  },

  prompt({ mode, points }) {
    if (points.length === 0) return "Click the first point.";
    return mode === "fit" ? "Click points the curve passes through." : "Click control points.";
  },
  hint: () => "Enter, double-click or the first point ends the spline.",
};

const isAt = (a: PlacedPoint | undefined, b: PlacedPoint | undefined): boolean =>
  a !== undefined && b !== undefined && dist2(a.pos, b.pos) < MIN_SKETCH_SIZE;

const endsAt = ({ points }: SplineTool, click: PlacedPoint): boolean =>
  isAt(points[0], click) || isAt(points.at(-1), click);

/** Closed when the last click was on its first point. */
function finishedSpline(
  sketch: Sketch,
  { mode, points }: SplineTool,
  lastClick: PlacedPoint | undefined,
  construction = false,
): SketchEdit | undefined {
  const [first, ...others] = points;
  // With fewer than two points there is no edit, so ending after one click just drops that point.
  if (!first || others.length === 0) return undefined;
  const composer = new SketchComposer(sketch);
  // Made once and used at both ends, so a closed spline starts and finishes on the same point id.
  const start = { pos: first.pos, pointId: composer.pointFor(first) };
  const places = isAt(first, lastClick) ? [start, ...others, start] : [start, ...others];
  return composer.result([addSplineToComposer(composer, places, mode, construction)]);
}
