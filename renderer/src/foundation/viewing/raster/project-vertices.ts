import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import { backBrightness, frontBrightness } from "./brightness.ts";
import { VERTEX_SIZE } from "./fill-triangle.ts";
import type { GridCamera } from "./grid-camera.ts";

/** Where a vertex lies; the numbers add up. */
export const CUT_AWAY = 1;
export const TOO_NEAR = 2;
export const IN_SECTION_PLANE = 4;
/** Triangles that such vertices belong to are drawn only in part. */
export const UNSEEN = CUT_AWAY | TOO_NEAR;

export interface ProjectedVertices {
  /** `VERTEX_SIZE` numbers each, with room for a few more corners at the end. */
  readonly vertices: Float64Array;
  /** Null when all of them are seen. */
  readonly places: Uint8Array | null;
}

/** Each vertex once, however many triangles meet there; `heights` are those over the section plane. */
export function projectVertices(
  { positions, normals }: BodyMesh,
  { toGrid, eye, light, basis, nearPlane }: GridCamera,
  heights: Float64Array | null,
  room: number,
): ProjectedVertices {
  const count = positions.length / 3;
  const vertices = new Float64Array((count + room) * VERTEX_SIZE);
  const places = heights || nearPlane ? new Uint8Array(count) : null;
  const [xx = 0, yx = 0, zx = 0, wx = 0, xy = 0, yy = 0, zy = 0, wy = 0] = toGrid;
  const [xz = 0, yz = 0, zz = 0, wz = 0, x0 = 0, y0 = 0, z0 = 0, w0 = 0] = toGrid.subarray(8);
  const [lightX, lightY, lightZ] = light;
  const [backX, backY, backZ] = basis.back;
  const nearest = nearPlane?.offset ?? Infinity;
  for (let vertex = 0, at = 0, to = 0; vertex < count; vertex += 1, at += 3, to += VERTEX_SIZE) {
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
    const w = wx * x + wy * y + wz * z + w0;
    vertices[to] = (xx * x + xy * y + xz * z + x0) / w;
    vertices[to + 1] = (yx * x + yy * y + yz * z + y0) / w;
    vertices[to + 2] = (zx * x + zy * y + zz * z + z0) / w;
    vertices[to + 3] = frontBrightness(lit, facing);
    vertices[to + 4] = backBrightness(lit, facing);
    if (!places) continue;
    const height = heights?.[vertex] ?? -1;
    places[vertex] =
      (height > 0 ? CUT_AWAY : 0) |
      (height === 0 ? IN_SECTION_PLANE : 0) |
      (backX * x + backY * y + backZ * z > nearest ? TOO_NEAR : 0);
  }
  return { vertices, places };
}
