/*
 * Turns a stored reference to an axis into a point and a direction in the present evaluation.
 * World axes need no lookup, while the other kinds are resolved through the evaluated model.
 * Callers have to expect null, since a reference may lead to something missing or without a
 * direction.
 */
import { vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";

import { axisVector, type AxisLine, type AxisRef } from "../references/axis-refs.ts";
import { axisLineOf } from "../references/construction-refs.ts";
import type { EdgeRef } from "../references/face-and-edge-refs.ts";

import { edgeCircle } from "./circle-centre.ts";
import type { EvaluatedCurve } from "./evaluated-sketch.ts";
import type { EvaluationResult } from "./evaluation-result.ts";
import { findBody, findCurve, findEdge } from "./find-topology.ts";

/** Where an axis runs now; that of a circular edge goes through its centre. Null for what has no direction. */
export function axisLine(evaluation: EvaluationResult, axis: AxisRef): AxisLine | null {
  switch (axis.kind) {
    case "world":
      // A world axis without an origin of its own runs through the zero point.
      return { point: axis.origin ?? [0, 0, 0], dir: axisVector(axis.axis) };
    case "construction":
      return axisLineOf(axis, evaluation);
    case "edge":
      return edgeAxis(evaluation, axis.edge);
    case "sketchLine":
      return curveLine(findCurve(evaluation, axis.featureId, axis.entityId));
  }
}

/** From its first point towards its last; null unless the curve is straight. */
function curveLine(curve: EvaluatedCurve | undefined): AxisLine | null {
  // A missing curve or an empty list of points leaves these undefined, which ends in null below.
  const [first, last] = [curve?.points[0], curve?.points.at(-1)];
  return curve?.kind === "line" && first && last ? { point: first, dir: vecNormalize(vecSub(last, first)) } : null;
}

function edgeAxis(evaluation: EvaluationResult, { bodyId, key, signature }: EdgeRef): AxisLine | null {
  const body = findBody(evaluation, bodyId);
  const edge = body && findEdge(body, key);
  // When the body or edge can't be found, the midpoint and direction stored in the reference take
  // over, so a straight edge still gives an axis.
  const { midpoint, direction } = edge ?? signature;
  if (direction) return { point: midpoint, dir: direction };
  // Only an edge that was found can supply a circle; a lost edge without a stored direction gives
  // null.
  const circle = edge && edgeCircle(edge);
  return circle ? { point: circle.center, dir: circle.axis } : null;
}
