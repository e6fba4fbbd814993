import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FlatBatch, Rgb } from "../render/frame.ts";

type FlatOptions = Pick<FlatBatch, "depthTest" | "noClip">;

/** Collects coloured lines or triangles for one batch. */
export class FlatShape {
  // Typed from the start: a large drawing has a million corners, and plain lists of them take seconds.
  #positions = new Float32Array(0);
  #colors = new Float32Array(0);
  #corners = 0;

  add(points: readonly Vec3[], color: Rgb, alpha: number): void {
    if (3 * (this.#corners + points.length) > this.#positions.length) {
      const room = 2 * (this.#corners + points.length);
      this.#positions = enlarged(this.#positions, 3 * room);
      this.#colors = enlarged(this.#colors, 4 * room);
    }
    for (const point of points) {
      const corner = this.#corners++;
      for (let axis = 0; axis < 3; axis++) {
        this.#positions[3 * corner + axis] = point[axis] ?? 0;
        this.#colors[4 * corner + axis] = color[axis] ?? 0;
      }
      this.#colors[4 * corner + 3] = alpha;
    }
  }

  /** The pieces between neighbours. */
  addPolyline(points: readonly Vec3[], color: Rgb, alpha: number): void {
    for (const [index, point] of points.entries()) {
      if (index > 0) this.add([points[index - 1] ?? point, point], color, alpha);
    }
  }

  /** The sides of a polygon, back to its first corner. */
  addLoop(corners: readonly Vec3[], color: Rgb, alpha: number): void {
    for (const [index, corner] of corners.entries()) this.add([corners.at(index - 1) ?? corner, corner], color, alpha);
  }

  addQuad([a, b, c, d]: Quad, color: Rgb, alpha: number): void {
    this.add([a, b, c, a, c, d], color, alpha);
  }

  /** Empty when nothing was added. */
  batches(mode: FlatBatch["mode"], options: FlatOptions): readonly FlatBatch[] {
    if (this.#corners === 0) return [];
    const positions = this.#positions.subarray(0, 3 * this.#corners);
    return [{ positions, colors: this.#colors.subarray(0, 4 * this.#corners), mode, ...options }];
  }
}

function enlarged(numbers: Float32Array, length: number): Float32Array<ArrayBuffer> {
  const larger = new Float32Array(length);
  larger.set(numbers);
  return larger;
}

/** Four corners in order. */
export type Quad = readonly [Vec3, Vec3, Vec3, Vec3];
