/*
 * Builds the solid that a profile sweeps along a helix. After the checks, each profile edge
 * becomes a spline and is screwed about the axis into side faces, while the profile itself and a
 * copy moved to the far end close the ends. All are sewn into a shell, made solid and compared
 * with the volume expected. The order in which faces go into the sewing links each face of the
 * result back to the edge that swept it, and so to its key.
 */
import {
  vecAcross,
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { composePlacements } from "#foundation/geometry/placement.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { Helix } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { isStraightEdge, sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { spanAlong } from "#kernel/library/geometry/span-along.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { facesOf } from "#kernel/library/shapes.ts";
import { transformation } from "#kernel/library/transformation.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { outerWireOnly, requireClosedSolid } from "#kernel/operations/pieces/closed-solid.ts";
import { keyProfileSolid } from "#kernel/operations/pieces/key-profile-solid.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";
import { splineOfEdge } from "#kernel/operations/solids/spline.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { checkRevolveAxis, ON_AXIS } from "./axis-check.ts";
import { screwSurface, type Screw } from "./screw-surface.ts";

const SEWING_TOLERANCE = 1e-5;
/** As a share of its volume, how far a coil may be from the profile's area times the way of its centroid. */
const VOLUME_SLACK = 0.02;

/** The solid of a profile that climbs a helix. Each side has a face for every turn, or everything on it would be slow. */
export function coil(
  context: KernelContext,
  featureId: string,
  profile: ResolvedProfile,
  axis: AxisLine,
  helix: Helix,
): NamedShape {
  const { oc } = context;
  const { pitch, turns, leftHanded = false } = helix;
  // A left-handed helix turns right-handed about the opposite direction, and advances against that.
  const hand = leftHanded ? -1 : 1;
  // Hand cancels out in lead times direction, so the climb follows the sign of the pitch alone:
  // pitch 4, left-handed, turns about the reversed axis with a negative lead and still rises 4 a
  // turn along the axis.
  const dir = vecScale(axis.dir, hand * Math.sign(pitch));
  const screw: Screw = { point: axis.point, dir, lead: (hand * Math.abs(pitch)) / FULL_TURN };
  checkCoil(oc, profile, screw, helix);

  // The slack keeps rounding from adding a face. 35.5 turns give 36 faces a side, each over
  // 35.5/36 of a turn.
  const count = Math.max(1, Math.ceil(turns - 1e-9));
  const angle = turns * FULL_TURN;
  const sides = profile.segments.flatMap(({ edge }) => {
    const curve = splineOfEdge(oc, edge);
    return Array.from({ length: count }, (_, turn) => {
      const surface = screwSurface(oc, curve, screw, (angle * turn) / count, (angle * (turn + 1)) / count);
      return { edge, face: new oc.BRepBuilderAPI_MakeFace(surface, 1e-7).Face() };
    });
  });
  // Has to match where the last side faces end: at pitch 3, 2.5 turns move the copy by 7.5.
  const toTop = composePlacements([
    { kind: "rotate", point: screw.point, axis: dir, angle },
    { kind: "translate", vector: vecScale(dir, screw.lead * angle) },
  ]);
  const top = new oc.BRepBuilderAPI_Transform(profile.face, transformation(oc, toTop), true, false).Shape();

  // The profile is input 0, its moved copy 1, and the sides follow from 2; the lookups in origins
  // below rely on this order.
  const { shape: shell, origins } = sewShell(
    oc,
    [profile.face, top, ...sides.map(({ face }) => face)],
    SEWING_TOLERANCE,
    "Helical revolve failed: the swept surface does not close",
  );
  const solid = closeSolid(oc, [shell], "Helical revolve failed: the swept profile is not a closed solid");
  const closed = requireClosedSolid(context, solid, "Helical revolve");
  // Climbing steeply, the profile moves almost within its plane, and the sides may be further off than they are apart.
  if (Math.abs(context.volumeOf(closed) / volumeSwept(context, profile, screw, angle) - 1) > VOLUME_SLACK) {
    throw new FeatureError(
      "Helical revolve failed: at this pitch the coil is too thin to be built; try a smaller pitch",
    );
  }
  // Read in step with origins, so both must list the faces in the same order. A face without an
  // origin matches no edge.
  const faces = facesOf(oc, closed);
  return keyProfileSolid(context, featureId, solid, profile, {
    generated: (edge) => faces.filter((_, position) => sides[(origins[position] ?? -1) - 2]?.edge === edge),
    first: faces[origins.indexOf(0)],
    last: faces[origins.indexOf(1)],
  });
}

/**
 * Area times the centroid's movement square to the profile, over the whole angle. A disc of radius
 * 1, at 10 from an axis in its plane, gives π · 10 · 2π = 20π² a turn, whatever the pitch, as the
 * climb then runs within the plane.
 */
function volumeSwept(context: KernelContext, { face, center, normal }: ResolvedProfile, screw: Screw, angle: number) {
  const { area = 0, centroid = center } = context.describeShape(face)[0] ?? {};
  const turning = vecCross(screw.dir, vecSub(centroid, screw.point));
  return area * angle * Math.abs(vecDot(normal, vecAdd(turning, vecScale(screw.dir, screw.lead))));
}

function checkCoil(oc: Oc, profile: ResolvedProfile, screw: Screw, { pitch, turns }: Helix): void {
  checkRevolveAxis(oc, screw, profile, screw.lead);
  const [low, high] = spanAlong(oc, profile.face, screw.point, screw.dir);
  // Below one full turn nothing comes to lie above the start, so a profile as tall as the pitch
  // may pass. From one turn on, 2 mm at a pitch of 2 is refused, since the turns would touch.
  if (turns > 1 - 1e-9 && high - low >= Math.abs(pitch) - ON_AXIS) {
    throw new FeatureError(
      `The turns would overlap: the profile is ${formatMm(high - low)} mm tall along the axis, more than the pitch of ${formatMm(Math.abs(pitch))} mm`,
    );
  }
  const radiusOf = (point: Vec3) => vecLength(vecAcross(vecSub(point, screw.point), screw.dir));
  const edges = profile.segments.map(({ edge }) => edge);
  if (!edges.every((edge) => isStraightEdge(oc, edge)) && radiusOf(profile.center) < MIN_FEATURE_SIZE) {
    throw new FeatureError("The profile centre lies on the helix axis");
  }
  // Stricter than a plain revolve, which lets the profile touch the axis: a 2 mm square centred 1
  // mm from it has corners there and is refused.
  if (sampleEdges(oc, edges, 2).some((corner) => radiusOf(corner) < ON_AXIS)) {
    throw new FeatureError("Helical revolve failed: a profile corner lies on the axis");
  }
  outerWireOnly(oc, profile.face);
}
