import { vecCross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BrepEdgeEntry, BrepLoop } from "#kernel/protocol/brep-index.ts";

type Side = Pick<BrepEdgeEntry, "curve" | "start" | "mid" | "end" | "length" | "circle">;

/** What an arc encloses beyond its chord. */
function bulge({ start, mid, end, length, circle }: Side, normal: Vec3): number {
  if (!circle) return 0;
  const [{ radius }, turn] = [circle, length / circle.radius];
  const isClockwise = vecDot(vecCross(vecSub(mid, start), vecSub(end, mid)), normal) < 0;
  return ((isClockwise ? -1 : 1) * radius * radius * (turn - Math.sin(turn))) / 2;
}

/**
 * The exact area of a flat face between lines and arcs, for which the library takes long when there are many; null for
 * other borders.
 */
export function planarArea(loops: readonly BrepLoop[], normal: Vec3, sideAt: (edge: number) => Side | undefined) {
  let area = 0;
  for (const { edges, reversed, outer } of loops) {
    const first = sideAt(edges[0] ?? -1)?.start;
    let enclosed = 0;
    for (const [at, edge] of edges.entries()) {
      const side = sideAt(edge);
      if (!first || !side || (side.curve !== "line" && !side.circle)) return null;
      const triangle = vecDot(vecCross(vecSub(side.start, first), vecSub(side.end, first)), normal) / 2;
      enclosed += (reversed[at] ? -1 : 1) * (triangle + bulge(side, normal));
    }
    area += outer ? Math.abs(enclosed) : -Math.abs(enclosed);
  }
  return area;
}
