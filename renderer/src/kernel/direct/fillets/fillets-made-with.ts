import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import type { BodyEdit } from "../body-edit.ts";

import { isFilletBetweenPlanes } from "./sides-and-fillets.ts";
import { smoothNeighbours } from "./smooth-neighbours.ts";

/**
 * The fillets that end in a crease at this one, as two do at a corner whose third edge is sharp, and the free-form faces
 * between them where one is concave. Alone, this one would come back running on round the others, and so along the sharp
 * edge too.
 */
export function filletsMadeWith(edit: BodyEdit, index: number): readonly number[] {
  const { id } = edit.faceAt(index).geom;
  const sides = smoothNeighbours(edit, index);
  const isMadeWith = (other: number): boolean => {
    const { id: otherId } = edit.faceAt(other).geom;
    const isAlike = id.type === "cylinder" && otherId.type === "cylinder" && areNear(id.radius, otherId.radius);
    return (
      isAlike &&
      other !== index &&
      !sides.includes(other) &&
      isFilletBetweenPlanes(edit, other) &&
      shareOne(sides, smoothNeighbours(edit, other))
    );
  };
  return adjacentFaceIndices(edit.topology, index).flatMap((other) => {
    if (edit.faceAt(other).geom.surface !== "other") return isMadeWith(other) ? [other] : [];
    const beyond = adjacentFaceIndices(edit.topology, other).filter(isMadeWith);
    return beyond.length > 0 ? beyond.concat(other) : [];
  });
}

const areNear = (a: number, b: number): boolean => Math.abs(a - b) < 1e-6;
const shareOne = (some: readonly number[], others: readonly number[]): boolean =>
  some.some((one) => others.includes(one));
