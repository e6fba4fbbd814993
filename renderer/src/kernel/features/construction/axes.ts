/*
 * Turns an axis definition into a datum that later steps can look up by the feature's id. Each
 * kind of definition is first reduced to a point, a direction and a display size, from model
 * geometry or, for a mesh cylinder, from numbers stored in the definition. Flipping comes last and
 * affects only the direction.
 */
import {
  footOnLine,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecMidpoint,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
} from "#foundation/basics/math/vec3.ts";
import type {
  AxisDefinition,
  ConstructionAxisFeature,
} from "#foundation/model/feature-kinds/construction/construction-axis.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireEdge } from "#kernel/references/require-face-and-edge.ts";
import { circleAxis } from "#kernel/references/resolve-axis-and-plane.ts";

import {
  isSoundMeshDatum,
  resolveCylinder,
  resolvePlaneWithSize,
  resolvePointRef,
  type SizedPlane,
} from "./datum-references.ts";

/**
 * Serves both as a length, for points that coincide, and as the sine of an angle, for planes that
 * are parallel.
 */
const TOLERANCE = 1e-6;
const MIN_SIZE = 10;

interface SizedAxis extends AxisLine {
  readonly size: number;
}

export function evaluateConstructionAxis(
  { id, definition, flip }: ConstructionAxisFeature,
  state: EvaluationState,
  context: KernelContext,
): void {
  const { point, dir, size } = definedAxis(context, state, definition);
  const normal = flip ? vecNegate(dir) : dir;
  // The point and normal are set again after the spread, so the datum keeps exactly these whatever
  // the helper chose.
  const frame = { ...frameFromNormal(normal, point), origin: point, normal };
  state.datums.set(id, { featureId: id, kind: "axis", frame, center: point, size });
}

function definedAxis(context: KernelContext, state: EvaluationState, definition: AxisDefinition): SizedAxis {
  switch (definition.kind) {
    case "edge": {
      const { edge, geometry } = requireEdge(context, state, definition.edge);
      const { direction, midpoint, length, radius } = geometry;
      // An edge of 40 gives 30, while one of 8 would give 6 and is raised to 10.
      if (direction) return { point: midpoint, dir: direction, size: Math.max(MIN_SIZE, 0.75 * length) };
      if (radius === null) throw new FeatureError("An axis needs a straight or circular edge");
      return { ...circleAxis(context.oc, edge), size: Math.max(MIN_SIZE, 2 * radius) };
    }
    case "twoPoints": {
      const [a, b] = [resolvePointRef(context, state, definition.a), resolvePointRef(context, state, definition.b)];
      const length = vecDistance(b, a);
      if (length < TOLERANCE) throw new FeatureError("The two points coincide");
      return { point: vecMidpoint(a, b), dir: vecNormalize(vecSub(b, a)), size: Math.max(MIN_SIZE, 0.75 * length) };
    }
    case "cylinder": {
      const { point, dir, radius, area } = resolveCylinder(context, state, definition.face, "A cylinder axis");
      // Area over circumference is the height of a full cylinder. Radius 5 and area 314.16 give
      // 10, hence size 12.5; a face that goes only half round counts as half as high.
      const height = area / (2 * Math.PI * Math.max(radius, TOLERANCE));
      return { point, dir, size: Math.max(MIN_SIZE, Math.min(400, 0.75 * height + radius)) };
    }
    case "planes":
      return meetingLine(
        resolvePlaneWithSize(context, state, definition.a),
        resolvePlaneWithSize(context, state, definition.b),
      );
    case "meshCylinder": {
      const { point, dir, size } = definition;
      if (!isSoundMeshDatum(definition, dir)) throw new FeatureError("The mesh cylinder axis is not valid");
      return { point, dir: vecNormalize(dir), size: Math.max(1, size) };
    }
  }
}

/** With its point level with the middle between the planes' own. */
function meetingLine(a: SizedPlane, b: SizedPlane): SizedAxis {
  const across = vecCross(a.normal, b.normal);
  if (vecLength(across) < TOLERANCE) throw new FeatureError("The two planes are parallel; they do not intersect");
  const dir = vecNormalize(across);
  // Inside the first plane, square to the line, until the second is reached.
  const way = vecCross(dir, a.normal);
  // The divisor equals the length of the cross product checked above, so it can't be zero here.
  // For a plane through the origin facing z and one through [10, 4, 6] facing x, the way is x and
  // the line is met at [10, 0, 0]; the middle [5, 2, 3] then moves the point to [10, 2, 0].
  const onLine = vecAdd(a.point, vecScale(way, vecDot(vecSub(b.point, a.point), b.normal) / vecDot(way, b.normal)));
  return { point: footOnLine(vecMidpoint(a.point, b.point), onLine, dir), dir, size: Math.max(a.size, b.size) };
}
