import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { edgeCourse } from "#foundation/model/evaluation/edge-points.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { EdgeCurveKind } from "#foundation/model/references/face-and-edge-refs.ts";

/** An edge of a body as it is projected into a sketch. */
export interface EdgePolyline {
  readonly curve: EdgeCurveKind;
  readonly points: readonly Vec3[];
}

export const edgePolyline = ({ curve, segments }: Pick<ResultEdge, "curve" | "segments">): EdgePolyline => ({
  curve,
  points: edgeCourse(segments),
});
