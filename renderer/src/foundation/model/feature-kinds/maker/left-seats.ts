import { mapChanged } from "#foundation/basics/values/map-changed.ts";

import { featureBodyId, type FeatureRecord } from "../../document/project-document.ts";
import {
  countAsWritten,
  withPresentCopySeats,
  withPresentSeat,
  type MovedReference,
  type MovedReferences,
} from "../../references/follow-references.ts";
import { withPresentHold, type PartHold } from "../../references/part-hold.ts";
import { isRoundSeat, type CopySeat, type CopySeats, type PartSeat } from "../../references/part-seat.ts";

import { movedBodies, partMotions, type StandingPart } from "./motions-away.ts";
import type { GeneratorPlacement } from "./placement.ts";

type PlacedPart = FeatureRecord & GeneratorPlacement & { readonly seat: PartSeat };
type CopyingStep = FeatureRecord & { readonly copySeats: CopySeats };
type HoldingStep = FeatureRecord & { readonly heldBy: PartHold };

const hasSeat = (step: FeatureRecord): step is PlacedPart => step["seat"] !== undefined;
/** In a hole or on a post. */
const isSeated = (step: FeatureRecord): step is PlacedPart => hasSeat(step) && isRoundSeat(step.seat);

const isHolding = (step: FeatureRecord): step is HoldingStep => step["heldBy"] !== undefined;

export const hasSeatedCopies = (step: FeatureRecord): step is CopyingStep => step["copySeats"] !== undefined;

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
  if (!steps.some((step) => hasSeat(step) || hasSeatedCopies(step) || isHolding(step))) return steps;
  const { isTakenAway } = partMotions(steps, moved, unseen);
  return mapChanged(steps, (step, index) => {
    if (isSeated(step) || (hasSeat(step) && step.seat.onBody)) {
      const isLeft = isTakenAway(standingPart(step), index);
      return isLeft === (step.seat.isLeft ?? false) ? step : withSeat(step, isLeft, moved[step.id]);
    }
    if (isHolding(step)) {
      const part = heldPart(step);
      const isHeldAnew = steps
        .slice(index + 1)
        .some((later) => !later.suppressed && isHolding(later) && movedBodies(later).includes(part.bodyId));
      const isLeft = isHeldAnew || isTakenAway(part, index);
      return isLeft === (step.heldBy.isLeft ?? false) ? step : withHold(step, isLeft, moved[step.id]);
    }
    if (!hasSeatedCopies(step)) return step;
    const changed = standingCopies(step).flatMap(({ isLeft, ...copy }) =>
      isTakenAway(copy, index) !== isLeft ? [copy.bodyId] : [],
    );
    return changed.length > 0 ? withCopiesLeft(step, changed, moved[step.id]) : step;
  });
}

/** The library parts that a step has put into holes or on posts. */
export function seatedParts(step: FeatureRecord): readonly StandingPart[] {
  if (isSeated(step)) return [standingPart(step)];
  return hasSeatedCopies(step) ? standingCopies(step) : [];
}

const standingPart = ({ id, plane, center, seat }: PlacedPart): StandingPart => ({
  bodyId: featureBodyId(id),
  hostId: seat.face.bodyId,
  center,
  axis: plane.kind === "face" ? plane.face.signature.normal : null,
});

const heldPart = (step: HoldingStep): StandingPart => ({
  bodyId: movedBodies(step)[0] ?? "",
  hostId: step.heldBy.face.bodyId,
  center: step.heldBy.at,
  axis: step.heldBy.along,
});

const standingCopies = ({ copySeats }: CopyingStep): readonly (StandingPart & { readonly isLeft: boolean })[] =>
  Object.entries(copySeats).flatMap(([bodyId, { face, center, axis, isLeft = false }]) =>
    face ? [{ bodyId, hostId: face.bodyId, center, axis, isLeft }] : [],
  );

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

/** Likewise. */
const withHold = (step: HoldingStep, isLeft: boolean, moved?: readonly MovedReference[]): FeatureRecord =>
  changedOnce(step, moved, () => {
    const present = withPresentHold(step, moved);
    const { isLeft: _before, ...hold } = present.heldBy;
    return { ...present, heldBy: { ...hold, ...(isLeft && { isLeft }) } };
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
