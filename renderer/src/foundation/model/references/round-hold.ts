import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isVec3 } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../document/project-document.ts";

import type { FaceRef } from "./face-and-edge-refs.ts";

/** The hole or post to which a step has moved imported parts. When that goes elsewhere, they go along. */
export interface RoundHold {
  readonly face: FaceRef;
  /** The middle of its round side then. */
  readonly at: Vec3;
  /** Of that side. While it has the same, the hole is neither longer nor shorter, and takes them along its axis too. */
  readonly area: number;
  /** Of length 1. */
  readonly along: Vec3;
  /** Another step has moved the parts since, and may hold them elsewhere. */
  readonly isLeft?: boolean;
}

/** How much further a step has moved its parts, because the hole or post is elsewhere by now. */
export interface HeldParts {
  /** As the step has it. */
  readonly recordedHold: RoundHold;
  readonly hold: RoundHold;
  readonly further: Vec3;
}

/** A step that moves bodies, by `dx`, `dy` and `dz` or to a point. */
export interface HoldsParts {
  readonly heldBy?: RoundHold;
}

type MovingStep = FeatureRecord & HoldsParts;

/** With the place to which the hole or post has taken the parts. */
export function withPresentHold<Step extends MovingStep>(step: Step, moved: readonly object[] = []): Step {
  const held = moved.find((reference): reference is HeldParts => "recordedHold" in reference);
  const { heldBy, to, dx, dy, dz } = step;
  if (!held || !heldBy || !sameContent(heldBy, held.recordedHold)) return step;
  const present = { ...step, heldBy: held.hold };
  if (isVec3(to)) return { ...present, to: vecAdd(to, held.further) };
  const shift = [dx, dy, dz];
  if (!isVec3(shift)) return step;
  const [x, y, z] = vecAdd(shift, held.further);
  return { ...present, dx: x, dy: y, dz: z };
}
