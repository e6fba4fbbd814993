import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isVec3 } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../document/project-document.ts";

import type { FaceRef } from "./face-and-edge-refs.ts";

/** The hole, the post or the flat side to which a step has moved imported parts. When that goes elsewhere, they go along. */
export interface PartHold {
  readonly face: FaceRef;
  /** The middle of its round side then, or where on the flat side the parts stood. */
  readonly at: Vec3;
  /** Of that side. While a hole has the same, it is neither longer nor shorter, and takes them along its axis too. */
  readonly area: number;
  /** Of length 1. */
  readonly along: Vec3;
  /** The flat side on which they rest, and how far along the axis it was. It alone takes them that way. */
  readonly floor?: { readonly face: FaceRef; readonly height: number };
  /** On a flat side, where they stand before any step moves its whole body. */
  readonly onBody?: Vec3;
  /** Another step has moved the parts since, and may hold them elsewhere. */
  readonly isLeft?: boolean;
}

/** How much further a step has moved its parts, because what holds these is elsewhere by now. */
export interface HeldParts {
  /** As the step has it. */
  readonly recordedHold: PartHold;
  readonly hold: PartHold;
  readonly further: Vec3;
}

/** A step that moves bodies, by `dx`, `dy` and `dz` or to a point. */
export interface HoldsParts {
  readonly heldBy?: PartHold;
}

type MovingStep = FeatureRecord & HoldsParts;

/** With the place to which the parts have gone along. */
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

const PLACE = ["dx", "dy", "dz", "rx", "ry", "rz", "pivot", "from", "to"];

export const isPutElsewhere = (step: FeatureRecord, former: FeatureRecord): boolean =>
  PLACE.some((field) => !sameContent(step[field], former[field]));

/**
 * Whoever edits where the parts go wants them there: what held them before no longer counts. Values that stay as they were
 * keep to the place where the parts are by now.
 */
export function withoutFormerHold(
  step: MovingStep,
  former: MovingStep | undefined,
  moved?: readonly object[],
): FeatureRecord {
  const { heldBy, ...free } = step;
  if (!heldBy || !former || heldBy !== former.heldBy || !isPutElsewhere(step, former)) return step;
  const present = withPresentHold(former, moved);
  const kept = PLACE.filter((field) => field in step && sameContent(step[field], former[field]));
  return { ...free, ...Object.fromEntries(kept.map((field) => [field, present[field]])) };
}
