import { roundPoint } from "#foundation/basics/math/round3.ts";
import {
  footOnLine,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isSmoothBeside } from "#foundation/geometry/smooth-neighbour.ts";
import type { GeneratorPlacement } from "#foundation/model/feature-kinds/maker/placement.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { isRoundSeat } from "#foundation/model/references/part-seat.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { FaceIdentity, FaceName } from "#kernel/naming/face-record.ts";
import { facesMeantBy } from "#kernel/references/faces-by-key.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

type Cylinder = Extract<FaceIdentity, { type: "cylinder" }>;

/** Centres are rounded to three decimals. */
const ON_AXIS = 2e-3;

/**
 * The centre of a part that was put on a face. In the middle of a hole or a post it stays there, wherever that has gone
 * since; anywhere else it is where it was put, also when a hole comes by later.
 */
export function seatedCenter(
  context: KernelContext,
  state: EvaluationState,
  { plane, center, seat }: GeneratorPlacement,
  { point, normal }: PointAndNormal,
): Vec3 {
  if (plane.kind !== "face") return center;
  const body = requireBody(state, plane.face.bodyId);
  const known = seat?.face.bodyId === body.id && sameContent(seat.center, center) ? seat.face : null;
  if (known && seat && (seat.isLeft || !isRoundSeat(seat))) return center;
  const recorded = { recordedCenter: center, ...(seat && { recordedSeat: seat }) };
  const knownAxis = known && axisOf(context, body, known);
  const face = knownAxis ? known : roundFaceAbout(context, body, center, { point, normal });
  const axis = knownAxis ?? (face && axisOf(context, body, face));
  const slope = axis ? vecDot(axis.axis, normal) : 0;
  if (!face || !axis || Math.abs(slope) < 1e-6) {
    if (known) state.warn(`The hole or post on "${body.name}" that it was put on is gone; it stays where that was`);
    else state.noteMoved({ ...recorded, seat: { face: plane.face, center } });
    return center;
  }
  const present = vecAdd(axis.point, vecScale(axis.axis, vecDot(vecSub(point, axis.point), normal) / slope));
  const isInPlace = isOnAxis(axis, center);
  if (face !== known || !isInPlace) {
    const former = known && face !== known ? { former: known } : {};
    const now = { face, center: isInPlace ? center : roundPoint(present) };
    state.noteMoved({ ...recorded, seat: now, ...former });
  }
  return present;
}

const isOnAxis = ({ point, axis }: Cylinder, center: Vec3): boolean =>
  vecDistance(center, footOnLine(center, point, axis)) < ON_AXIS;

/** Null when the face is gone, even if another one looks like it. */
function axisOf({ resolveFace }: KernelContext, body: BodyRecord, ref: FaceRef): Cylinder | null {
  const candidates = facesMeantBy(body.faces, ref.key).flatMap((index) => body.faces[index] ?? []);
  // Copies of a pattern differ only in their counters.
  const isCopy = stripDuplicateSuffix(ref.key) !== ref.key;
  const isThere = ({ key, aliases }: FaceName) => !isCopy || [key, ...aliases].includes(ref.key);
  if (!candidates.some(isThere)) return null;
  try {
    const { id } = resolveFace(body, ref, () => {}).geom;
    return id.type === "cylinder" ? id : null;
  } catch (error) {
    if (error instanceof FeatureError) return null;
    throw error;
  }
}

/** The hole in whose middle a part stands, or else the post; the narrowest of several. */
function roundFaceAbout(
  { topologyOf }: KernelContext,
  { id: bodyId, shape, faces }: BodyRecord,
  center: Vec3,
  { point, normal }: PointAndNormal,
): FaceRef | null {
  const around = faces.flatMap((face, index) => {
    const { id } = face;
    const isAround = id.type === "cylinder" && vecLength(vecCross(id.axis, normal)) < 1e-6 && isOnAxis(id, center);
    return isAround ? { face, index, id } : [];
  });
  if (around.length === 0) return null;
  const topology = topologyOf(shape);
  const candidates = around.flatMap(({ face, index, id }) => {
    const isCorner = adjacentFaceIndices(topology, index).some((at) => {
      const beside = faces[at]?.id;
      return beside && beside.type !== "other" && isSmoothBeside(id, beside);
    });
    // A rounded corner may have its axis there too, but takes it along when it gets another radius.
    const rims = (topology.faceEdges[index] ?? []).flatMap((edge) => {
      const { curve, midpoint, length } = topology.edgeGeoms[edge] ?? {};
      const isWhole = length !== undefined && length > (2 * Math.PI - 1e-6) * id.radius;
      const isRim = curve === "circle" && (isWhole || !isCorner);
      return isRim && midpoint ? Math.abs(vecDot(vecSub(midpoint, point), normal)) : [];
    });
    // A countersink or a rounded rim may lie between.
    const isNear = Math.min(...rims) < id.radius;
    return rims.length > 0 ? { face, index, rank: [Number(!isNear), Number(id.convex), id.radius] as const } : [];
  });
  const [found] = candidates.toSorted(({ rank: a }, { rank: b }) => a[0] - b[0] || a[1] - b[1] || a[2] - b[2]);
  if (!found) return null;
  const { key, surface, normal: own, centroid, area } = found.face;
  const adjacentFaces = adjacentFaceIndices(topology, found.index).length;
  return { bodyId, key, signature: { surface, normal: own, centroid, area, adjacentFaces } };
}
