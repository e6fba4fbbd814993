import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { EdgeCurveKind } from "../references/face-and-edge-refs.ts";

export interface EdgeGeometry {
  readonly curve: EdgeCurveKind;
  /** The point at the middle of the edge's parameter range. */
  readonly midpoint: Vec3;
  readonly length: number;
  /** Only lines have one. */
  readonly direction: Vec3 | null;
  /** Only circles have one. */
  readonly radius: number | null;
  /** Of a circle; exact, unlike its polyline. */
  readonly center?: Vec3;
}
