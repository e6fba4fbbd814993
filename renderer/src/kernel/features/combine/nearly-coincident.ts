import { vecCross, vecDistance, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withArena } from "#kernel/library/arena.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { faceNormalAt, nearestParameters } from "#kernel/library/geometry/face-normals.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

/** Up to here, in radians and millimetres, faces may lie so close that the library takes them for one, or not. */
const NEAR_ANGLE = 1e-3;
const NEAR_DISTANCE = 0.01;
/** Up to here they lie on each other as they should. */
const SAME_ANGLE = 1e-10;
const SAME_DISTANCE = 1e-8;

/**
 * Whether faces of two shapes lie almost, but not quite, on each other. Booleans of such shapes often go wrong without a
 * word.
 */
export function haveNearlyCoincidentFaces(
  { oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">,
  a: NamedShape,
  b: NamedShape,
): boolean {
  if (a.faces.some((first) => b.faces.some((second) => areNearlyCoincident(first, second)))) return true;
  const roundFaces = ({ shape, faces }: NamedShape): readonly RoundFace[] =>
    faces.flatMap((record, index) => {
      const raw = ROUND_SURFACES.has(record.surface) && topologyOf(shape).faces[index];
      return raw ? { record, raw } : [];
    });
  const [inA, inB] = [roundFaces(a), roundFaces(b)];
  return withArena(
    () =>
      inA.some((face) => isBallInCylinder(oc, face, b.faces)) ||
      inB.some((face) => isBallInCylinder(oc, face, a.faces)) ||
      inA.some((first) => inB.some((second) => liesAlmostOn(oc, first, second))),
  );
}

/** Whether flat or cylindrical faces of two shapes miss each other by no more than that, in millimetres. */
export const haveHairlineGap = (a: NamedShape, b: NamedShape, gap: number): boolean =>
  a.faces.some((first) => b.faces.some((second) => areNearlyCoincident(first, second, gap)));

/** A face whose record doesn't tell where its surface lies. */
interface RoundFace {
  readonly record: FaceRecord;
  readonly raw: TopoDS_Face;
}

const ROUND_SURFACES: ReadonlySet<FaceRecord["surface"]> = new Set(["sphere", "cone", "torus"]);

/** A ball touches a cylinder of its own radius all round, which is delicate even when it is exact. */
function isBallInCylinder(oc: Oc, { record, raw }: RoundFace, others: readonly FaceRecord[]): boolean {
  if (record.surface !== "sphere") return false;
  const ball = new oc.BRepAdaptor_Surface(raw, false).Sphere();
  const [centre, radius] = [toVec3(ball.Location()), ball.Radius()];
  return others.some(
    ({ id }) =>
      id.type === "cylinder" &&
      Math.abs(id.radius - radius) + vecLength(vecCross(id.axis, vecSub(centre, id.point))) <= NEAR_DISTANCE,
  );
}

/** Goes by the middle of the first face. */
function liesAlmostOn(oc: Oc, { record: a, raw }: RoundFace, { record: b, raw: other }: RoundFace): boolean {
  const areFarApart = vecDistance(a.centroid, b.centroid) > Math.sqrt(a.area) + Math.sqrt(b.area);
  if (a.surface !== b.surface || areFarApart) return false;
  const { point, normal } = faceMidNormal(oc, raw);
  const surface = oc.BRep_Tool.Surface(other);
  const nearest = nearestParameters(oc, surface, point);
  const otherNormal = faceNormalAt(oc, other, point);
  if (!nearest || !otherNormal) return false;
  return isAlmost(normal, otherNormal, vecDistance(toVec3(surface.Value(...nearest)), point));
}

function areNearlyCoincident({ id: a, centroid }: FaceRecord, { id: b }: FaceRecord, near = NEAR_DISTANCE): boolean {
  if (a.type === "plane" && b.type === "plane") {
    return isAlmost(a.normal, b.normal, Math.abs(vecDot(b.normal, centroid) - b.offset), near);
  }
  if (a.type !== "cylinder" || b.type !== "cylinder") return false;
  const between = vecSub(a.point, b.point);
  return isAlmost(a.axis, b.axis, Math.abs(a.radius - b.radius) + vecLength(vecCross(b.axis, between)), near);
}

function isAlmost(a: Vec3, b: Vec3, distance: number, near = NEAR_DISTANCE): boolean {
  if (distance > near) return false;
  const angle = vecLength(vecCross(a, b));
  return angle < NEAR_ANGLE && (angle > SAME_ANGLE || distance > SAME_DISTANCE);
}
