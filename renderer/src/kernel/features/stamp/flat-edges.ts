import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, cross2, dist2, dot2, length2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { clamp01 } from "#foundation/geometry/curves/parameter-range.ts";

/** An edge of a planar face, seen from above. */
export type FlatEdge =
  /** It may run anywhere. */
  | { readonly kind: "unknown" }
  /** Neither straight nor round. */
  | { readonly kind: "bow"; readonly a: Vec2; readonly b: Vec2; readonly length: number }
  | { readonly kind: "line"; readonly a: Vec2; readonly b: Vec2 }
  | {
      readonly kind: "arc";
      readonly center: Vec2;
      readonly radius: number;
      /** From the centre to the middle of the arc, of length 1. */
      readonly middle: Vec2;
      /** To both sides of the middle, in radians. */
      readonly halfAngle: number;
    };

/** Lengths of free-form curves are right to a few digits. */
const LENGTH_NOISE = 1.001;

/** How far the point is from the edge, at least. */
export function distanceToEdge(edge: FlatEdge, point: Vec2): number {
  if (edge.kind === "unknown") return 0;
  // From one end over the place that is nearest to the point, and on to the other end, it is no further than along the edge.
  if (edge.kind === "bow") return (dist2(point, edge.a) + dist2(point, edge.b) - LENGTH_NOISE * edge.length) / 2;
  if (edge.kind === "line") {
    const along = sub2(edge.b, edge.a);
    const t = dot2(sub2(point, edge.a), along) / (dot2(along, along) || 1);
    const foot: Vec2 = [edge.a[0] + along[0] * clamp01(t), edge.a[1] + along[1] * clamp01(t)];
    return dist2(point, foot);
  }
  const { center, radius, middle, halfAngle } = edge;
  const from = sub2(point, center);
  if (angleBetween(middle, from) <= halfAngle) return Math.abs(length2(from) - radius);
  return Math.min(
    ...[-halfAngle, halfAngle].map((angle) => dist2(point, add2(center, scale2(rotate2(middle, angle), radius)))),
  );
}

const angleBetween = (a: Vec2, b: Vec2): number => Math.atan2(Math.abs(cross2(a, b)), dot2(a, b));

/** Whether the point lies within the closed outlines that the edges make up, and in none of their holes; it must be away from all edges. */
export const isWithin = (edges: readonly FlatEdge[], point: Vec2): boolean =>
  edges.reduce((count, edge) => count + crossingsBeside(edge, point), 0) % 2 === 1;

/** How often the edge crosses the line from the point towards +x. */
function crossingsBeside(edge: FlatEdge, [x, y]: Vec2): number {
  if (edge.kind === "unknown") return 0;
  // No bow comes so near that its chord would lie on another side of the point.
  if (edge.kind === "line" || edge.kind === "bow") {
    const { a, b } = edge;
    if (a[1] > y === b[1] > y) return 0;
    return a[0] + ((b[0] - a[0]) * (y - a[1])) / (b[1] - a[1]) > x ? 1 : 0;
  }
  const { center, radius, middle, halfAngle } = edge;
  const dy = y - center[1];
  if (Math.abs(dy) >= radius) return 0;
  const dx = Math.sqrt(radius ** 2 - dy ** 2);
  return [-dx, dx].filter((side) => center[0] + side > x && angleBetween(middle, [side, dy]) <= halfAngle).length;
}
