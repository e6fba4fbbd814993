import { vecDot, vecNegate, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxDistance } from "#foundation/geometry/box3.ts";
import type { BodyFace } from "#foundation/model/assembly/flat-contacts.ts";
import { PARALLEL_COSINE } from "#foundation/model/crests/cylinder-crest.ts";
import { faceBounds } from "#foundation/model/evaluation/face-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

/** At each side. With more, a part is not guided. */
const WIDEST_PLAY = 1;

/** Whether walls at both ends keep a part from going that way, as the sides of a cabinet do with its drawer. */
export const isBetweenWalls = (moving: readonly ResultBody[], fixed: readonly ResultBody[], direction: Vec3): boolean =>
  [direction, vecNegate(direction)].every((way) => {
    const walls = facesTowards(fixed, vecNegate(way));
    return facesTowards(moving, way).some((side) => walls.some((wall) => isNear(side, wall, way)));
  });

const facesTowards = (bodies: readonly ResultBody[], way: Vec3): readonly BodyFace[] =>
  bodies.flatMap((body) =>
    body.faces.filter(({ normal }) => normal && vecDot(normal, way) >= PARALLEL_COSINE).map((face) => ({ body, face })),
  );

function isNear(side: BodyFace, wall: BodyFace, way: Vec3): boolean {
  if (Math.abs(vecDot(vecSub(wall.face.centroid, side.face.centroid), way)) > WIDEST_PLAY) return false;
  const [first, second] = [side, wall].map(({ body, face }) => faceBounds(body.mesh, face));
  return first && second ? boxDistance([first.min, first.max], [second.min, second.max]) <= WIDEST_PLAY : false;
}
