import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FlatBatch, Rgb } from "../render/frame.ts";

type FlatOptions = Pick<FlatBatch, "depthTest" | "noClip">;

/** Collects coloured lines or triangles for one batch. */
export class FlatShape {
  readonly #positions: number[] = [];
  readonly #colors: number[] = [];

  add(points: readonly Vec3[], [red, green, blue]: Rgb, alpha: number): void {
    for (const [x, y, z] of points) {
      this.#positions.push(x, y, z);
      this.#colors.push(red, green, blue, alpha);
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
    if (this.#positions.length === 0) return [];
    return [{ positions: new Float32Array(this.#positions), colors: new Float32Array(this.#colors), mode, ...options }];
  }
}

/** Four corners in order. */
export type Quad = readonly [Vec3, Vec3, Vec3, Vec3];
