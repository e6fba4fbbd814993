/*
 * Turns the reference that a joint keeps into a line in the geometry at rest. The joints of an
 * assembly are resolved one by one: the kind of reference decides where the line is looked up, and
 * the line found is then matched to the axis that the joint had before. Faces are looked up by
 * more than their key, since a key can pass to another face when sizes change. A line that can't
 * be found travels up as null and ends with its joint being listed as missing.
 */
import {
  footOnLine,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";

import { edgeCircle } from "../../evaluation/circle-centre.ts";
import type { EvaluationResult } from "../../evaluation/evaluation-result.ts";
import { findBody, findCurve, findEdge, findFace } from "../../evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "../../evaluation/result-body.ts";
import { axisVector } from "../../references/axis-refs.ts";
import { axisLineOf } from "../../references/construction-refs.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { stripDuplicateSuffix } from "../../references/topology-keys.ts";
import type { Assembly, AssemblyJoint, JointAxis, ResolvedAxis } from "../assembly-document.ts";

import { faceAxis } from "./face-axis.ts";

/** What axes lie on, at rest. */
export type RestGeometry = Pick<EvaluationResult, "bodies" | "sketches" | "datums">;

/**
 * Guards against a zero vector, which has no direction to normalize.
 */
const lineAlong = (origin: Vec3, direction: Vec3): ResolvedAxis | null =>
  vecLength(direction) > 1e-12 ? { origin, direction: vecNormalize(direction) } : null;

/** Null when what it lies on is gone, or has no direction. */
export function resolveAxisRef(ref: JointAxis, geometry: RestGeometry, lastDirection?: Vec3): ResolvedAxis | null {
  switch (ref.kind) {
    case "world":
      return { origin: ref.origin ?? [0, 0, 0], direction: axisVector(ref.axis) };
    case "construction": {
      const { point, dir } = axisLineOf(ref, geometry);
      return lineAlong(point, dir);
    }
    case "sketchLine": {
      // Only the two ends count, so a bent curve gives its chord. A single point, or a curve that
      // ends where it began, has a zero difference and so gives null.
      const points = findCurve(geometry, ref.featureId, ref.entityId)?.points ?? [];
      const [first, last] = [points[0], points.at(-1)];
      return first && last ? lineAlong(first, vecSub(last, first)) : null;
    }
    case "edge": {
      const body = findBody(geometry, ref.edge.bodyId);
      const edge = body && findEdge(body, ref.edge.key);
      // A circular edge turns about its own centre; any other edge needs a direction of its own,
      // or there is no axis.
      const circle = edge && edgeCircle(edge);
      if (circle) return { origin: circle.center, direction: circle.axis };
      return edge?.direction ? { origin: edge.midpoint, direction: edge.direction } : null;
    }
    case "face": {
      const body = findBody(geometry, ref.face.bodyId);
      const face = body && findFaceAlike(body, ref.face);
      return body && face ? faceAxis(body, face, lastDirection) : null;
    }
  }
}

/** Those with the name that came with the same copies of a pattern; null where copies don't tell them apart. */
export function facesOfCopies(body: ResultBody, { key, signature }: FaceRef): readonly ResultFace[] | null {
  const { surface, copies } = signature;
  if (!copies) return null;
  const name = stripDuplicateSuffix(key);
  const alike = body.faces.filter((face) => face.surface === surface && stripDuplicateSuffix(face.key) === name);
  return alike.some((face) => face.copies) ? alike.filter((face) => sameContent(face.copies, copies)) : null;
}

/** The pieces of a thread and the flats of its head are counted together, and the count begins anew with each size. */
export function findFaceAlike(body: ResultBody, face: FaceRef): ResultFace | undefined {
  const { key, signature } = face;
  const { surface } = signature;
  const ofCopies = facesOfCopies(body, face);
  // An empty list counts as an answer too: if the faces record their copies but none matches, the
  // result is undefined, and the search by key below is not tried, as it could land on another
  // copy.
  if (ofCopies) return ofCopies.find((other) => other.key === key) ?? ofCopies[0];
  const found = findFace(body, key);
  // The key alone settles it when the surface agrees. With a plane found for a cylinder's
  // signature, the next search takes the first cylinder whose key is the same but for the
  // duplicate suffix, and keeps the plane if there is none.
  if (!found || found.surface === surface) return found;
  const name = stripDuplicateSuffix(key);
  return body.faces.find((other) => other.surface === surface && stripDuplicateSuffix(other.key) === name) ?? found;
}

/** The same line with the sense that it had, and its origin as near the former one as may be. */
export function alignAxisToLast({ origin, direction }: ResolvedAxis, last: ResolvedAxis | undefined): ResolvedAxis {
  const unit: Vec3 = vecLength(direction) > 1e-12 ? vecNormalize(direction) : [0, 0, 1];
  if (!last) return { origin, direction: unit };
  // With a line through [0, 0, 5] along [0, 0, 1] and a former axis at [3, 0, 0] along [0, 0, -1],
  // the origin becomes [0, 0, 0] and the direction [0, 0, -1]. At a right angle to the former
  // direction the dot product is 0 and the sense stays.
  return {
    origin: footOnLine(last.origin, origin, unit),
    direction: vecDot(unit, last.direction) < 0 ? vecNegate(unit) : unit,
  };
}

export function resolveJointAxis(
  { axis, lastAxis }: Pick<AssemblyJoint, "axis" | "lastAxis">,
  geometry: RestGeometry,
): ResolvedAxis | null {
  // The former direction serves twice: as the axis of a ball, which has none of its own, and for
  // the sense of the others.
  const live = axis && resolveAxisRef(axis, geometry, lastAxis?.direction);
  return live ? alignAxisToLast(live, lastAxis) : null;
}

export interface JointAxes {
  readonly axes: ReadonlyMap<string, ResolvedAxis>;
  /** The joints that have lost theirs, and so move nothing. */
  readonly missing: readonly string[];
}

export function resolveJointAxes({ joints }: Assembly, geometry: RestGeometry): JointAxes {
  const axes = new Map<string, ResolvedAxis>();
  const missing: string[] = [];
  // A fixed joint without an axis needs none, so it appears in neither result. Any other joint
  // lands in exactly one of them, and one that has no axis set counts as missing.
  for (const joint of joints.filter(({ kind, axis }) => kind !== "fixed" || axis)) {
    const axis = resolveJointAxis(joint, geometry);
    if (axis) axes.set(joint.id, axis);
    else missing.push(joint.id);
  }
  return { axes, missing };
}
