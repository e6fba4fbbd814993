import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { someAround } from "#foundation/geometry/triangles/tree/tree-around.ts";
import type { Triangle } from "#foundation/geometry/triangles/tree/triangle-distance.ts";
import { triangleOfTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";

import type { ResultBody, ResultFace } from "./result-body.ts";
import { treeOfBody } from "./tree-of-body.ts";

/** As a share of the triangle. */
const ON_RIM = 1e-6;
/** More than a point can be off the face's plane. */
const NEAR_MM = 0.01;

/** Whether a point of a flat face's plane lies on the face or on its rim. */
export function pointOnFace({ mesh }: Pick<ResultBody, "mesh">, face: ResultFace, point: Vec3): boolean {
  const tree = treeOfBody(mesh, face);
  return someAround(tree, point, NEAR_MM, (at) => pointInTriangle(point, triangleOfTree(tree, at)));
}

function pointInTriangle(point: Vec3, [a, b, c]: Triangle): boolean {
  const [s, t, w] = [vecSub(c, a), vecSub(b, a), vecSub(point, a)];
  const [ss, st, sw, tt, tw] = [vecDot(s, s), vecDot(s, t), vecDot(s, w), vecDot(t, t), vecDot(t, w)];
  const determinant = ss * tt - st * st;
  if (Math.abs(determinant) < 1e-12) return false;
  const [f, g] = [(tt * sw - st * tw) / determinant, (ss * tw - st * sw) / determinant];
  return f >= -ON_RIM && g >= -ON_RIM && f + g <= 1 + ON_RIM;
}
