import { roundTo } from "#foundation/basics/math/round-to.ts";
import {
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { pointOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { faceSignature } from "#foundation/model/evaluation/find-topology.ts";
import type { BodyMesh, ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { HoleFeature, HolePlacement } from "#foundation/model/feature-kinds/modeling/hole.ts";
import { frameFromNormal, planeCoordinates } from "#foundation/model/references/plane-frame.ts";

import type { HoleData, RecognizedFeature } from "../finders/recognized-feature.ts";
import type { Group } from "../geometry/numbers.ts";
import { stepSize } from "../new-steps.ts";

import { groupName, Refusal, type GrowingHistory } from "./growing-history.ts";
import { holeExtent, type Obstacles } from "./hole-extent.ts";

const REACH = 0.001;

function triangleHolds(mesh: BodyMesh, triangle: number, point: Vec3): boolean {
  const corner = (at: number): Vec3 => pointOf(mesh, mesh.indices[3 * triangle + at] ?? 0);
  const [a, b, c] = [corner(0), corner(1), corner(2)];
  const across = vecCross(vecSub(b, a), vecSub(c, a));
  if (vecLength(across) < 1e-12) return false;
  const normal = vecNormalize(across);
  const slack = REACH * Math.max(vecDistance(a, b), vecDistance(b, c), vecDistance(c, a));
  const isInside = (from: Vec3, to: Vec3): boolean =>
    vecDot(vecCross(vecSub(to, from), vecSub(point, from)), normal) >= -slack;
  return isInside(a, b) && isInside(b, c) && isInside(c, a);
}

const entryFaceOnRebuilt = ({ faces, mesh }: ResultBody, point: Vec3, outwards: Vec3): ResultFace | undefined =>
  faces.find(
    ({ surface, normal, centroid, triangleStart, triangleCount }) =>
      surface === "plane" &&
      normal !== null &&
      vecDot(normal, outwards) > 0.999999 &&
      Math.abs(vecDot(vecSub(centroid, point), outwards)) <= REACH &&
      Array.from({ length: triangleCount }, (_, at) => triangleStart + at).some((triangle) =>
        triangleHolds(mesh, triangle, point),
      ),
  );

export async function addHoles(
  history: GrowingHistory,
  bodyId: string,
  group: Group<RecognizedFeature<HoleData>>,
  imported: Obstacles,
  threads: boolean,
): Promise<void> {
  const [{ label, data: hole }] = group;
  const { counterbore, countersink, thread } = hole;
  const face = entryFaceOnRebuilt(history.body(bodyId), hole.entry, vecNegate(hole.axis));
  if (!face?.normal) throw new Refusal(`The face "${label}" is drilled into is not on the rebuilt body`);
  const frame = frameFromNormal(face.normal, face.centroid);
  const step: HoleFeature = {
    ...history.header("hole", groupName(label, group.length)),
    face: { bodyId, key: face.key, signature: faceSignature(face) },
    placements: group.map(({ data }): HolePlacement => {
      const { u, v } = planeCoordinates(frame, data.entry);
      return { kind: "point", u: stepSize(u), v: stepSize(v) };
    }),
    holeType: hole.type,
    diameter: stepSize(hole.diameter),
    extent: holeExtent(
      group.map(({ data }) => data),
      imported,
    ),
    ...(counterbore && {
      counterboreDiameter: stepSize(counterbore.diameter),
      counterboreDepth: stepSize(counterbore.depth),
    }),
    ...(countersink && {
      countersinkDiameter: stepSize(countersink.diameter),
      countersinkAngle: roundTo(countersink.angle, 6),
    }),
    ...(threads && thread !== undefined && { thread }),
  };
  await history.add(group, step);
}
