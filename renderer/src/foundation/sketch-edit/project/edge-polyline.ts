/*
 * Turns an edge of an evaluated body into the plain points that are fitted to a curve in a sketch.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { edgeCourse } from "#foundation/model/evaluation/edge-points.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { EdgeCurveKind } from "#foundation/model/references/face-and-edge-refs.ts";

/** An edge of a body as it is projected into a sketch. */
export interface EdgePolyline {
  readonly curve: EdgeCurveKind;
  readonly points: readonly Vec3[];
  readonly key?: string;
}

/**
 * Two segments of six numbers each that share an end give three points, not four.
 */
export const edgePolyline = ({
  key,
  curve,
  segments,
}: Pick<ResultEdge, "key" | "curve" | "segments">): EdgePolyline => ({
  key,
  curve,
  points: edgeCourse(segments),
});
