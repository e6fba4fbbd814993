import { vecDistance, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { countBelow } from "#foundation/basics/values/count-below.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { sameFaceIdentity } from "./face-identity.ts";

/** Faces of a part that stand in rows and columns hardly ever line up across this direction. */
const OBLIQUE: Vec3 = [0.354_1, 0.512_3, 0.782_4];
const PLACE_TOLERANCE = 1e-3;

interface PlacedFace<Face> {
  readonly along: number;
  readonly face: Face;
}

/** Finds faces again by their geometry alone. */
export class FacesByPlace<Face extends FaceGeometry> {
  readonly #faces: readonly Face[];
  #sorted: readonly PlacedFace<Face>[] | undefined;

  constructor(faces: readonly Face[]) {
    this.#faces = faces;
  }

  /**
   * The face that lies just there, be it listed several times; where there is none, all faces on the same surface, of
   * which this one may be a part or the sum.
   */
  matching(wanted: FaceGeometry): readonly Face[] {
    const same = this.#near(wanted.centroid).filter((face) => hasSameExtent(face, wanted));
    return same.length > 0 ? same : this.#faces.filter(({ id }) => sameFaceIdentity(id, wanted.id));
  }

  #near(point: Vec3): readonly Face[] {
    this.#sorted ??= this.#faces
      .map((face) => ({ along: vecDot(face.centroid, OBLIQUE), face }))
      .toSorted((a, b) => a.along - b.along);
    const along = vecDot(point, OBLIQUE);
    const found: Face[] = [];
    const start = countBelow(this.#sorted, (placed) => placed.along, along - PLACE_TOLERANCE);
    for (let index = start; index < this.#sorted.length; index++) {
      const placed = this.#sorted[index];
      if (!placed || placed.along > along + PLACE_TOLERANCE) break;
      found.push(placed.face);
    }
    return found;
  }
}

function hasSameExtent(a: FaceGeometry, b: FaceGeometry): boolean {
  return (
    vecDistance(a.centroid, b.centroid) < PLACE_TOLERANCE &&
    Math.abs(a.area - b.area) <= Math.max(1e-4, 1e-6 * Math.max(a.area, b.area)) &&
    sameFaceIdentity(a.id, b.id)
  );
}
