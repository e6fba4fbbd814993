import { add2, normalize2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Curve2D, LineCurve } from "#foundation/geometry/curves/curve.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

/**
 * The plane square to a straight edge at its middle, as one of its faces sees it: the first coordinate runs out of that
 * face, the second across it, away from the edge.
 */
export interface SectionFrame {
  readonly origin: Vec3;
  readonly out: Vec3;
  readonly across: Vec3;
  /** The direction of the edge. */
  readonly along: Vec3;
}

const PARALLEL = 1e-6;
/** What rounding may make of a distance that is none. */
export const NOISE = 1e-9;
/** Half the length, in millimetres, of lines that stand for endless ones. */
const FAR = 1e5;

export function toSection({ origin, out, across }: SectionFrame, point: Vec3): Vec2 {
  const offset = vecSub(point, origin);
  return [vecDot(offset, out), vecDot(offset, across)];
}

export const fromSection = ({ origin, out, across }: SectionFrame, [x, y]: Vec2): Vec3 =>
  vecAdd(origin, vecAdd(vecScale(out, x), vecScale(across, y)));

/** The whole line through the point, square to the normal. */
export const lineThrough = (point: Vec2, normal: Vec2): LineCurve => {
  const [x, y] = normalize2(normal);
  return { kind: "line", a: add2(point, [-y * FAR, x * FAR]), b: add2(point, [y * FAR, -x * FAR]) };
};

export const wholeCircle = (centre: Vec2, radius: number): Curve2D => ({
  kind: "arc",
  c: centre,
  r: radius,
  a0: 0,
  sweep: FULL_TURN,
});

export const meetings = (first: Curve2D, second: Curve2D): readonly Vec2[] =>
  intersectCurves(first, second).map(({ point }) => point);

/**
 * How the other face of the edge looks in that plane, moved into the material by the depth; null for one that looks
 * different in the next plane, or that is not so deep.
 */
export function sectionOfFace(frame: SectionFrame, { id }: Pick<FaceGeometry, "id">, depth = 0): Curve2D | null {
  if (id.type === "plane") {
    const normal = normalize2([vecDot(id.normal, frame.out), vecDot(id.normal, frame.across)]);
    return lineThrough(scale2(normal, -depth), normal);
  }
  if (id.type !== "cylinder" || 1 - Math.abs(vecDot(id.axis, frame.along)) > PARALLEL) return null;
  const radius = id.convex ? id.radius - depth : id.radius + depth;
  return radius > 0 ? wholeCircle(toSection(frame, id.point), radius) : null;
}

/** How far from the edge a ball inside the body that touches both faces touches the frame's own; null without one. */
export function contactDistance(frame: SectionFrame, other: Pick<FaceGeometry, "id">, radius: number): number | null {
  const centres = sectionOfFace(frame, other, radius);
  const distances = centres ? meetings(centres, lineThrough([-radius, 0], [1, 0])).map(([, across]) => across) : [];
  const ahead = distances.filter((distance) => distance >= -NOISE);
  return ahead.length > 0 ? Math.min(...ahead) : null;
}
