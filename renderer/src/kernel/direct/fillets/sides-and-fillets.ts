import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { areParallel } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";
import { isRoundWall } from "../round/round-wall.ts";

import { smoothNeighbours } from "./smooth-neighbours.ts";

/** Whether the face is a round of one radius along an edge between two planes. */
export function isFilletBetweenPlanes(edit: BodyEdit, index: number): boolean {
  const [first, second, third] = planesBeside(edit, index);
  return !!first && !!second && !third && !areParallel(first, second);
}

/** The normals of the planes into which a cylinder passes. */
const planesBeside = (edit: BodyEdit, index: number): readonly Vec3[] =>
  edit.faceAt(index).geom.surface === "cylinder"
    ? smoothNeighbours(edit, index).flatMap((other) => {
        const { normal } = edit.faceAt(other).geom;
        return normal ? [normal] : [];
      })
    : [];

/** Planes, holes, bosses and the round ends of slots stay: there is no edge under them. */
export function isSide(edit: BodyEdit, index: number): boolean {
  if (edit.faceAt(index).geom.normal || isRoundWall(edit, index)) return true;
  const [first, second] = planesBeside(edit, index);
  return !!first && !!second && areParallel(first, second);
}
