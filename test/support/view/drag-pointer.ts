/** The pointer of a drag in the 3D view, over a picture that looks along Y with 10 pixels for a millimetre. */
import { lookAtMatrix, mat4Multiply, orthographicMatrix } from "#foundation/basics/math/matrix4.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { DragPointer } from "#view/handles/drag-session.ts";

const SIZE = 1000;
const SCALE = 10;
const half = SIZE / SCALE / 2;

const VIEW = {
  matrix: mat4Multiply(orthographicMatrix(half, half, -500, 500), lookAtMatrix([0, -100, 0], [0, 0, 0], [0, 0, 1])),
  left: 0,
  top: 0,
  width: SIZE,
  height: SIZE,
};

export const dragPointer = (ray: Ray, fields: Partial<DragPointer> = {}): DragPointer => ({
  place: [SIZE / 2 + SCALE * ray.origin[0], SIZE / 2 - SCALE * ray.origin[2]],
  type: "mouse",
  free: false,
  view: VIEW,
  ray,
  pickAt: () => null,
  rayAt: () => ray,
  ...fields,
});
