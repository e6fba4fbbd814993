import type { Vec3 } from "../math/vec3.ts";

/**
 * A plane with its own axes. `normal` is not always `u` × `v`: the XZ frame is left-handed, and the frames of faces
 * that look downwards keep the world's axes.
 */
export interface PlaneFrame {
  readonly origin: Vec3;
  readonly u: Vec3;
  readonly v: Vec3;
  readonly normal: Vec3;
}
