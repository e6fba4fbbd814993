import { NO_PLACEMENT, placementProduct, type RigidTransform } from "#foundation/geometry/placement.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";
import { explodePhases, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import type { ExplodeScene, ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";

import { unitsOfScene } from "../evaluation/evaluate-view.ts";
import { stepBodiesOf } from "../evaluation/step-bodies.ts";
import { stepMotion } from "../evaluation/step-motion.ts";

import { spreadPhase, stepPhase, type PhaseMotion } from "./phase-motion.ts";

interface Leg {
  readonly phase: number;
  readonly after: RigidTransform;
}

/** Where the parts are during a whole view. */
export class ViewCourse {
  readonly phases: readonly PhaseMotion[];
  /** Where each part is after the phases that move it, in their order. */
  readonly #legs = new Map<ExplodeUnit, Leg[]>();

  constructor(scene: ExplodeScene, view: ExplodeView) {
    const units = unitsOfScene(scene);
    const ownerOf = new Map(scene.units.flatMap((unit) => unit.ownBodyIds.map((id) => [id, unit] as const)));
    const bodiesOf = stepBodiesOf(scene, view);
    const centre = scene.bounds ? boundsCentre(scene.bounds) : ([0, 0, 0] as const);
    this.phases = explodePhases(view).map((phase, index) => {
      const step = phase.kind === "step" ? view.steps[phase.index] : undefined;
      const named = (step?.components ?? []).flatMap((ref) => units.get(componentRefKey(ref)) ?? []);
      const moving = new Set([...bodiesOf(named)].flatMap((id) => ownerOf.get(id) ?? []));
      const [first] = named;
      const before = first ? this.before(first, index) : NO_PLACEMENT;
      const motion =
        phase.kind === "auto"
          ? spreadPhase(scene, phase.amount)
          : stepPhase(stepMotion(step ?? NO_STEP, named, centre, before), [...moving]);
      for (const unit of phase.kind === "auto" ? scene.units : moving) {
        const after = placementProduct(motion.placementAt(unit, 1), this.before(unit, index));
        this.#legs.set(unit, [...(this.#legs.get(unit) ?? []), { phase: index, after }]);
      }
      return motion;
    });
  }

  before(unit: ExplodeUnit, phase: number): RigidTransform {
    return this.#legs.get(unit)?.findLast((leg) => leg.phase < phase)?.after ?? NO_PLACEMENT;
  }

  placement(unit: ExplodeUnit, phase: number, progress: number): RigidTransform {
    const motion = this.phases[phase];
    const before = this.before(unit, phase);
    return motion?.moves(unit) ? placementProduct(motion.placementAt(unit, progress), before) : before;
  }
}

const NO_STEP = { id: "", name: "", components: [], direction: "auto", distance: 0 } as const;
