/*
 * Evaluates a construction plane step and stores the result as a datum under the step's id. The
 * definition first becomes a point, a normal and a size; then the flip is applied and a drawing
 * frame is chosen around that normal. Distances and angles are therefore measured from the
 * unflipped plane. Nothing is stored until every check has passed, since failures throw.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";
import {
  footOnLine,
  footOnPlane,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecMean,
  vecMidpoint,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { composePlacements, transformDirectionBy, turnSteps } from "#foundation/geometry/placement.ts";
import type {
  ConstructionPlaneFeature,
  PlaneDefinition,
} from "#foundation/model/feature-kinds/construction/construction-plane.ts";
import { faceBeside } from "#foundation/model/feature-kinds/construction/drawn-planes.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { drawingFrame } from "#foundation/model/references/face-frame.ts";
import { frameFromNormal, planePoint } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { requireReachable } from "#kernel/library/transformation.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { resolveAxis } from "#kernel/references/resolve-axis-and-plane.ts";
import { signatureOnBody } from "#kernel/references/signature-on-body.ts";

import {
  faceDisplaySize,
  isSoundMeshDatum,
  resolveCylinder,
  resolvePlaneWithSize,
  resolvePointRef,
  type SizedPlane,
} from "./datum-references.ts";

/**
 * Serves as a bound for a sine, for the gap of a cosine from 1 and for a length. As a cosine gap
 * it allows about 0.08° between planes, far more than the sine check does.
 */
const TOLERANCE = 1e-6;

export function evaluateConstructionPlane(
  feature: ConstructionPlaneFeature,
  state: EvaluationState,
  context: KernelContext,
): void {
  const { id, definition, flip, drawn } = feature;
  const { point, normal, size } = definedPlane(context, state, definition);
  requireReachable(point);
  const beside = faceBeside(feature);
  // The face beside the plane is looked up on the body as it is now. Without such a face the frame
  // recorded in the step is used, and without that the normal alone.
  const former = beside && signatureOnBody(beside.signature, requireBody(state, beside.bodyId));
  const frame = drawingFrame(former ?? drawn ?? { normal: null }, flip ? vecNegate(normal) : normal, point);
  // The frame may have its origin elsewhere, so the center is the defining point dropped onto the
  // frame's plane.
  const center = footOnPlane(point, frame.origin, frame.normal);
  state.datums.set(id, { featureId: id, kind: "plane", frame, center, size });
}

/**
 * The angle check up front covers both kinds that carry an angle, the turned and the tangent
 * plane.
 */
function definedPlane(context: KernelContext, state: EvaluationState, definition: PlaneDefinition): SizedPlane {
  const planeOf = (ref: PlaneRef) => resolvePlaneWithSize(context, state, ref);
  if ("angle" in definition && !Number.isFinite(definition.angle)) throw new FeatureError("The angle must be a number");
  switch (definition.kind) {
    case "offset": {
      if (!Number.isFinite(definition.distance)) throw new FeatureError("The offset must be a number");
      const base = planeOf(definition.base);
      return { ...base, point: vecAdd(base.point, vecScale(base.normal, definition.distance)) };
    }
    case "angle":
      return turnedPlane(planeOf(definition.base), resolveAxis(context, state, definition.axis), definition.angle);
    case "threePoints":
      return planeThrough(definition.points.map((point) => resolvePointRef(context, state, point)));
    case "midplane":
      return midplane(planeOf(definition.a), planeOf(definition.b));
    // The angle runs around the cylinder's axis in a frame built from that axis alone. With an
    // axis through (50, 5), radius 8 and a normal of (0, 1, 0), the plane touches at y = 5 + 8 =
    // 13.
    case "tangent": {
      const { point, dir, radius, area } = resolveCylinder(context, state, definition.face, "A tangent plane");
      const [cos, sin] = directionAt(toRadians(definition.angle));
      const normal = vecNormalize(planePoint(frameFromNormal(dir, [0, 0, 0]), cos, sin));
      return { point: vecAdd(point, vecScale(normal, radius)), normal, size: faceDisplaySize(area) };
    }
    case "meshFacet": {
      const { point, normal, size } = definition;
      if (!isSoundMeshDatum(definition, normal)) throw new FeatureError("The mesh facet plane is not valid");
      return { point, normal: vecNormalize(normal), size: Math.max(1, size) };
    }
  }
}

/**
 * The result passes through the axis itself, even when the axis lies away from the base plane.
 * Turning a normal about a line that isn't parallel to the plane would tilt it by some other
 * angle, hence the check.
 */
function turnedPlane(base: SizedPlane, { point, dir }: AxisLine, degrees: number): SizedPlane {
  if (Math.abs(vecDot(dir, base.normal)) > TOLERANCE) {
    throw new FeatureError("The axis must be parallel to the reference plane");
  }
  const normal = transformDirectionBy(composePlacements(turnSteps(point, dir, degrees)), base.normal);
  return { point: footOnLine(base.point, point, dir), normal, size: base.size };
}

function planeThrough(points: readonly Vec3[]): SizedPlane {
  const [a, b, c, fourth] = points;
  // A fourth point is refused rather than ignored.
  if (!a || !b || !c || fourth) throw new FeatureError("A plane through points needs exactly three points");
  // Farther points give a plane without a direction, and a file that remembers it doesn't open.
  points.forEach(requireReachable);
  const [first, second] = [vecSub(b, a), vecSub(c, a)];
  const normal = vecCross(first, second);
  // The cross product's length is the product of both lengths times the sine between them, so the
  // limit grows with the points' distances. Sides of 3 and 3 give a limit of 9e-9; below a product
  // of 1 it stays at 1e-9. Coinciding points give zero and end here too.
  if (vecLength(normal) < 1e-9 * Math.max(1, vecLength(first) * vecLength(second))) {
    throw new FeatureError("The three points lie on one line");
  }
  const point = vecMean(points);
  // For (0, 0, 3), (3, 0, 3) and (0, 3, 3) the farthest corner is about 2.24 from the mean, and
  // 1.25 times that is 2.8, so the minimum of 8 applies.
  const reach = Math.max(...points.map((corner) => vecDistance(corner, point)));
  return { point, normal: vecNormalize(normal), size: Math.max(8, 1.25 * reach) };
}

function midplane(a: SizedPlane, b: SizedPlane): SizedPlane {
  const { normal } = a;
  // Normals that point in opposite directions count as parallel, as on two opposite sides of a
  // block; the result keeps the normal of a.
  if (Math.abs(vecDot(normal, b.normal)) < 1 - TOLERANCE) {
    throw new FeatureError("A midplane needs two parallel planes or faces");
  }
  // Only the gap along the normal counts, so points far apart within one plane still coincide.
  if (Math.abs(vecDot(vecSub(b.point, a.point), normal)) < TOLERANCE) throw new FeatureError("The two planes coincide");
  return { point: vecMidpoint(a.point, b.point), normal, size: Math.max(a.size, b.size) };
}
