/*
 * Describes an axis as a union told apart by `kind`: a world axis, an edge, a line of a sketch, or
 * a construction line with its own point and direction.
 */
import type { Vec3 } from "../math/vec3.ts";

import type { EdgeRef } from "./face-and-edge-refs.ts";

export type WorldAxis = "X" | "Y" | "Z";

export type AxisRef =
  | { readonly kind: "world"; readonly axis: WorldAxis; readonly origin?: Vec3 }
  | { readonly kind: "edge"; readonly edge: EdgeRef }
  | { readonly kind: "sketchLine"; readonly featureId: string; readonly entityId: string }
  | {
      readonly kind: "construction";
      readonly featureId: string;
      readonly line: { readonly point: Vec3; readonly dir: Vec3 };
    };
