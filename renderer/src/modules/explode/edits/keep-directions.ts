import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecDistance, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { bodyMotion, type BodyMotion } from "#foundation/model/evaluation/body-motion.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { turnOfRebuilt } from "#foundation/model/evaluation/turn-of-rebuilt.ts";
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeDirection, ExplodeStep, ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { boundsOverlap, growBounds } from "#foundation/model/explode/unit-bounds.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";

/** Between parts that touch, in millimetres, and for a part that stays where it was. */
const CLOSE = 0.1;

interface KnownModel {
  readonly views: readonly ExplodeView[];
  readonly bodies: readonly ResultBody[];
}

/** How the parts of a step were turned or mirrored, together with those that they come out of. */
function motionOfStep(step: ExplodeStep, { bodies }: KnownModel, state: DocumentState): BodyMotion | null {
  const { ownerOf } = currentAssemblyScene(state).membership;
  const parts = new Set(step.components.map(componentRefKey));
  const isMoving = ({ id }: ResultBody): boolean => parts.has(ownerOf.get(id) ?? "");
  const before = bodies.find(isMoving);
  const after = before && findBody(state.evaluation, before.id);
  if (!after || after === before) return null;
  const around = growBounds(before, CLOSE);
  const isHeld = bodies.some(
    (other) => !isMoving(other) && boundsOverlap(around, other) && findBody(state.evaluation, other.id) === other,
  );
  // A part that is only turned on its spot leaves the others as before.
  if (isHeld && vecDistance(boundsCentre(before), boundsCentre(after)) <= CLOSE) return null;
  const turn = turnOfRebuilt(before, after);
  return bodyMotion(before, after) ?? (turn && { carry: turn, isMirrored: false });
}

function carried(direction: ExplodeDirection, { carry }: BodyMotion, sign: 1 | -1 = 1): ExplodeDirection {
  if (direction === "auto") return direction;
  const way = vecNormalize(direction);
  const [x, y, z] = vecScale(vecSub(carry(way), carry([0, 0, 0])), sign);
  // Motions are read from single-precision meshes.
  const next: Vec3 = [roundTo(x, 4), roundTo(y, 4), roundTo(z, 4)];
  return vecDistance(next, way) <= 1e-3 ? direction : next;
}

function carriedStep(step: ExplodeStep, motion: BodyMotion): ExplodeStep {
  const { rotate } = step;
  const direction = carried(step.direction, motion);
  // In a mirror, what turned clockwise turns anticlockwise.
  const axis = rotate && carried(rotate.axis, motion, motion.isMirrored ? -1 : 1);
  if (direction === step.direction && axis === rotate?.axis) return step;
  return { ...step, direction, ...(rotate && axis && { rotate: { ...rotate, axis } }) };
}

/** When parts are turned or mirrored, the ways along which exploded views take them out go along, in the same undo step. */
export function keepDirectionsWithParts(): void {
  let known: KnownModel = { views: [], bodies: [] };
  documentStore.subscribe((state, former) => {
    const { features, evaluation, evaluationPending, assemblyDocument, documentGeneration } = state;
    const { explodeViews } = assemblyDocument;
    if (documentGeneration !== former.documentGeneration) known = { views: [], bodies: [] };
    if (evaluation === former.evaluation) {
      const isAhead = evaluationPending || features !== former.features;
      if (!isAhead) known = { views: explodeViews, bodies: evaluation.bodies };
      return;
    }
    const steps = new Set(known.views.flatMap((view) => view.steps));
    const views = mapChanged(explodeViews, (view) => {
      const changed = mapChanged(view.steps, (step) => {
        // Undo and redo bring steps back that fit already.
        const motion = steps.has(step) ? motionOfStep(step, known, state) : null;
        return motion ? carriedStep(step, motion) : step;
      });
      return changed === view.steps ? view : { ...view, steps: changed };
    });
    known = { views, bodies: evaluation.bodies };
    if (views !== explodeViews) {
      documentStore.setState({ assemblyDocument: { ...assemblyDocument, explodeViews: views } });
    }
  });
}
