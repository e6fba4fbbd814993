import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";

import type { Polyline } from "./polyline.ts";

/** Ends this close belong to one vertex, in millimetres. */
const REACH = 1e-4;
const CELL = 1e-2;

/** Where the edges of a body meet. Its polylines must do so in the very same points, or its mesh has gaps. */
export class VertexPositions {
  readonly #cells = new Map<string, Vec3[]>();

  /** Takes the ends as they are. */
  add(line: Polyline): void {
    for (const at of endsOf(line)) {
      const end = pointAt(line, at);
      if (String(this.#nearest(end)) !== String(end)) this.#keep(end);
    }
  }

  /** Moves the ends onto known positions; the library computes them from the curve, a rounding away from the vertex. */
  join(line: Polyline): void {
    for (const at of endsOf(line)) {
      const end = pointAt(line, at);
      const known = this.#nearest(end);
      if (known) line.set(known, at);
      else this.#keep(end);
    }
  }

  #keep(point: Vec3): void {
    const cell = String(point.map((value) => Math.floor(value / CELL)));
    addToList(this.#cells, cell, point);
  }

  #nearest(point: Vec3): Vec3 | undefined {
    let [nearest, distance]: [Vec3 | undefined, number] = [undefined, REACH];
    for (const x of cellsNear(point[0])) {
      for (const y of cellsNear(point[1])) {
        for (const z of cellsNear(point[2])) {
          for (const other of this.#cells.get(`${x},${y},${z}`) ?? []) {
            const away = vecDistance(other, point);
            if (away < distance) [nearest, distance] = [other, away];
          }
        }
      }
    }
    return nearest;
  }
}

const endsOf = (line: Polyline): readonly number[] => (line.length > 0 ? [0, line.length - 3] : []);
const pointAt = (line: Polyline, at: number): Vec3 => [line[at] ?? 0, line[at + 1] ?? 0, line[at + 2] ?? 0];

/** Mostly one; two when a position within reach could lie beyond the cell's border. */
function cellsNear(value: number): readonly number[] {
  const [first, last] = [Math.floor((value - REACH) / CELL), Math.floor((value + REACH) / CELL)];
  return first === last ? [first] : [first, last];
}
