import { invertMatrix4 } from "#foundation/basics/math/matrix4.ts";

import type { PlaneEquation } from "../section/section-plane.ts";

import { clipSegment, segmentsOf } from "./clip-segment.ts";
import { NEARER } from "./fill-triangles.ts";
import { toGridPoint, type GridCamera } from "./grid-camera.ts";
import { surfaceId, type PixelGrid } from "./pixel-grid.ts";

interface Fill {
  readonly face: number;
  readonly pixel: number;
  /** Added to the depth of the plane: decides against a face that lies in it. */
  readonly shift: number;
}

/** Fills what a plane cuts of a closed body; the outline has six numbers for each segment. */
export function fillCut(
  { width, colours, depths, ids }: PixelGrid,
  camera: GridCamera,
  outline: Float32Array,
  plane: PlaneEquation,
  { face, pixel, shift }: Fill,
): void {
  const depthAt = planeDepth(camera, plane);
  if (!depthAt) return;
  const id = surfaceId(face, true);
  const [across, down, start] = depthAt;
  for (const [row, crossings] of crossingsByRow(camera, outline).entries()) {
    const sorted = crossings.toSorted((a, b) => a - b);
    // One is missing where the outline goes on before the near plane, which is where the depth falls.
    if (sorted.length % 2 === 1 && camera.eye) {
      if (across > 0) sorted.unshift(-Infinity);
      else sorted.push(Infinity);
    }
    for (let pair = 0; pair + 1 < sorted.length; pair += 2) {
      const first = Math.max(0, Math.ceil((sorted[pair] ?? 0) - 0.5));
      const last = Math.min(width - 1, Math.ceil((sorted[pair + 1] ?? 0) - 0.5) - 1);
      for (let column = first; column <= last; column += 1) {
        const at = row * width + column;
        const depth = across * (column + 0.5) + down * (row + 0.5) + start + shift;
        if (depth < -1 || depth >= (depths[at] ?? 0) - NEARER) continue;
        depths[at] = depth;
        ids[at] = id;
        colours[at] = pixel;
      }
    }
  }
}

/** The depth of a plane on the grid: its change by column and by row, and its start. Null when it is seen from its edge. */
function planeDepth({ toGrid }: GridCamera, { normal, offset }: PlaneEquation) {
  const back = invertMatrix4(toGrid);
  if (!back) return null;
  const plane = [...normal, -offset];
  const along = (column: number): number =>
    plane.reduce((sum, part, row) => sum + part * (back[4 * column + row] ?? 0), 0);
  const steepness = along(2);
  if (steepness === 0) return null;
  return [-along(0) / steepness, -along(1) / steepness, -along(3) / steepness] as const;
}

/** Where the outline crosses the middle of each row, in no order. */
function crossingsByRow(camera: GridCamera, outline: Float32Array): readonly (readonly number[])[] {
  const rows: number[][] = Array.from({ length: camera.height }, () => []);
  for (const whole of segmentsOf(outline)) {
    const segment = camera.nearPlane ? clipSegment(whole, camera.nearPlane) : whole;
    if (!segment) continue;
    const [a, b] = [toGridPoint(camera, segment[0]), toGridPoint(camera, segment[1])];
    const [[x, y], [endX, endY]] = a[1] <= b[1] ? [a, b] : [b, a];
    // A row that meets an end belongs to one of the two segments there.
    const last = Math.min(camera.height, Math.ceil(endY - 0.5)) - 1;
    for (let row = Math.max(0, Math.ceil(y - 0.5)); row <= last; row += 1) {
      rows[row]?.push(x + ((row + 0.5 - y) * (endX - x)) / (endY - y));
    }
  }
  return rows;
}
