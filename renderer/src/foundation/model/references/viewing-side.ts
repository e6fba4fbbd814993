import { vecCross, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { frameFromNormal, type PlaneFrame } from "./plane-frame.ts";
import type { PlaneRef } from "./plane-refs.ts";

export interface SketchPlace {
  readonly plane: Pick<PlaneRef, "kind">;
  readonly frame: PlaneFrame;
}

/** Towards the eye: a face is seen from outside its body, any other plane so that u runs to the right. */
export const viewingSide = ({ plane, frame }: SketchPlace): Vec3 =>
  plane.kind === "face" ? frame.normal : vecCross(frame.u, frame.v);

/** On the back, left and bottom of a body u runs to the left, and letters must go against it to be read. */
export const isSeenMirrored = (place: SketchPlace): boolean =>
  vecDot(viewingSide(place), vecCross(place.frame.u, place.frame.v)) < 0;

/** Whether sketches on the face are. */
export const isFaceSeenMirrored = (normal: Vec3 | null | undefined): boolean =>
  normal ? isSeenMirrored({ plane: { kind: "face" }, frame: frameFromNormal(normal, [0, 0, 0]) }) : false;
