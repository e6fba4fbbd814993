import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import { cutOutline, heightsOverPlane } from "#foundation/geometry/triangles/cut-outline.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
import type { PlaneEquation } from "#foundation/viewing/section/section-plane.ts";
import { markStatic } from "#view/render/frame.ts";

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
  const segments = markStatic(cutOutline(mesh, heightsOverPlane(mesh.positions, plane)));
  outlines.set(mesh, { plane, segments });
  return segments;
}

/** The same plane in a body's own axes, which `model` carries to the world. */
export function planeInModelSpace({ normal: [x, y, z], offset }: PlaneEquation, model: Matrix4): PlaneEquation {
  const along = (column: number): number =>
    x * (model[4 * column] ?? 0) + y * (model[4 * column + 1] ?? 0) + z * (model[4 * column + 2] ?? 0);
  return { normal: [along(0), along(1), along(2)], offset: offset - along(3) };
}
