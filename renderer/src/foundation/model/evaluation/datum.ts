import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { PlaneFrame } from "../references/plane-frame.ts";

/** A construction plane or axis as evaluated; an axis runs through its frame's origin along its frame's normal. */
export interface Datum {
  readonly featureId: string;
  readonly kind: "plane" | "axis";
  readonly frame: PlaneFrame;
  /** Where and how large it is drawn. */
  readonly center: Vec3;
  readonly size: number;
}
