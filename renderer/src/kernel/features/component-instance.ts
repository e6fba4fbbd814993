/*
 * Copies a component's bodies to each placement of an instance step and adds the copies to the
 * evaluation state. Every source is looked up before the first copy is added, so a missing body
 * stops the step with nothing placed. For each placement, one list of steps moves the shapes and
 * also yields the matrix and motion that the copies carry.
 */
import {
  columnMatrixOf,
  composePlacements,
  shiftSteps,
  turnSteps,
  type PlacementStep,
} from "#foundation/geometry/placement.ts";
import { copyBodyId } from "#foundation/model/document/project-document.ts";
import {
  instanceSourceBodyIds,
  type ComponentInstanceFeature,
  type InstancePlacement,
} from "#foundation/model/feature-kinds/assembly/component-instance.ts";
import { movedFaceStyles } from "#kernel/meshes/current-face-styles.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { motionAfter, transformedBody } from "./transform-body.ts";

export function evaluateComponentInstance(
  feature: ComponentInstanceFeature,
  state: EvaluationState,
  context: KernelContext,
): void {
  const { id: featureId, placements } = feature;
  const sources = instanceSourceBodyIds(feature).map(
    (id) => state.bodies.get(id) ?? context.fail(`Missing reference: body "${id}" (the component's body was deleted)`),
  );
  if (sources.length === 0) {
    context.fail("The instance lists no bodies of its component: edit the step and choose the component again");
  }
  for (const [index, placed] of placements.entries()) {
    const steps = instanceSteps(placed);
    const motion = composePlacements(steps);
    const placement = columnMatrixOf(motion);
    for (const [position, source] of sources.entries()) {
      const { shape, faces } = transformedBody(context, state, featureId, source, steps, "Instance");
      const instance = { featureId, index, sourceBodyId: source.id, placement, shape, sourceShape: source.shape };
      // Ids run through all the bodies of one placement before the next: with two sources, the
      // first body at placement 1 gets number 2. Changing the number of sources therefore
      // renumbers the copies of later placements.
      const id = copyBodyId(featureId, index * sources.length + position);
      const name = `${source.name} (${index + 1})`;
      const look = movedFaceStyles(source, faces);
      const body = { id, name, createdBy: featureId, shape, faces, instance, ...look };
      context.addBody(state, body, source.color).motion = motionAfter(source, motion);
    }
  }
}

/**
 * Turn and shift don't commute, so their order in the list matters. Without an origin the turn's
 * axis runs through zero.
 */
const instanceSteps = ({ translate, rotate }: InstancePlacement): readonly PlacementStep[] => [
  ...(rotate ? turnSteps(rotate.origin ?? [0, 0, 0], rotate.axis, rotate.angle) : []),
  ...shiftSteps(translate),
];
