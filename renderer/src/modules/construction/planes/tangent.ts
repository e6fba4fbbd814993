/*
 * Defines a plane that touches a cylindrical face at an angle around its axis. A click gives the
 * face and, from the clicked point, the angle; the arc handle then changes the angle alone. Both
 * measure from the frame that frameFromNormal builds on the cylinder's axis and center. They must
 * go on sharing it, or the handle would show another place than the one clicked.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecCross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { cylinderOfFace, type FaceCylinder } from "#foundation/model/evaluation/face-cylinder.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";

import { pickCylinderFace } from "../pick-cylinder-face.ts";

import type { PlaneMode } from "./draft.ts";

/**
 * Puts the arc outside the surface: a radius of 10 gives an arc of 13.
 */
const ARC_PER_RADIUS = 1.3;

export const tangentPlane: PlaneMode = {
  label: "Tangent",
  prompt: ({ face }) =>
    face
      ? "Drag the arc or type the angle around the cylinder; click the face where the plane should touch."
      : "Click a cylindrical face (where the plane should touch it).",
  accept(pick, { angle }, evaluation) {
    const face = pickCylinderFace(pick, evaluation);
    if (!face) return null;
    const [cylinder, point] = [cylinderOf(evaluation, face), pick.kind === "face" && pick.point];
    // The former angle stays when the face yields no cylinder or the pick has no point.
    return { face, angle: cylinder && point ? angleAroundAxis(cylinder, point) : angle };
  },
  definition: ({ face, angle }) => face && { kind: "tangent", face, angle },
  handle({ face, angle }, evaluation) {
    const cylinder = face && cylinderOf(evaluation, face);
    if (!cylinder) return null;
    const { center, axis, radius } = cylinder;
    const { u, v } = frameFromNormal(axis, center);
    return {
      kind: "angle",
      id: "angle",
      label: "Angle around the cylinder",
      unit: "deg",
      value: angle,
      center,
      // The angle runs from u to v, which about the world's Y is against the axis.
      axis: vecCross(u, v),
      ref: u,
      radius: ARC_PER_RADIUS * radius,
      apply: (draft, value) => withFields(draft, { angle: value }),
    };
  },
};

/**
 * Looks the face up by body and key in the evaluation at hand; null when either isn't found there.
 */
function cylinderOf(evaluation: EvaluationResult, { bodyId, key }: FaceRef): FaceCylinder | null {
  const body = findBody(evaluation, bodyId);
  const face = body && findFace(body, key);
  return face ? cylinderOfFace(body, face) : null;
}

function angleAroundAxis({ center, axis }: FaceCylinder, point: Vec3): number {
  const { u, v } = frameFromNormal(axis, center);
  const radial = vecSub(point, center);
  // Measuring along u and v drops the part along the axis, so it doesn't matter how far along the
  // cylinder the click was. With 0 along u and 5 along v this gives 90; results run from −180 to
  // 180.
  return roundTo(toDegrees(Math.atan2(vecDot(radial, v), vecDot(radial, u))), 1);
}
