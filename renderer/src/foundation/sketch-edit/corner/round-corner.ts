/*
 * Turns a corner, a size and a mode into a sketch edit, or into a reason why there is none. The
 * corner is analysed first, then the fillet or chamfer is worked out as plain geometry, and only
 * if that succeeds does a composer cut the sides and add the new curve with its constraints and
 * one dimension. When nothing fits, the same geometry functions are tried with other sizes to tell
 * the user the limit.
 */
import { cross2, sub2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { addComposerDimension, SketchComposer } from "../composer.ts";
import type { EditRefusal, SketchEdit } from "../sketch-edit.ts";

import { analyseSketchCorner, type SketchCorner } from "./analyse-corner.ts";
import { chamferGeometry } from "./chamfer-geometry.ts";
import { cutSides } from "./cut-sides.ts";
import { filletGeometry } from "./fillet-geometry.ts";
import { maxCornerSize } from "./max-size.ts";

/**
 * The names also appear in the message shown when no size fits.
 */
export type CornerMode = "fillet" | "chamfer";

/**
 * Rounds a corner with an arc of that radius, or bevels it with a line whose ends are that far from the corner. New
 * curves are construction lines where both sides are.
 */
export function roundSketchCorner(
  sketch: Sketch,
  pointId: string,
  size: number,
  mode: CornerMode,
): SketchEdit | EditRefusal {
  const corner = analyseSketchCorner(sketch, pointId);
  if ("reason" in corner) return corner;
  // Written as a negation so that NaN is refused too.
  if (!(size > 0)) return { reason: "Enter a size above 0." };
  const edit = mode === "fillet" ? filletCorner(sketch, corner, size) : chamferCorner(sketch, corner, size);
  return edit ?? { reason: sizeProblem(corner, mode) };
}

function filletCorner(sketch: Sketch, corner: SketchCorner, radius: number): SketchEdit | undefined {
  const fillet = filletGeometry(corner, radius);
  if (!fillet) return undefined;
  const composer = new SketchComposer(sketch);
  const [first, second] = cutSides(composer, corner, fillet.cuts);
  const center = composer.addPoint(fillet.center);
  const [start, end] = fillet.cuts.map(({ point }) => sub2(point, fillet.center));
  // The arc has to run counterclockwise from its first end to its second. With sides along x and y
  // from the origin and a radius of 2, the centre is (2, 2) and the cuts are (2, 0) and (0, 2).
  // Seen from the centre they are (0, -2) and (-2, 0), with a cross product of -4, so the arc
  // starts at the second cut.
  const runsForward = start && end && cross2(start, end) > 0;
  const arc = runsForward
    ? composer.addArc(center, first, second, isConstruction(corner))
    : composer.addArc(center, second, first, isConstruction(corner));
  for (const { entity } of corner.sides) composer.constrain("tangent", [entity.id, arc]);
  addComposerDimension(composer, "radius", [arc], radius);
  return composer.result([arc]);
}

function chamferCorner(sketch: Sketch, corner: SketchCorner, size: number): SketchEdit | undefined {
  const cuts = chamferGeometry(corner, size);
  if (!cuts) return undefined;
  const composer = new SketchComposer(sketch);
  const ends = cutSides(composer, corner, cuts);
  const line = composer.addLine(...ends, isConstruction(corner));
  // These run from the kept corner point to the ends of the bevel. Being equal, they need just one
  // distance between them to set both.
  const [first, second] = [
    composer.addLine(corner.pointId, ends[0], true),
    composer.addLine(corner.pointId, ends[1], true),
  ];
  composer.constrain("equal", [first, second]);
  addComposerDimension(composer, "distance", [first], size);
  return composer.result([line]);
}

const isConstruction = ({ sides }: SketchCorner): boolean => sides.every(({ entity }) => entity.construction);

function sizeProblem(corner: SketchCorner, mode: CornerMode): string {
  const geometry = mode === "fillet" ? filletGeometry : chamferGeometry;
  // Uses the same test that decided on the edit, so the limit shown agrees with what is accepted,
  // up to rounding.
  const max = maxCornerSize(corner, (size) => geometry(corner, size) !== undefined);
  return max > 0
    ? `Too large for this corner (at most ${Math.round(max * 100) / 100} mm).`
    : `No ${mode} fits this corner.`;
}
