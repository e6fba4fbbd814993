/*
 * Turns an assembly scene into plain records that describe its components, instances, joints and
 * degrees of freedom. The whole summary is built from the component and joint summaries, each of
 * which spreads the stored record and adds what the scene has worked out about it. The scene is
 * only read. A fact that does not apply, such as a resolved axis or a carrier, is left out of the
 * record and not set to undefined.
 */
import type { AssemblyComponent, AssemblyJoint, ComponentRef } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { componentKey, componentRefLabel, parseComponentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { dofValue, effectiveDofValues, type DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { assemblyDofs, jointDofIds, type AssemblyDof } from "#foundation/model/assembly/kinematics/dofs.ts";
import { round6, roundPoint6 } from "#interface/agent-api/references/rounding.ts";

/**
 * A component that has no entry in the membership gives an empty list, so callers need no check of
 * their own.
 */
export const componentBodyIds = ({ membership }: AssemblyScene, { id }: AssemblyComponent): readonly string[] =>
  membership.bodies.get(componentKey(id)) ?? [];

/**
 * Asks only for a parent and a child, so a whole joint can be passed as it is.
 */
export const partNames = (
  { assembly, instanceNames }: AssemblyScene,
  { parent, child }: Record<"parent" | "child", ComponentRef>,
) => ({
  parentName: componentRefLabel(assembly, parent, instanceNames),
  childName: componentRefLabel(assembly, child, instanceNames),
});

/**
 * The stored joint is spread first, so a computed field would win over a stored one of the same
 * name. Problems are matched by their owner's id and cut down to their messages.
 */
export function jointSummary(scene: AssemblyScene, joint: AssemblyJoint) {
  // Undefined where the scene resolved no axis, and then `resolvedAxis` is absent. Whether the
  // axis counts as missing is read from the scene's own list, not concluded from this.
  const axis = scene.axes.axes.get(joint.id);
  return {
    ...joint,
    ...partNames(scene, joint),
    dofs: jointDofIds(joint),
    ...(axis && { resolvedAxis: { origin: roundPoint6(axis.origin), direction: roundPoint6(axis.direction) } }),
    missing: scene.axes.missing.includes(joint.id),
    problems: scene.problems.filter(({ ownerId }) => ownerId === joint.id).map(({ message }) => message),
  };
}

function componentSummary(scene: AssemblyScene, component: AssemblyComponent) {
  // Only a carrier that is itself a component is reported. When an instance carries this one,
  // `carriedBy` is left out just as it is when nothing does.
  const carrier = parseComponentRefKey(scene.membership.carriedBy.get(componentKey(component.id)) ?? "");
  return {
    ...component,
    bodyIds: componentBodyIds(scene, component),
    ...(carrier?.kind === "component" && { carriedBy: carrier.componentId }),
    instances: scene.instanceSteps
      .filter(({ source }) => source.kind === "component" && source.componentId === component.id)
      .map(({ id, name, placements }) => ({ featureId: id, name, copies: placements.length })),
  };
}

/**
 * Takes the values apart from the scene, so the same scene can be summed up for different poses.
 */
export function assemblySummary(scene: AssemblyScene, values: DofValues) {
  const { assembly, membership, problems, axes } = scene;
  const effectiveValues = effectiveDofValues(assembly, values);
  const dofSummary = (dof: AssemblyDof) => {
    // `value` is what was passed in for this degree of freedom, and `effective` is what
    // `effectiveDofValues` makes of the whole set. Only the effective one is rounded, and it is
    // absent when there is no entry for the id.
    const effective = effectiveValues.get(dof.id);
    const value = dofValue(values, dof.id);
    return { ...dof, value, ...(effective !== undefined && { effective: round6(effective) }) };
  };
  return {
    components: assembly.components.map((component) => componentSummary(scene, component)),
    instances: [...membership.bodies].flatMap(([key, bodyIds]) => {
      // The membership map holds components and instances under one kind of key. Returning an
      // empty array lets `flatMap` drop the entries that are not instances.
      const ref = parseComponentRefKey(key);
      return ref?.kind === "instance" ? { ref, bodyIds } : [];
    }),
    joints: assembly.joints.map((joint) => jointSummary(scene, joint)),
    couplings: assembly.couplings,
    poses: assembly.poses,
    dofs: assemblyDofs(assembly).map(dofSummary),
    problems,
    missingAxes: axes.missing,
  };
}
