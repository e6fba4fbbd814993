/*
 * Sets up the common frame for comparing two meshes: B stays where it is, and boxes and facets of
 * A are moved into its coordinates on demand. Moved records are kept for the life of the pair, so
 * a search that meets a facet many times moves it once.
 */
import { vecLength } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxSize, movedBox, type Box3 } from "#foundation/geometry/box3.ts";
import {
  inversePlacement,
  transformDirectionBy,
  transformPointBy,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";

import type { ClearanceMesh } from "./clearance-mesh.ts";
import type { Facet } from "./facets.ts";

/** Two meshes, seen from B. Of A only what a search meets is moved. */
export interface MeshPair {
  readonly a: ClearanceMesh;
  readonly b: ClearanceMesh;
  readonly aInB: RigidTransform;
  readonly bInA: RigidTransform;
  /** For the rounding of the meshes' numbers. */
  readonly epsilon: number;
  readonly posedBox: (boxOfA: Box3) => Box3;
  /** Always the same record for the same facet. */
  readonly posedFacet: (facetOfA: Facet) => Facet;
}

/**
 * Known by identity, not by content: an equal but separate record is moved anew. Callers such as
 * `NearPairs` use moved facets as keys and depend on getting the same one back.
 */
function remembering<Value>(move: (value: Value) => Value): (value: Value) => Value {
  const known = new Map<Value, Value>();
  return (value) => {
    const moved = known.get(value) ?? move(value);
    known.set(value, moved);
    return moved;
  };
}

export function meshPair(a: ClearanceMesh, b: ClearanceMesh, aInB: RigidTransform): MeshPair {
  const boxes = [a.root.box, b.root.box];
  const size = Math.max(...boxes.map((box) => vecLength(boxSize(box))));
  // Rounding grows with the distance from the origin as well as with size. A diagonal of 500 asks
  // for 0.0005, but a corner 10000 away asks for 0.002, and the larger wins.
  const farthest = Math.max(...boxes.flat().map(vecLength));
  return {
    a,
    b,
    aInB,
    bInA: inversePlacement(aInB),
    epsilon: Math.max(1e-4, 1e-6 * size, 2e-7 * farthest),
    posedBox: remembering((box) => movedBox(box, aInB)),
    posedFacet: remembering((facet) => {
      const [p, q, r] = facet.corners;
      const corners = [transformPointBy(aInB, p), transformPointBy(aInB, q), transformPointBy(aInB, r)] as const;
      // Area, face and deviation survive a rigid move unchanged. The box is drawn anew round the
      // moved corners, which keeps it tight.
      return { ...facet, corners, box: boxAround(corners), normal: transformDirectionBy(aInB, facet.normal) };
    }),
  };
}
