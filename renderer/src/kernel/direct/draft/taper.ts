import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** How the walls of a prism lean. */
export interface Taper {
  /** Away from the plane in which the walls stay where they are; of length 1. */
  readonly pull: Vec3;
  readonly neutralPoint: Vec3;
  readonly height: number;
  /** In degrees; a positive one narrows the piece in the pull direction. */
  readonly degrees: number;
}
