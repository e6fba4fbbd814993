import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
import type { PlaneEquation } from "#foundation/viewing/section/section-plane.ts";

import { markStatic } from "../render/frame.ts";

interface KnownOutline {
  readonly plane: PlaneEquation;
  readonly segments: Float32Array;
}

/** The last one of each mesh: while only the camera moves, the plane stays. */
const outlines = new WeakMap<BodyMesh, KnownOutline>();

const isSamePlane = (a: PlaneEquation, b: PlaneEquation): boolean =>
  a.offset === b.offset && a.normal.every((value, axis) => value === b.normal[axis]);

/** Where a plane cuts the mesh: six numbers for each segment. */
export function sectionOutline(mesh: BodyMesh, plane: PlaneEquation): Float32Array {
  const known = outlines.get(mesh);
  if (known && isSamePlane(known.plane, plane)) return known.segments;
  const segments = markStatic(cutMesh(mesh, plane));
  outlines.set(mesh, { plane, segments });
  return segments;
}

function cutMesh({ positions, indices }: BodyMesh, { normal: [nx, ny, nz], offset }: PlaneEquation): Float32Array {
  const heights = new Float32Array(positions.length / 3);
  for (let vertex = 0; vertex < heights.length; vertex += 1) {
    const at = 3 * vertex;
    heights[vertex] =
      nx * (positions[at] ?? 0) + ny * (positions[at + 1] ?? 0) + nz * (positions[at + 2] ?? 0) - offset;
  }
  const cuts: number[] = [];
  const crossing = (from: number, to: number): void => {
    const [below, above] = [heights[from] ?? 0, heights[to] ?? 0];
    const t = below / (below - above);
    for (let axis = 0; axis < 3; axis += 1) {
      const start = positions[3 * from + axis] ?? 0;
      cuts.push(start + t * ((positions[3 * to + axis] ?? 0) - start));
    }
  };
  for (let at = 0; at < indices.length; at += 3) {
    const a = indices[at] ?? 0;
    const b = indices[at + 1] ?? 0;
    const c = indices[at + 2] ?? 0;
    // A corner in the plane counts as below it, so that neighbours agree and outlines close.
    const isAAbove = (heights[a] ?? 0) > 0;
    const isBAbove = (heights[b] ?? 0) > 0;
    const isCAbove = (heights[c] ?? 0) > 0;
    if (isAAbove === isBAbove && isBAbove === isCAbove) continue;
    if (isAAbove !== isBAbove) crossing(a, b);
    if (isBAbove !== isCAbove) crossing(b, c);
    if (isCAbove !== isAAbove) crossing(c, a);
  }
  return new Float32Array(cuts);
}

/** The same plane in a body's own axes, which `model` carries to the world. */
export function planeInModelSpace({ normal: [x, y, z], offset }: PlaneEquation, model: Matrix4): PlaneEquation {
  const along = (column: number): number =>
    x * (model[4 * column] ?? 0) + y * (model[4 * column + 1] ?? 0) + z * (model[4 * column + 2] ?? 0);
  return { normal: [along(0), along(1), along(2)], offset: offset - along(3) };
}
