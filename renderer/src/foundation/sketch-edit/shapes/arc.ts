import { angleOf } from "#foundation/basics/math/direction.ts";
import { add2, cross2, dist2, dot2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { circleThrough3 } from "#foundation/geometry/curves/circle-through-3.ts";
import { FULL_TURN, normalizeAngle, type ArcCurve } from "#foundation/geometry/curves/curve.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { pointOf, type LineEntity, type Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "../composer.ts";
import { leftNormal } from "../left-normal.ts";
import type { PlacedPoint } from "../sketch-edit.ts";
import { sketchIndex } from "../sketch-index.ts";

import { pointerOffset } from "./pointer-offset.ts";
import { MIN_SKETCH_SIZE } from "./smallest-size.ts";

const MIN_BULGE = 0.01;
/** Drawn as an arc, a whole circle stays a little short of closing. */
const OPEN_TURN = FULL_TURN - 1e-9;

/** Whether the way from a over b to c doesn't turn right. */
export const isCounterClockwise = (a: Vec2, b: Vec2, c: Vec2): boolean => cross2(sub2(b, a), sub2(c, a)) >= 0;

/** The middle of an arc over a chord: level with the pointer, or at a typed height on its side. */
export function arcBulgePoint(a: Vec2, b: Vec2, pointer: Vec2, height?: number): Vec2 | undefined {
  const bulge = pointerOffset(a, b, pointer, height);
  if (dist2(a, b) < MIN_SKETCH_SIZE || Math.abs(bulge) < MIN_BULGE) return undefined;
  return add2(mixPoints(a, b, 0.5), scale2(leftNormal(normalize2(sub2(b, a))), bulge));
}

/** The arc that leaves a point in a direction and ends in another; nothing when that lies straight ahead. */
export function tangentArcCentre(
  start: Vec2,
  tangent: Vec2,
  end: Vec2,
): { readonly center: Vec2; readonly ccw: boolean } | undefined {
  const normal = leftNormal(normalize2(tangent));
  const back = sub2(start, end);
  const height = 2 * dot2(normal, back);
  if (Math.abs(height) < 1e-9) return undefined;
  const radius = -dot2(back, back) / height;
  return { center: add2(start, scale2(normal, radius)), ccw: radius > 0 };
}

/** Counter-clockwise from a point to the direction of another. */
export function arcPreview(c: Vec2, start: Vec2, end: Vec2): ArcCurve {
  const a0 = angleOf(sub2(start, c));
  const sweep = normalizeAngle(angleOf(sub2(end, c)) - a0);
  return { kind: "arc", c, r: dist2(c, start), a0, sweep: sweep > 0 ? Math.min(sweep, OPEN_TURN) : OPEN_TURN };
}

/** Nothing for positions in a line. */
export function arcThroughThree(
  composer: SketchComposer,
  from: PlacedPoint,
  through: Vec2,
  to: PlacedPoint,
  construction = false,
): string | undefined {
  const circle = circleThrough3(from.pos, through, to.pos);
  if (!circle) return undefined;
  const start = composer.pointFor(from);
  const end = composer.pointFor(to);
  const center = composer.addPoint(circle.c);
  return isCounterClockwise(from.pos, through, to.pos)
    ? composer.addArc(center, start, end, construction)
    : composer.addArc(center, end, start, construction);
}

/** An arc that runs on from the end of a line. */
export function addTangentArc(
  composer: SketchComposer,
  line: LineEntity,
  startId: string,
  to: PlacedPoint,
  construction = false,
): string | undefined {
  const start = pointOf(composer.entities.byId, startId);
  const before = pointOf(composer.entities.byId, line.a === startId ? line.b : line.a);
  const circle = start && before && tangentArcCentre(start, sub2(start, before), to.pos);
  if (!circle || dist2(start, to.pos) < MIN_SKETCH_SIZE) return undefined;
  const end = composer.pointFor(to);
  const center = composer.addPoint(circle.center);
  const arc = circle.ccw
    ? composer.addArc(center, startId, end, construction)
    : composer.addArc(center, end, startId, construction);
  composer.constrain("tangent", [line.id, arc], true);
  return arc;
}

/** The line that ends at the point, when no other line or arc does: an arc drawn from there runs on from it. */
export function singleLineAt(sketch: Sketch, pointId: string): LineEntity | undefined {
  const ending = sketchIndex(sketch)
    .curvesAt(pointId)
    .filter((curve) => (curve.kind === "line" || curve.kind === "arc") && entityEndpoints(curve)?.includes(pointId));
  const [only] = ending;
  return ending.length === 1 && only?.kind === "line" ? only : undefined;
}
