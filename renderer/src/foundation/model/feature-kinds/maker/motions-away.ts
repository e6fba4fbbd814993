import { footOnLine, vecAdd, vecDistance, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  composePlacements,
  rotationSteps,
  shiftSteps,
  transformPointBy,
  type PlacementStep,
} from "#foundation/geometry/placement.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import {
  isMovedBody,
  type MovedBody,
  type MovedReference,
  type MovedReferences,
} from "../../references/follow-references.ts";
import type { MoveFeature } from "../document/boolean-and-move.ts";
import type { TransformFeature } from "../modeling/transform.ts";
import type { TranslateFeature } from "../modeling/translate.ts";

type Motion = MoveFeature | TransformFeature | TranslateFeature;
type MovingStep = FeatureRecord & { readonly bodyId?: string; readonly bodyIds?: readonly string[] };

interface Placement extends MovedBody {
  /** The part has followed what it stands on, of which only single faces moved. */
  readonly isTakenAlong?: boolean;
  /** By its joint, which goes on holding the part on what it stands on. */
  readonly isPosed?: boolean;
}

type Placements = readonly Placement[];

const SAME_PLACE = 1e-3;

export const isMotion = (step: FeatureRecord): step is Motion => ["move", "transform", "translate"].includes(step.kind);

/** A library part in a hole or on a post. */
export interface StandingPart {
  readonly bodyId: string;
  /** The body that it stands on. */
  readonly hostId: string;
  readonly center: Vec3;
  readonly axis: Vec3 | null;
}

/** What the steps do with library parts that stand somewhere. */
interface PartMotions {
  /** The part after a step, given as it stands after an earlier one. */
  readonly standingAt: (part: StandingPart, earlier: number, index: number) => StandingPart;
  /**
   * Whether the steps behind one take the part away from where it stands after that one. It counts as taken away by
   * steps that may move it and are unseen.
   */
  readonly isTakenAway: (part: StandingPart, index: number) => boolean;
}

export function partMotions(
  steps: readonly FeatureRecord[],
  moved: MovedReferences,
  unseen: ReadonlySet<string>,
): PartMotions {
  const motions = steps.map((step) => motionsOf(step, moved[step.id]));
  const untold = steps.map((step) => (unseen.has(step.id) && mayMove(step) ? movedBodies(step) : []));
  return {
    standingAt: (part, earlier, index) => standingAfter(part, motions.slice(earlier + 1, index + 1).flat()),
    isTakenAway: (part, index) =>
      isAway(part, motions.slice(index + 1).flat()) ||
      untold.slice(index + 1).some((ids) => ids.includes(part.bodyId) && !ids.includes(part.hostId)),
  };
}

function standingAfter(part: StandingPart, motions: Placements): StandingPart {
  const own = motions.filter(({ movedBodyId }) => movedBodyId === part.bodyId);
  const center = placeAfter(own, part.center);
  return { ...part, center, axis: part.axis && vecSub(placeAfter(own, vecAdd(part.center, part.axis)), center) };
}

/** Not along its axis, and not together with what it stands on. */
function isAway({ bodyId, hostId, center, axis }: StandingPart, motions: Placements): boolean {
  const own = motions.filter(({ movedBodyId }) => movedBodyId === bodyId);
  if (!axis || own.length === 0) return false;
  const hasPose = own.some(({ isPosed }) => isPosed);
  const beneath = motions.filter(({ movedBodyId, isTakenAlong, isPosed }) => {
    if (isPosed && hasPose) return movedBodyId === bodyId;
    return movedBodyId === hostId || (movedBodyId === bodyId && isTakenAlong);
  });
  const [from, to] = [placeAfter(beneath, center), placeAfter(own, center)];
  const along = vecSub(placeAfter(beneath, vecAdd(center, axis)), from);
  return vecDistance(to, footOnLine(to, from, along)) > SAME_PLACE;
}

const placeAfter = (motions: Placements, point: Vec3): Vec3 =>
  motions.reduce((place, { placement }) => transformPointBy(placement, place), point);

/** Where a step has turned or aligned a body depends on the model, so only the last evaluation knows that. */
function motionsOf(step: FeatureRecord, moved: readonly MovedReference[] = []): Placements {
  if (step.suppressed || step["copy"] === true) return [];
  if (!isMotion(step)) {
    const isTakenAlong = step["partIds"] !== undefined;
    return moved.filter(isMovedBody).map(({ movedBodyId, placement }) => ({ movedBodyId, placement, isTakenAlong }));
  }
  const placement = composePlacements(placementSteps(step));
  const isPosed = step.kind === "transform" && step.hold !== undefined;
  return movedBodies(step).map((movedBodyId) => ({ movedBodyId, placement, isPosed }));
}

export const movedBodies = ({ bodyId, bodyIds = [] }: MovingStep): readonly string[] => [
  ...(bodyId ? [bodyId] : []),
  ...bodyIds,
];

/** Where to, only the evaluation knows. */
const mayMove = (step: FeatureRecord): step is MovingStep =>
  !step.suppressed &&
  (step.kind === "align" ||
    (step.kind === "rotateAxis" && step["copy"] === false) ||
    (step.kind === "mirror" && step["keepOriginal"] === false));

export function placementSteps(motion: Motion): readonly PlacementStep[] {
  if (motion.kind === "transform") return rotationSteps(motion);
  return shiftSteps(motion.kind === "move" ? [motion.dx, motion.dy, motion.dz] : vecSub(motion.to, motion.from));
}
