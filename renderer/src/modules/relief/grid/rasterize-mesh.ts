import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecCross, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import type { ReliefGrid } from "../relief.ts";

import { frameHandedness, verticesInPlane, type PlacedMesh } from "./plane-space.ts";

export interface MeshSampling {
  /** Which of the surfaces over a sample is taken: 0 the lowest, 100 the highest. */
  readonly percentile: number;
  readonly facing: "up" | "any";
}

/** In mm. Vertices are rounded to 32 bits, and a sample on an edge is to be covered all the same. */
const ON_EDGE = 2e-5;
/** The cosine below which a triangle stands upright. */
const UPRIGHT = 1e-6;
/** Triangles that meet over a sample are one surface. */
const SAME_HEIGHT = 1e-4;

/** The heights of the mesh at the samples, each that of one of its surfaces; NaN where it has none. */
export function rasterizeMesh(
  grid: ReliefGrid,
  frame: PlaneFrame,
  mesh: PlacedMesh,
  { percentile, facing }: MeshSampling,
): { readonly heights: Float32Array; readonly covered: number } {
  const heights = new Float32Array(grid.nx * grid.ny).fill(NaN);
  const local = verticesInPlane(mesh, frame);
  const up = facing === "up" ? frameHandedness(frame) : 0;
  const corner = (at: number): Vec3 => {
    const first = 3 * (mesh.indices[at] ?? 0);
    return [local[first] ?? 0, local[first + 1] ?? 0, local[first + 2] ?? 0];
  };

  // The hits of each sample form a chain through two lists; 0 ends it.
  const latest = new Uint32Array(heights.length);
  const earlier = [0];
  const hits = [NaN];
  const hit = (sample: number, height: number): void => {
    earlier.push(latest[sample] ?? 0);
    latest[sample] = hits.push(height) - 1;
  };
  for (let at = 0; at < mesh.indices.length; at += 3) {
    coverTriangle(grid, corner(at), corner(at + 1), corner(at + 2), up, hit);
  }

  let covered = 0;
  for (let sample = 0; sample < heights.length; sample++) {
    if (!latest[sample]) continue;
    const found: number[] = [];
    for (let at = latest[sample] ?? 0; at > 0; at = earlier[at] ?? 0) found.push(hits[at] ?? 0);
    heights[sample] = nearestRank(found, percentile);
    covered++;
  }
  return { heights, covered };
}

function nearestRank(found: readonly number[], percentile: number): number {
  if (found.length === 1) return found[0] ?? NaN;
  const surfaces = found
    .toSorted((a, b) => a - b)
    .filter((height, at, sorted) => (sorted[at + 1] ?? Infinity) - height > SAME_HEIGHT);
  return surfaces[Math.max(0, Math.ceil((percentile * surfaces.length) / 100) - 1)] ?? NaN;
}

/** `up` is the sign that the triangle's area in the plane must have, or 0 for either. */
function coverTriangle(
  { nx, ny, px, u0, v0 }: ReliefGrid,
  a: Vec3,
  b: Vec3,
  c: Vec3,
  up: number,
  hit: (sample: number, height: number) => void,
): void {
  const normal = vecCross(vecSub(b, a), vecSub(c, a));
  if (Math.abs(normal[2]) <= UPRIGHT * vecLength(normal) || normal[2] * up < 0) return;
  const [lowest, highest] = [Math.min(a[2], b[2], c[2]), Math.max(a[2], b[2], c[2])];
  const lastRow = Math.min(ny - 1, Math.floor((Math.max(a[1], b[1], c[1]) + ON_EDGE - v0) / px));
  for (let j = Math.max(0, Math.ceil((Math.min(a[1], b[1], c[1]) - ON_EDGE - v0) / px)); j <= lastRow; j++) {
    const v = v0 + j * px;
    const span = { from: Infinity, to: -Infinity };
    widenSpan(span, a, b, v);
    widenSpan(span, b, c, v);
    widenSpan(span, c, a, v);
    const last = Math.min(nx - 1, Math.floor((span.to + ON_EDGE - u0) / px));
    for (let i = Math.max(0, Math.ceil((span.from - ON_EDGE - u0) / px)); i <= last; i++) {
      const height = a[2] - (normal[0] * (u0 + i * px - a[0]) + normal[1] * (v - a[1])) / normal[2];
      hit(j * nx + i, clamp(height, lowest, highest));
    }
  }
}

/** Takes in the part of the edge that lies on the row at `v`. */
function widenSpan(span: { from: number; to: number }, a: Vec3, b: Vec3, v: number): void {
  if (Math.min(a[1], b[1]) > v + ON_EDGE || Math.max(a[1], b[1]) < v - ON_EDGE) return;
  const rise = b[1] - a[1];
  const first = rise === 0 ? a[0] : a[0] + clamp((v - ON_EDGE - a[1]) / rise, 0, 1) * (b[0] - a[0]);
  const second = rise === 0 ? b[0] : a[0] + clamp((v + ON_EDGE - a[1]) / rise, 0, 1) * (b[0] - a[0]);
  span.from = Math.min(span.from, first, second);
  span.to = Math.max(span.to, first, second);
}
