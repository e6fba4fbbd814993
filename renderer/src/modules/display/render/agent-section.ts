/*
 * Builds the section of an agent's picture from untyped parameters, and tells whether such a
 * section would cut anything. The plane comes either from a world axis with an offset or from an
 * origin with a normal. Its direction matters twice: it decides which side is taken away when the
 * caller doesn't say, and it gives the signed heights by which cutsNothing compares the box with
 * the plane.
 */
import { vecDot, vecLength, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isBoolean, isFiniteNumber, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { boxCorners, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { axisVector, type WorldAxis } from "#foundation/model/references/axis-refs.ts";
import { viewDirection } from "#foundation/viewing/camera/camera-pose.ts";
import { viewAngles, type RenderView } from "#foundation/viewing/camera/render-camera.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { SceneSection } from "#view/scene/scene-inputs.ts";

/** The camera of a view looks at the back of the plane. */
export const sectionFacesAway = (normal: Vec3, view: RenderView): boolean =>
  vecDot(normal, viewDirection({ target: [0, 0, 0], distance: 1, ...viewAngles(view) })) < -1e-6;

/** The parameter `section`. Unless it says otherwise, the side towards the camera is taken away. */
export function agentSection(params: ApiParams, view: RenderView, bounds: Bounds | null): SceneSection {
  const { axis, offset, origin, normal, flip, only, backgroundEdges } = params;
  const worldAxis = readAxis(axis);
  // A readable axis wins over origin and normal, and these two count only together. Without either
  // form the plane is that of Z at offset 0.
  const plane = worldAxis === null && isVec3(origin) && isVec3(normal) ? { normal: unitVector(normal), origin } : null;
  const towards = plane?.normal ?? axisVector(worldAxis ?? "Z");
  // An `offset` counts only along a named axis. An explicit `flip` of false is respected, since
  // just a missing or non-boolean one leaves the choice to the view. Background edges need `only`
  // as well.
  return {
    enabled: true,
    axis: worldAxis ?? "Z",
    offset: worldAxis && isFiniteNumber(offset) ? offset : 0,
    flipped: isBoolean(flip) ? flip : sectionFacesAway(towards, view),
    plane: plane && { ...plane, label: "Agent section" },
    bounds,
    sectionOnly: only === true,
    background: only === true && backgroundEdges === true,
  };
}

/** Whether all that is drawn lies on one side of the plane: the picture shows it uncut, or not at all. */
export function cutsNothing({ axis, offset, plane, bounds }: SceneSection): boolean {
  // Signed heights of the box corners over the plane. For a box from 0 to 5 along Z and an offset
  // of 5 they are -5 and 0.
  const heights = (bounds ? boxCorners(bounds) : []).map((corner) =>
    plane ? vecDot(vecSub(corner, plane.origin), plane.normal) : vecDot(corner, axisVector(axis)) - offset,
  );
  // Heights of 0 fit both sides, so a plane that merely touches the box cuts nothing. Without
  // bounds the list is empty and the answer is true.
  return heights.every((height) => height >= 0) || heights.every((height) => height <= 0);
}

function readAxis(value: unknown): WorldAxis | null {
  // Lower case is accepted. A missing value becomes "UNDEFINED", which matches no axis and gives
  // null.
  const name = String(value).toUpperCase();
  return name === "X" || name === "Y" || name === "Z" ? name : null;
}

function unitVector(normal: Vec3): Vec3 {
  // A vector this short has no usable direction. With unit length, dot products with the normal
  // are true distances, as the tolerance in sectionFacesAway expects.
  if (vecLength(normal) < 1e-12) throw new ApiError("invalidParams", "section.normal: must not be the zero vector");
  return vecNormalize(normal);
}
