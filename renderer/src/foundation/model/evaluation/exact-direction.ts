import { roundTo } from "#foundation/basics/math/round-to.ts";
import { leadingPositive, vecCross, vecLength, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { ResultBody, ResultFace } from "./result-body.ts";

const MESH_NOISE = 1e-4;

/**
 * A direction that was measured on the single-precision mesh of some faces, as exactly as the evaluation knows it: by a
 * straight edge of theirs or a flat neighbour. Its sign is that which the kernel gives the axis of a cylinder.
 */
export function exactDirection(body: ResultBody, faces: readonly ResultFace[], measured: Vec3): Vec3 {
  const edges = faces.flatMap(({ edgeIndices }) => edgeIndices.flatMap((index) => body.edges[index] ?? []));
  const known = [
    ...edges.flatMap(({ faceIndices }) => faceIndices.map((index) => body.faces[index]?.normal)),
    ...edges.map(({ direction }) => direction),
  ].find((direction) => direction && vecLength(vecCross(direction, measured)) < MESH_NOISE);
  const [x, y, z] = measured;
  return leadingPositive(known ?? vecNormalize([roundTo(x, 6), roundTo(y, 6), roundTo(z, 6)]));
}
