/*
 * Turns a half section, given as segments along an axis, into a solid and names its faces. The
 * corners become a closed polygon in one plane through the axis, and each face of the turned solid
 * is then matched to a segment by surface type and position.
 */
import { anyPerpendicular, vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { FaceGeometry, FaceName } from "#kernel/topology/face-record.ts";

import { positionAlong } from "../axis-line.ts";

import type { ProfilePoint, RoundSegment } from "./detect-round-feature.ts";

export type ProfileSegment = Omit<RoundSegment, "faces">;

const SAME_PLACE = 1e-5;

/**
 * An end of radius 0 is on the axis already; a second point there would give the polygon an edge
 * without length.
 */
const onAxis = (end: ProfilePoint | undefined) => (end && end.radius > 0 ? [{ t: end.t, radius: 0 }] : []);

/** The segments turned about the axis, closed flat at open ends; faces that are no segment's take the other name. */
export function roundFeatureSolid(
  context: KernelContext,
  axis: AxisLine,
  segments: readonly ProfileSegment[],
  otherName: (face: FaceGeometry) => FaceName,
): NamedShape {
  const { oc } = context;
  // Only the first start is read, so segments must run from low to high, each starting where the
  // one before ends.
  const corners = [...segments.slice(0, 1).map(({ from }) => from), ...segments.map(({ to }) => to)];
  const radial = anyPerpendicular(axis.dir);
  const outline = [...onAxis(corners[0]), ...corners, ...onAxis(corners.at(-1))].map(({ t, radius }) =>
    vecAdd(axis.point, vecAdd(vecScale(axis.dir, t), vecScale(radial, radius))),
  );
  const solid = turnOf(oc, polygonFace(oc, outline), axis.point, axis.dir);
  return nameNewShapeBy(context, solid, (face) => {
    const t = positionAlong(axis, face.centroid);
    // A flat floor has equal from.t and to.t, so without the tolerance it would match nothing.
    const segment = segments.find(
      ({ surface, from, to }) => surface === face.surface && t > from.t - SAME_PLACE && t < to.t + SAME_PLACE,
    );
    return segment?.name ?? otherName(face);
  });
}
