import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import { AMBIENT, BEHIND, HEADLIGHT, KEY } from "./brightness.ts";
import type { GridCamera } from "./grid-camera.ts";

/** Numbers for each vertex on the grid: x, y, depth, and how bright it is from the front and from behind. */
export const VERTEX_SIZE = 5;
/** By how little a triangle may miss the middle of a pixel that it still covers. */
const OVERLAP = 1e-7;

/** Where a vertex lies; the numbers add up. */
const CUT_AWAY = 1;
const TOO_NEAR = 2;
export const IN_SECTION_PLANE = 4;
/** Triangles that such vertices belong to are drawn only in part. */
export const UNSEEN = CUT_AWAY | TOO_NEAR;

export interface ProjectedVertices {
  /** `VERTEX_SIZE` numbers each, with room for a few more corners at the end. */
  readonly vertices: Float64Array;
  /** Where each vertex lies between the middles of rows (the upper 16 bits) and columns; see `gapAt`. */
  readonly gaps: Int32Array;
  /** Null when all of them are seen. */
  readonly places: Uint8Array | null;
}

/** As many vertices are kept room for: making it anew takes longer than filling it. */
const MOST_KEPT = 2 ** 20;
let kept = { vertices: new Float64Array(), gaps: new Int32Array() };

function roomFor(count: number): typeof kept {
  if (count > MOST_KEPT) return { vertices: new Float64Array(count * VERTEX_SIZE), gaps: new Int32Array(count) };
  if (kept.gaps.length < count) {
    kept = { vertices: new Float64Array(count * VERTEX_SIZE), gaps: new Int32Array(count) };
  }
  return kept;
}

/**
 * Each vertex once, however many triangles meet there; `heights` are those over the section plane. The answer holds until
 * the next call.
 */
export function projectVertices(
  { positions, normals }: BodyMesh,
  { width, height, toGrid, eye, light, basis, nearPlane }: GridCamera,
  heights: Float64Array | null,
  room: number,
): ProjectedVertices {
  const count = positions.length / 3;
  const { vertices, gaps } = roomFor(count + room);
  const places = heights || nearPlane ? new Uint8Array(count) : null;
  const [xx = 0, yx = 0, zx = 0, wx = 0, xy = 0, yy = 0, zy = 0, wy = 0] = toGrid;
  const [xz = 0, yz = 0, zz = 0, wz = 0, x0 = 0, y0 = 0, z0 = 0, w0 = 0] = toGrid.subarray(8);
  const [lightX, lightY, lightZ] = light;
  const [backX, backY, backZ] = basis.back;
  const nearest = nearPlane?.offset ?? Infinity;
  // Looked up once instead of for each vertex.
  const [size, ambient, key, headlight, behind] = [VERTEX_SIZE, AMBIENT, KEY, HEADLIGHT, BEHIND];
  for (let vertex = 0, at = 0, to = 0; vertex < count; vertex += 1, at += 3, to += size) {
    const x = positions[at] ?? 0;
    const y = positions[at + 1] ?? 0;
    const z = positions[at + 2] ?? 0;
    const normalX = normals[at] ?? 0;
    const normalY = normals[at + 1] ?? 0;
    const normalZ = normals[at + 2] ?? 0;
    let toEyeX = backX;
    let toEyeY = backY;
    let toEyeZ = backZ;
    if (eye) {
      toEyeX = eye[0] - x;
      toEyeY = eye[1] - y;
      toEyeZ = eye[2] - z;
      const distance = Math.sqrt(toEyeX * toEyeX + toEyeY * toEyeY + toEyeZ * toEyeZ) || 1;
      toEyeX /= distance;
      toEyeY /= distance;
      toEyeZ /= distance;
    }
    const lit = normalX * lightX + normalY * lightY + normalZ * lightZ;
    const facing = normalX * toEyeX + normalY * toEyeY + normalZ * toEyeZ;
    const unit = 1 / (wx * x + wy * y + wz * z + w0);
    const column = (xx * x + xy * y + xz * z + x0) * unit;
    const row = (yx * x + yy * y + yz * z + y0) * unit;
    vertices[to] = column;
    vertices[to + 1] = row;
    vertices[to + 2] = (zx * x + zy * y + zz * z + z0) * unit;
    vertices[to + 3] = ambient + (lit > 0 ? key * lit : 0) + (facing > 0 ? headlight * facing : 0);
    vertices[to + 4] = behind * (ambient - (lit < 0 ? key * lit : 0) - (facing < 0 ? headlight * facing : 0));
    gaps[vertex] = (gapAt(row, height) << 16) | gapAt(column, width);
    if (!places) continue;
    const above = heights?.[vertex] ?? -1;
    places[vertex] =
      (above > 0 ? CUT_AWAY : 0) |
      (above === 0 ? IN_SECTION_PLANE : 0) |
      (backX * x + backY * y + backZ * z > nearest ? TOO_NEAR : 0);
  }
  return { vertices, gaps, places };
}

/**
 * Counts the middles of a row's or column's pixels together with the gaps between them, of which the first is 0: where a
 * triangle's corners have the same number, it covers nothing. Grids have at most 16,383 pixels on a side.
 */
export function gapAt(place: number, size: number): number {
  const onGrid = place > 0 ? (place < size ? place : size) : 0;
  const pixel = (onGrid + 0.5) | 0;
  const beyond = onGrid + 0.5 - pixel;
  if (beyond < OVERLAP) return 2 * pixel - 1;
  return beyond > 1 - OVERLAP ? 2 * pixel + 1 : 2 * pixel;
}
