import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { PlaneEquation } from "../section/section-plane.ts";

import { clipLineToGrid } from "./clip-line.ts";
import { clipSegment, segmentsOf, type Segment } from "./clip-segment.ts";
import { toGridPoint, type GridCamera, type GridPoint } from "./grid-camera.ts";
import type { PixelGrid } from "./pixel-grid.ts";

/** How far behind a surface a line may lie that still counts as lying on it. */
const ON_SURFACE = 0.002;

export interface LineStyle {
  /** Packed as the grid's colours. */
  readonly pixel: number;
  /** In pixels of the grid. */
  readonly width: number;
  /** Hidden by what stands before it. */
  readonly depthTest: boolean;
}

/** Draws lines with a square brush. */
export class LineBrush {
  readonly #grid: PixelGrid;
  readonly #camera: GridCamera;
  readonly #planes: readonly PlaneEquation[];

  constructor(grid: PixelGrid, camera: GridCamera, clip: PlaneEquation | null) {
    this.#grid = grid;
    this.#camera = camera;
    this.#planes = [clip, camera.nearPlane].filter((plane) => plane !== null);
  }

  /** Six numbers for each segment. */
  drawSegments(coordinates: Float32Array, style: LineStyle): void {
    for (const segment of segmentsOf(coordinates)) this.drawSegment(segment, style);
  }

  drawSegment(segment: Segment, style: LineStyle): void {
    const seen = this.#planes.reduce<Segment | null>((rest, plane) => rest && clipSegment(rest, plane), segment);
    if (seen) this.drawLine(toGridPoint(this.#camera, seen[0]), toGridPoint(this.#camera, seen[1]), style);
  }

  /** Null for a point behind the eye; one that the section takes away still has its place. */
  place(point: Vec3): GridPoint | null {
    const { nearPlane } = this.#camera;
    const isBehind = nearPlane !== null && clipSegment([point, point], nearPlane) === null;
    return isBehind ? null : toGridPoint(this.#camera, point);
  }

  drawLine(from: GridPoint, to: GridPoint, style: LineStyle): void {
    const seen = clipLineToGrid(from, to, this.#grid, style.width);
    if (!seen) return;
    const [[x, y, depth], [endX, endY, endDepth]] = seen;
    const steps = Math.max(1, Math.ceil(Math.max(Math.abs(endX - x), Math.abs(endY - y))));
    const toCorner = (style.width - 1) / 2;
    for (let step = 0; step <= steps; step += 1) {
      const share = step / steps;
      const left = Math.round(x + (endX - x) * share - toCorner);
      const top = Math.round(y + (endY - y) * share - toCorner);
      this.stampBlock(left, top, depth + (endDepth - depth) * share, style);
    }
  }

  /** Its top left corner is a whole pixel. */
  stampBlock(left: number, top: number, depth: number, { pixel, width: size, depthTest }: LineStyle): void {
    const { width, height, colours, depths } = this.#grid;
    for (let row = Math.max(0, top); row < Math.min(height, top + size); row += 1) {
      for (let column = Math.max(0, left); column < Math.min(width, left + size); column += 1) {
        const at = row * width + column;
        if (!depthTest || depth <= (depths[at] ?? 0) + ON_SURFACE) colours[at] = pixel;
      }
    }
  }
}
