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
  withPresentCopySeats,
  withPresentSeat,
  type MovedBody,
  type MovedReference,
  type MovedReferences,
} from "../../references/follow-references.ts";
import { isRoundSeat, type CopySeat, type CopySeats, type PartSeat } from "../../references/part-seat.ts";
import type { MoveFeature } from "../document/boolean-and-move.ts";
import type { TransformFeature } from "../modeling/transform.ts";
import type { TranslateFeature } from "../modeling/translate.ts";

import type { GeneratorPlacement } from "./placement.ts";

type PlacedPart = FeatureRecord & GeneratorPlacement & { readonly seat: PartSeat };
type CopyingStep = FeatureRecord & { readonly copySeats: CopySeats };
type Motion = MoveFeature | TransformFeature | TranslateFeature;
type MovingStep = FeatureRecord & { readonly bodyId?: string; readonly bodyIds?: readonly string[] };
type Placements = readonly MovedBody[];

const SAME_PLACE = 1e-3;

const hasSeat = (step: FeatureRecord): step is PlacedPart => step["seat"] !== undefined;
/** In a hole or on a post. */
const isSeated = (step: FeatureRecord): step is PlacedPart => hasSeat(step) && isRoundSeat(step.seat);

export const hasSeatedCopies = (step: FeatureRecord): step is CopyingStep => step["copySeats"] !== undefined;

const isMotion = (step: FeatureRecord): step is Motion => ["move", "transform", "translate"].includes(step.kind);

/**
 * A part that the user has moved out of its hole or off its post no longer goes along with that: it would leave the
 * place where it was put by hand. Once that move is gone it does again. It also stays while steps that may have moved it
 * are unseen, as the History is rolled back or they fail: it would find its hole again, but not the place by hand.
 */
export function withSeatsLeft(
  steps: readonly FeatureRecord[],
  moved: MovedReferences = {},
  unseen: ReadonlySet<string> = new Set(),
): readonly FeatureRecord[] {
  if (!steps.some((step) => isSeated(step) || hasSeatedCopies(step))) return steps;
  const motions = steps.map((step) => motionsOf(step, moved[step.id]));
  const untold = steps.map((step) => (unseen.has(step.id) && mayMove(step) ? movedBodies(step) : []));
  const isGone = (place: Place, index: number): boolean =>
    hasLeft(place, motions.slice(index + 1).flat()) ||
    untold.slice(index + 1).some((ids) => ids.includes(place.bodyId) && !ids.includes(place.hostId));
  return mapChanged(steps, (step, index) => {
    if (isSeated(step)) {
      const isLeft = isGone(placeOfPart(step), index);
      return isLeft === (step.seat.isLeft ?? false) ? step : withSeat(step, isLeft, moved[step.id]);
    }
    if (!hasSeatedCopies(step)) return step;
    const changed = Object.entries(step.copySeats).flatMap(([copyId, { face, center, axis, isLeft = false }]) => {
      const place = face && { bodyId: copyId, hostId: face.bodyId, center, axis };
      return place && isGone(place, index) !== isLeft ? [copyId] : [];
    });
    return changed.length > 0 ? withCopiesLeft(step, changed, moved[step.id]) : step;
  });
}

interface Place {
  readonly bodyId: string;
  /** The body that it stands on. */
  readonly hostId: string;
  readonly center: Vec3;
  readonly axis: Vec3 | null;
}

const placeOfPart = ({ id, plane, center, seat }: PlacedPart): Place => ({
  bodyId: featureBodyId(id),
  hostId: seat.face.bodyId,
  center,
  axis: plane.kind === "face" ? plane.face.signature.normal : null,
});

/** Not along its axis, and not together with the body that it stands on. */
function hasLeft({ bodyId, hostId, center, axis }: Place, motions: Placements): boolean {
  const own = motions.filter(({ movedBodyId }) => movedBodyId === bodyId);
  if (!axis || own.length === 0) return false;
  const beneath = motions.filter(({ movedBodyId }) => movedBodyId === hostId);
  const [from, to] = [placeAfter(beneath, center), placeAfter(own, center)];
  const along = vecSub(placeAfter(beneath, vecAdd(center, axis)), from);
  return vecDistance(to, footOnLine(to, from, along)) > SAME_PLACE;
}

const placeAfter = (motions: Placements, point: Vec3): Vec3 =>
  motions.reduce((place, { placement }) => transformPointBy(placement, place), point);

/** Where a step has turned or aligned a body depends on the model, so only the last evaluation knows that. */
function motionsOf(step: FeatureRecord, moved: readonly MovedReference[] = []): Placements {
  // With single faces, parts only follow what they stand on.
  if (step.suppressed || step["copy"] === true || step["partIds"] !== undefined) return [];
  if (!isMotion(step)) return moved.filter(isMovedBody);
  const placement = composePlacements(placementSteps(step));
  return movedBodies(step).map((movedBodyId) => ({ movedBodyId, placement }));
}

const movedBodies = ({ bodyId, bodyIds = [] }: MovingStep): readonly string[] => [
  ...(bodyId ? [bodyId] : []),
  ...bodyIds,
];

/** Where to, only the evaluation knows. */
const mayMove = (step: FeatureRecord): step is MovingStep =>
  !step.suppressed &&
  (step.kind === "align" ||
    (step.kind === "rotateAxis" && step["copy"] === false) ||
    (step.kind === "mirror" && step["keepOriginal"] === false));

function placementSteps(motion: Motion): readonly PlacementStep[] {
  if (motion.kind === "transform") return rotationSteps(motion);
  return shiftSteps(motion.kind === "move" ? [motion.dx, motion.dy, motion.dz] : vecSub(motion.to, motion.from));
}

/** While a value is dragged, the same steps come again and again, and the kernel knows a step by its record. */
const known = new WeakMap<
  FeatureRecord,
  { readonly moved: readonly MovedReference[] | undefined; readonly changed: FeatureRecord }
>();

function changedOnce(
  step: FeatureRecord,
  moved: readonly MovedReference[] | undefined,
  change: () => FeatureRecord,
): FeatureRecord {
  const former = known.get(step);
  if (former && former.moved === moved) return former.changed;
  const changed = change();
  known.set(step, { moved, changed });
  countAsWritten(changed, step);
  return changed;
}

/** What leaves its hole does so from where that has taken it. */
const withSeat = (step: PlacedPart, isLeft: boolean, moved?: readonly MovedReference[]): FeatureRecord =>
  changedOnce(step, moved, () => {
    const present = withPresentSeat(step, moved);
    const { isLeft: _before, ...seat } = hasSeat(present) ? present.seat : step.seat;
    return { ...present, seat: { ...seat, ...(isLeft && { isLeft }) } };
  });

/** Likewise; these copies have left their holes, or are back. */
const withCopiesLeft = (
  step: CopyingStep,
  copyIds: readonly string[],
  moved?: readonly MovedReference[],
): FeatureRecord =>
  changedOnce(step, moved, () => {
    const present = withPresentCopySeats(step, moved);
    const seats = Object.entries(present.copySeats).map(([copyId, seat]): [string, CopySeat] => {
      const { isLeft = false, ...rest } = seat;
      return [copyId, copyIds.includes(copyId) ? { ...rest, ...(!isLeft && { isLeft: true }) } : seat];
    });
    return { ...present, copySeats: Object.fromEntries(seats) };
  });
