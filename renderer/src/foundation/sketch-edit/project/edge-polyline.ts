import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { EdgeCurveKind } from "#foundation/model/references/face-and-edge-refs.ts";

/** An edge of a body as it is projected into a sketch. */
export interface EdgePolyline {
  readonly curve: EdgeCurveKind;
  readonly points: readonly Vec3[];
}

export function edgePolyline({ curve, segments }: Pick<ResultEdge, "curve" | "segments">): EdgePolyline {
  const pointAt = (i: number): Vec3 => [segments[i] ?? 0, segments[i + 1] ?? 0, segments[i + 2] ?? 0];
  const points: Vec3[] = [];
  for (let i = 0; i + 6 <= segments.length; i += 6) {
    if (i === 0) points.push(pointAt(i));
    points.push(pointAt(i + 3));
  }
  return { curve, points };
}
