import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";

/** Where pieces of curves join. */
export interface Vertex {
  readonly point: Vec2;
  readonly order: number;
}

/** Merges points closer than `reach` into the vertex that was there first; a grid of that width finds it. */
export class Vertices {
  readonly #cells = new Map<number, Vertex[]>();
  readonly #reach: number;
  #count = 0;

  constructor(reach: number) {
    this.#reach = reach;
  }

  at(point: Vec2): Vertex {
    const column = Math.floor(point[0] / this.#reach);
    const row = Math.floor(point[1] / this.#reach);
    let found: Vertex | undefined;
    for (let x = column - 1; x <= column + 1; x++) {
      for (let y = row - 1; y <= row + 1; y++) {
        for (const vertex of this.#cells.get(cellKey(x, y)) ?? []) {
          if (dist2(vertex.point, point) < this.#reach && !(found && found.order < vertex.order)) found = vertex;
        }
      }
    }
    return found ?? this.#add(point, cellKey(column, row));
  }

  #add(point: Vec2, key: number): Vertex {
    const vertex = { point, order: this.#count++ };
    addToList(this.#cells, key, vertex);
    return vertex;
  }
}

/** Rows and columns stay within 100,000 of 0, since the reach grows with the largest coordinate. */
const cellKey = (column: number, row: number): number => column * 2 ** 21 + row;
