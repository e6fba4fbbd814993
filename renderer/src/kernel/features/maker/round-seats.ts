import {
  footOnLine,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isSmoothBeside } from "#foundation/geometry/smooth-neighbour.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { copiesOf } from "#kernel/naming/copy-marks.ts";
import { facesMeantBy } from "#kernel/references/faces-by-key.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceIdentity, FaceName, FaceRecord } from "#kernel/topology/face-record.ts";

type Cylinder = Extract<FaceIdentity, { type: "cylinder" }>;

/** Centres are rounded to three decimals. */
const ON_AXIS = 2e-3;

/** The part may stand anywhere along the axis. */
export const isOnAxis = ({ point, axis }: Cylinder, center: Vec3): boolean =>
  vecDistance(center, footOnLine(center, point, axis)) < ON_AXIS;

/** Of the hole or post that a part was put on. Null when the face is gone, even if another one looks like it. */
export function axisOf({ resolveFace }: KernelContext, body: BodyRecord, ref: FaceRef): Cylinder | null {
  const isCounted = stripDuplicateSuffix(ref.key) !== ref.key && !ref.signature.copies;
  const isThere = ({ key, aliases }: FaceName) => !isCounted || [key, ...aliases].includes(ref.key);
  if (!alikeOn(body, ref).some(isThere) || isCopyGone(body, ref)) return null;
  try {
    const { id } = resolveFace(body, ref, () => {}).geom;
    return id.type === "cylinder" ? id : null;
  } catch (error) {
    if (error instanceof FeatureError) return null;
    throw error;
  }
}

/** Whether a pattern makes fewer copies for now. What stands in this one waits for it, whatever comes to its place. */
export function isCopyGone(body: BodyRecord, ref: FaceRef): boolean {
  const { copies } = ref.signature;
  const alike = alikeOn(body, ref);
  return copies !== undefined && alike.length > 0 && !alike.some((face) => isOfCopies(face, copies));
}

const isOfCopies = (face: FaceName, copies: readonly string[]): boolean =>
  sameContent(copiesOf(face).toSorted(), copies);

const alikeOn = ({ faces }: BodyRecord, { key }: FaceRef): readonly FaceRecord[] =>
  facesMeantBy(faces, key).flatMap((index) => faces[index] ?? []);

/** A hole or a post; those with the lowest numbers come first. */
interface RoundSeat {
  readonly face: FaceRef;
  readonly isNear: boolean;
  readonly rank: readonly number[];
}

/** The hole in whose middle a part stands, or else the post; the narrowest of several. */
export function roundSeatsAbout(
  { topologyOf }: KernelContext,
  bodies: readonly BodyRecord[],
  center: Vec3,
  { point, normal }: PointAndNormal,
): readonly RoundSeat[] {
  const seats = bodies.flatMap(({ id: bodyId, shape, faces }) => {
    const around = faces.flatMap((face, index) => {
      const { id } = face;
      const isAround = id.type === "cylinder" && vecLength(vecCross(id.axis, normal)) < 1e-6 && isOnAxis(id, center);
      return isAround ? { face, index, id } : [];
    });
    if (around.length === 0) return [];
    const topology = topologyOf(shape);
    return around.flatMap(({ face, index, id }): RoundSeat | [] => {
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
      if (rims.length === 0) return [];
      // A countersink or a rounded rim may lie between.
      const isNear = Math.min(...rims) < id.radius;
      const { key, surface, normal: own, centroid, area } = face;
      const adjacentFaces = adjacentFaceIndices(topology, index).length;
      return {
        face: { bodyId, key, signature: { surface, normal: own, centroid, area, adjacentFaces } },
        isNear,
        rank: [Number(!isNear), Number(id.convex), id.radius],
      };
    });
  });
  return seats.toSorted((a, b) => a.rank.map((part, at) => part - (b.rank[at] ?? 0)).find((more) => more !== 0) ?? 0);
}
