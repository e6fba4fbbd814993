/*
 * Works out where an exploded view puts the bodies at a playback position. The phases are played
 * in order on one Motion, where each builds on the placements that earlier ones left, and the
 * result is then turned into column matrices. An evaluation starts from the unexploded scene, so a
 * position gives the same answer whether it is reached by playing or by scrubbing. Trails, the
 * step under way and the names of missing parts are gathered on the same pass.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { smoothstep } from "#foundation/basics/math/smoothstep.ts";
import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  columnMatrixOf,
  NO_PLACEMENT,
  placementMatrix,
  placementProduct,
  rigidTransformOf,
  transformPointBy,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import { isIdentityPose } from "#foundation/geometry/rigid-pose.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";
import {
  explodePhases,
  phaseCount,
  stepOffset,
  type ExplodeStep,
  type ExplodeView,
} from "#foundation/model/explode/explode-view.ts";
import { explodeLayoutOf, layoutOffsets } from "#foundation/model/explode/layout/explode-layout.ts";
import type { ExplodeScene, ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";

import { stepBodiesOf } from "./step-bodies.ts";
import { stepMotion, stepPlacement } from "./step-motion.ts";

/** The way that a part has gone from its place. */
export interface ExplodeTrail {
  readonly unitKey: string;
  readonly from: Vec3;
  readonly to: Vec3;
}

/** The step that is under way. */
export interface ActiveStep {
  /**
   * The index among the steps of the view, which differs from the phase when a spread comes first.
   */
  readonly step: number;
  /** The middle of its parts before the step. */
  readonly from: Vec3;
  readonly direction: Vec3;
  readonly distance: number;
  /**
   * Linear, before easing: at 0.25 the parts have gone 0.156 of the distance.
   */
  readonly progress: number;
}

export interface ExplodeEvaluation {
  /** Bodies that stay have none. */
  readonly transforms: BodyTransforms;
  readonly trails: readonly ExplodeTrail[];
  readonly active: ActiveStep | null;
  /** One for each part that a step names in vain. */
  readonly problems: readonly string[];
}

/** A phase plays from its index to the next whole number. Without a step the progress is that of the whole view. */
export function explodePositionOf(view: ExplodeView, step?: number, progress = 1): number {
  // With an offset of 1 and three steps, step 1 at half progress gives 1 + 1 + 0.5 = 2.5. A step
  // past the end counts as the last, and the outer maximum turns the -1 of a view without steps
  // into 0.
  const share = clamp(progress, 0, 1);
  return step === undefined
    ? share * phaseCount(view)
    : Math.max(0, Math.min(step, view.steps.length - 1)) + stepOffset(view) + share;
}

/**
 * Keyed weakly by the scene, so an index can be collected with its scene. A scene must not change
 * its units once it has been looked up here, as the index isn't built again.
 */
const unitsByKey = new WeakMap<ExplodeScene, ReadonlyMap<string, ExplodeUnit>>();

export function unitsOfScene(scene: ExplodeScene): ReadonlyMap<string, ExplodeUnit> {
  let units = unitsByKey.get(scene);
  if (!units) {
    units = new Map(scene.units.map((unit) => [unit.key, unit]));
    unitsByKey.set(scene, units);
  }
  return units;
}

export const missingPartText = (step: ExplodeStep, key: string): string =>
  `Step "${step.name}": ${key} is not in the assembly any more`;

/**
 * Where a view puts the bodies at a position. `base` are the places that the scene was taken in; with it the transforms
 * hold those places too.
 */
export function evaluateExplodeView(
  scene: ExplodeScene,
  view: ExplodeView,
  position: number,
  { base }: { readonly base?: BodyTransforms | null } = {},
): ExplodeEvaluation {
  const moving = new Motion(scene, view);
  explodePhases(view).forEach((phase, index) => {
    // Position 1.25 gives the phases 1, 0.25 and 0. Those not yet reached are still played, at 0,
    // so that their missing parts are reported.
    const progress = clamp(position - index, 0, 1);
    if (phase.kind === "auto") moving.spread(phase.amount * progress);
    else moving.play(view.steps[phase.index], phase.index, progress);
  });
  return {
    transforms: placedBodies(moving.placements, base),
    trails: moving.trails(),
    active: moving.active,
    problems: moving.problems,
  };
}

/** The bodies under way. */
class Motion {
  /**
   * A body without an entry has not been moved by any phase so far.
   */
  readonly placements = new Map<string, RigidTransform>();
  readonly problems: string[] = [];
  active: ActiveStep | null = null;
  readonly #scene: ExplodeScene;
  readonly #centre: Vec3;
  readonly #bodiesOf: ReturnType<typeof stepBodiesOf>;
  /**
   * Where units were before the view moved them. The order of insertion is that of the trails.
   */
  readonly #starts = new Map<ExplodeUnit, Vec3>();

  constructor(scene: ExplodeScene, view: ExplodeView) {
    this.#scene = scene;
    this.#bodiesOf = stepBodiesOf(scene, view);
    // A scene without bounds has no middle, so the origin stands in.
    this.#centre = scene.bounds ? boundsCentre(scene.bounds) : [0, 0, 0];
  }

  spread(amount: number): void {
    if (amount <= 0) return;
    const offsets = layoutOffsets(explodeLayoutOf(this.#scene), amount);
    for (const unit of this.#scene.units) {
      const vector = offsets.get(unit.key);
      if (!vector) continue;
      this.#start(unit);
      // Moves just the unit's own bodies, since units have offsets of their own and carrying
      // others along would shift those twice.
      this.#move(unit.ownBodyIds, placementMatrix({ kind: "translate", vector }));
    }
  }

  play(step: ExplodeStep | undefined, index: number, progress: number): void {
    if (!step) return;
    // Comes before the check of the progress because looking up the units is what reports missing
    // parts.
    const units = this.#unitsOf(step);
    const bodyIds = this.#bodiesOf(units);
    const [firstBody] = bodyIds;
    if (firstBody === undefined || progress <= 0) return;
    // The placement of the first body stands for the whole step. It lets an automatic direction
    // follow earlier turns: a rod along Z that was turned a quarter about Y leaves along X.
    const before = this.placements.get(firstBody) ?? NO_PLACEMENT;
    const motion = stepMotion(step, units, this.#centre, before);
    if (progress < 1) {
      const { centre: from, direction, distance } = motion;
      // At most one phase has a progress strictly between 0 and 1, so the first step found is the
      // one under way.
      this.active ??= { step: index, from, direction, distance, progress };
    }
    for (const unit of units) this.#start(unit);
    this.#move(bodyIds, stepPlacement(motion, smoothstep(progress)));
  }

  trails(): readonly ExplodeTrail[] {
    return [...this.#starts].flatMap(([{ key, ownBodyIds }, from]) => {
      // The first own body speaks for the unit. Without one, or if it has not been placed, there
      // is no trail.
      const placement = this.placements.get(ownBodyIds[0] ?? "");
      const to = placement && transformPointBy(placement, from);
      // Drops units that are back where they began or were only turned about their middle.
      return to && vecDistance(from, to) > 1e-6 ? [{ unitKey: key, from, to }] : [];
    });
  }

  #unitsOf(step: ExplodeStep): readonly ExplodeUnit[] {
    const known = unitsOfScene(this.#scene);
    return step.components.flatMap((ref) => {
      const key = componentRefKey(ref);
      const unit = known.get(key);
      if (!unit) this.problems.push(missingPartText(step, key));
      return unit ?? [];
    });
  }

  #start(unit: ExplodeUnit): void {
    // Taken from the bounds in the scene and kept from then on, so a unit that moves in several
    // steps has one trail from its first place to its present one.
    if (!this.#starts.has(unit)) this.#starts.set(unit, boundsCentre(unit.bounds));
  }

  #move(bodyIds: Iterable<string>, motion: RigidTransform): void {
    // Bodies that have moved alike go on sharing their placement.
    const moved = new Map<RigidTransform | undefined, RigidTransform>([[undefined, motion]]);
    for (const id of bodyIds) {
      const before = this.placements.get(id);
      // The new motion is applied after what the body has been through already.
      const after = moved.get(before) ?? placementProduct(motion, before ?? NO_PLACEMENT);
      moved.set(before, after);
      this.placements.set(id, after);
    }
  }
}

function placedBodies(placements: ReadonlyMap<string, RigidTransform>, base?: BodyTransforms | null): BodyTransforms {
  const placed = new Map<string, readonly number[]>();
  // Keyed by the placement object, so bodies that share one share a matrix as well. This holds
  // only without a base place, which can differ from body to body.
  const matrices = new Map<RigidTransform, readonly number[]>();
  for (const [id, placement] of placements) {
    const from = base?.get(id);
    let matrix = from ? undefined : matrices.get(placement);
    // The base place is applied first and the explosion on top of it.
    matrix ??= columnMatrixOf(from ? placementProduct(placement, rigidTransformOf(from)) : placement);
    if (!from) matrices.set(placement, matrix);
    if (!isIdentityPose(matrix)) placed.set(id, matrix);
  }
  // Bodies that no phase touched keep their base place. One with a placement was dealt with above,
  // even if it came out as identity and was left out; adding its base here would undo its move.
  for (const [id, matrix] of base ?? []) if (!placements.has(id) && !isIdentityPose(matrix)) placed.set(id, matrix);
  return placed;
}
