import { footOnLine, vecAdd, vecDistance, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import {
  composePlacements,
  rotationSteps,
  shiftSteps,
  transformPointBy,
  type PlacementStep,
} from "#foundation/geometry/placement.ts";

import { featureBodyId, type FeatureRecord } from "../../document/project-document.ts";
import {
  countAsWritten,
  isMovedBody,
  withPresentSeat,
  type MovedBody,
  type MovedReference,
  type MovedReferences,
} from "../../references/follow-references.ts";
import { isRoundSeat, type PartSeat } from "../../references/part-seat.ts";
import type { MoveFeature } from "../document/boolean-and-move.ts";
import type { TransformFeature } from "../modeling/transform.ts";
import type { TranslateFeature } from "../modeling/translate.ts";

import type { GeneratorPlacement } from "./placement.ts";

type PlacedPart = FeatureRecord & GeneratorPlacement & { readonly seat: PartSeat };
type Motion = MoveFeature | TransformFeature | TranslateFeature;
type Placements = readonly MovedBody[];

const SAME_PLACE = 1e-3;

const hasSeat = (step: FeatureRecord): step is PlacedPart => step["seat"] !== undefined;
/** In a hole or on a post. */
const isSeated = (step: FeatureRecord): step is PlacedPart => hasSeat(step) && isRoundSeat(step.seat);

const isMotion = (step: FeatureRecord): step is Motion => ["move", "transform", "translate"].includes(step.kind);

/**
 * A part that the user has moved out of its hole or off its post no longer goes along with that: it would leave the
 * place where it was put by hand. Once that move is gone it does again.
 */
export function withSeatsLeft(steps: readonly FeatureRecord[], moved: MovedReferences = {}): readonly FeatureRecord[] {
  if (!steps.some(isSeated)) return steps;
  const motions = steps.map((step) => motionsOf(step, moved[step.id]));
  return mapChanged(steps, (step, index) => {
    if (!isSeated(step)) return step;
    const isLeft = hasLeft(step, motions.slice(index + 1).flat());
    return isLeft === (step.seat.isLeft ?? false) ? step : withSeat(step, isLeft, moved[step.id]);
  });
}

/** Not along its axis, and not together with the body that it stands on. */
function hasLeft({ id, plane, center, seat }: PlacedPart, motions: Placements): boolean {
  if (plane.kind !== "face" || !plane.face.signature.normal) return false;
  const [own, beneath] = [featureBodyId(id), seat.face.bodyId].map((bodyId) =>
    motions.filter(({ movedBodyId }) => movedBodyId === bodyId),
  );
  if (!own || !beneath || own.length === 0) return false;
  const axis = plane.face.signature.normal;
  const [from, to] = [placeAfter(beneath, center), placeAfter(own, center)];
  const along = vecSub(placeAfter(beneath, vecAdd(center, axis)), from);
  return vecDistance(to, footOnLine(to, from, along)) > SAME_PLACE;
}

const placeAfter = (motions: Placements, point: Vec3): Vec3 =>
  motions.reduce((place, { placement }) => transformPointBy(placement, place), point);

/** Where a step has turned or aligned a body depends on the model, so only the last evaluation knows that. */
function motionsOf(step: FeatureRecord, moved: readonly MovedReference[] = []): Placements {
  if (step.suppressed || step["copy"] === true) return [];
  if (!isMotion(step)) return moved.filter(isMovedBody);
  const placement = composePlacements(placementSteps(step));
  return movedBodies(step).map((movedBodyId) => ({ movedBodyId, placement }));
}

const movedBodies = (motion: Motion): readonly string[] =>
  motion.kind === "translate"
    ? motion.bodyIds
    : [motion.bodyId, ...(motion.kind === "transform" ? (motion.bodyIds ?? []) : [])];

function placementSteps(motion: Motion): readonly PlacementStep[] {
  if (motion.kind === "transform") return rotationSteps(motion);
  return shiftSteps(motion.kind === "move" ? [motion.dx, motion.dy, motion.dz] : vecSub(motion.to, motion.from));
}

/** While a value is dragged, the same steps come again and again, and the kernel knows a step by its record. */
const known = new WeakMap<
  PlacedPart,
  { readonly moved?: readonly MovedReference[]; readonly changed: FeatureRecord }
>();

/** What leaves its hole does so from where that has taken it. */
function withSeat(step: PlacedPart, isLeft: boolean, moved?: readonly MovedReference[]): FeatureRecord {
  const former = known.get(step);
  if (former && former.moved === moved) return former.changed;
  const present = withPresentSeat(step, moved);
  const { face, center } = hasSeat(present) ? present.seat : step.seat;
  const changed = { ...present, seat: { face, center, ...(isLeft && { isLeft }) } };
  known.set(step, { ...(moved && { moved }), changed });
  countAsWritten(changed, step);
  return changed;
}
