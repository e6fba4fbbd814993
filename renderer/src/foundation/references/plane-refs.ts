import type { Vec3 } from "../math/vec3.ts";

import type { FaceRef } from "./face-and-edge-refs.ts";
import type { PlaneFrame } from "./plane-frame.ts";

export type PrincipalPlane = "XY" | "XZ" | "YZ";

export type PlaneRef =
  | { readonly kind: "plane"; readonly plane: PrincipalPlane; readonly offset: number }
  | { readonly kind: "face"; readonly face: FaceRef }
  | {
      readonly kind: "construction";
      readonly featureId: string;
      /** The plane when it was referred to; the datum of the latest evaluation is preferred. */
      readonly frame: PlaneFrame;
      /** Where and how large it was drawn then. */
      readonly shown?: { readonly center: Vec3; readonly size: number };
    };
