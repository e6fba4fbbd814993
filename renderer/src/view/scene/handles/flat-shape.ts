import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FlatBatch, Rgb } from "#view/render/frame.ts";

type FlatOptions = Pick<FlatBatch, "depthTest" | "noClip">;

/** Collects coloured lines or triangles for one batch. */
export class FlatShape {
  // Typed from the start: a large drawing has a million corners, and plain lists of them take seconds.
  #positions = new Float32Array(0);
  #colors = new Float32Array(0);
  #corners = 0;

  add(points: readonly Vec3[], color: Rgb, alpha: number): void {
    this.#makeRoom(points.length);
    for (const point of points) this.#addCorner(point, color, alpha);
  }

  #makeRoom(corners: number): void {
    const wanted = this.#corners + corners;
    if (3 * wanted <= this.#positions.length) return;
    this.#positions = enlarged(this.#positions, 6 * wanted);
    this.#colors = enlarged(this.#colors, 8 * wanted);
  }

  #addCorner(point: Vec3, color: Rgb, alpha: number): void {
    const corner = this.#corners++;
    this.#positions[3 * corner] = point[0];
    this.#positions[3 * corner + 1] = point[1];
    this.#positions[3 * corner + 2] = point[2];
    this.#colors[4 * corner] = color[0];
    this.#colors[4 * corner + 1] = color[1];
    this.#colors[4 * corner + 2] = color[2];
    this.#colors[4 * corner + 3] = alpha;
  }

  /** The pieces between neighbours. */
  addPolyline(points: readonly Vec3[], color: Rgb, alpha: number): void {
    this.#makeRoom(2 * points.length);
    let before: Vec3 | undefined;
    for (const point of points) {
      if (before) {
        this.#addCorner(before, color, alpha);
        this.#addCorner(point, color, alpha);
      }
      before = point;
    }
  }

  /** The sides of a polygon, back to its first corner. */
  addLoop(corners: readonly Vec3[], color: Rgb, alpha: number): void {
    const last = corners.at(-1);
    if (last) this.addPolyline([last, ...corners], color, alpha);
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
