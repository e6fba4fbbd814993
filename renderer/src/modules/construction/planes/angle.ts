/*
 * Defines a plane turned by an angle about an axis, starting from a reference plane. Clicks fill
 * the base and the axis in either order, badges offer the world's planes and axes, and a
 * definition comes out once both are set. The arc handle appears when both resolve against the
 * evaluation, while the guides draw whichever of the two is there.
 */
import { vecCross, vecLength, vecNormalize } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { WorldAxis } from "#foundation/model/references/axis-refs.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import { planePointNormal } from "#foundation/model/references/resolve-plane.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import { crosshairLines } from "#store/tools/crosshair-lines.ts";
import type { DraftBadge } from "#store/tools/draft-tool.ts";
import { pickAxisReference, pickPlaneReference } from "#store/tools/picked-references.ts";

import { planeSquares } from "../plane-choice.ts";

import { baseBadge } from "./base-badge.ts";
import type { PlaneDraft, PlaneMode } from "./draft.ts";

const ARC_RADIUS = 15;
const AXIS_HALF_LENGTH = 30;

export const anglePlane: PlaneMode = {
  label: "At angle",
  alsoPicks: "sketchLines",
  prompt({ base, axis }) {
    if (!base) return "Click the reference plane or planar face (or pick XY/XZ/YZ).";
    return axis
      ? "Drag the arc or type the angle."
      : "Click the edge or axis the plane turns about (it must lie parallel to the reference).";
  },
  accept(pick, _draft, evaluation) {
    // The axis is tried first, so a pick that could be read as either fills the axis. Only the
    // picked field is returned, never both.
    const [axis, base] = [pickAxisReference(pick, evaluation), pickPlaneReference(pick, evaluation)];
    return axis ? { axis } : base && { base };
  },
  definition: ({ base, axis, angle }) => base && axis && { kind: "angle", base, axis, angle },
  badges: (draft) => [baseBadge(draft), axisBadge(draft)],
  handle({ base, axis, angle }, evaluation) {
    const [plane, line] = [base && planePointNormal(base, evaluation), axis && axisLine(evaluation, axis)];
    if (!plane || !line) return null;
    // Perpendicular to the axis and to the normal, so it lies within the reference plane: an axis
    // along X and a normal along Z give (0, −1, 0). If the axis runs along the normal, the product
    // has no length and can't be normalized; ref then falls back to a vector of a frame built on
    // the axis.
    const inPlane = vecCross(line.dir, plane.normal);
    return {
      kind: "angle",
      id: "angle",
      label: "Plane angle",
      unit: "deg",
      value: angle,
      center: line.point,
      axis: line.dir,
      ref: vecLength(inPlane) > 1e-9 ? vecNormalize(inPlane) : frameFromNormal(line.dir, line.point).u,
      radius: ARC_RADIUS,
      apply: (draft, value) => withFields(draft, { angle: value }),
    };
  },
  guides({ base, axis }, evaluation) {
    const line = axis && axisLine(evaluation, axis);
    return {
      planes: planeSquares(evaluation, base),
      lines: line ? crosshairLines(line.point, AXIS_HALF_LENGTH, [line.dir]) : [],
    };
  },
};

function axisBadge({ axis }: PlaneDraft): DraftBadge<PlaneDraft> {
  // Any axis but a world one, a sketch line included, shows as "Edge".
  const clicked = axis && axis.kind !== "world" && { ref: "Edge" };
  const world = axis?.kind === "world" ? axis.axis : "";
  return choiceBadge<PlaneDraft, WorldAxis | "ref">({
    ariaLabel: "Turn axis",
    label: "Turn about",
    value: clicked ? "ref" : world,
    labels: { X: "X", Y: "Y", Z: "Z", ...clicked },
    // A world axis replaces a clicked one; "ref" keeps what is there.
    choose: (chosen) => (chosen === "ref" ? {} : { axis: { kind: "world", axis: chosen } }),
  });
}
