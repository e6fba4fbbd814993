/*
 * Turns a motion into the course of joint values from which the range is cut. Positions from 0 to
 * 1 are mapped to the swept value, and a reading lists the effective values of the DOFs, couplings
 * left out, in one fixed order. The angle chains hold indices into that same list, so both have to
 * be built from the same filtered `dofs`. A reading throws when a joint that can't show its
 * movement would have to move.
 */
import type { AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { clampDofValues, effectiveDofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { assemblyDofs, jointDofIds, type AssemblyDof } from "#foundation/model/assembly/kinematics/dofs.ts";
import { jointTree } from "#foundation/model/assembly/kinematics/joint-tree.ts";
import { sceneOfContext } from "#foundation/model/assembly/pose-source.ts";

import { MotionSweepError } from "../motion-errors.ts";

import type { JointCourse } from "./cuts.ts";
import type { SweptMotion } from "./swept-motion.ts";

/** For each of the parts, the ids of the joints that move it. */
function jointsAbove({ assembly, membership }: AssemblyScene, moved: Iterable<string>): readonly (readonly string[])[] {
  const tree = jointTree(assembly.joints);
  return Array.from(moved, (part) => {
    // Grows while it is gone through, up to the root.
    const parts = new Set([part]);
    // A Set's loop also visits what is added on the way. A part with neither parent nor carrier
    // adds itself, which changes nothing and ends the climb.
    for (const below of parts) parts.add(tree.get(below)?.parent ?? membership.carriedBy.get(below) ?? below);
    return [...parts].flatMap((key) => tree.get(key)?.joint.id ?? []);
  });
}

function angleChains(scene: AssemblyScene, dofs: readonly AssemblyDof[]): JointCourse["chains"] {
  // The index counts all of `dofs`, not just the angles, to match the order of `valuesAt`: an
  // angle that follows one length gets 1.
  const angleOf = new Map(dofs.flatMap(({ unit, ownerId }, index) => (unit === "deg" ? [[ownerId, index]] : [])));
  const chains = jointsAbove(scene, jointTree(scene.assembly.joints).keys());
  return chains.map((joints) => joints.flatMap((id) => angleOf.get(id) ?? []));
}

/** Such as that of a part whose Items folder was deleted. */
function jointsWithoutBodies(scene: AssemblyScene): readonly AssemblyJoint[] {
  // A joint moves something if it lies between a part that owns bodies and the root; the rest of
  // the tree is left over.
  const moving = new Set(jointsAbove(scene, new Set(scene.membership.ownerOf.values())).flat());
  return [...jointTree(scene.assembly.joints).values()].flatMap(({ joint }) => (moving.has(joint.id) ? [] : [joint]));
}

/** Formulas are read a little more often than every `tolerance`, which keeps off the beat of round frequencies. */
export function jointCourse(motion: SweptMotion, tolerance: number): JointCourse {
  const { from, to, context, keys, hasFormulas } = motion;
  const scene = sceneOfContext(context);
  const { assembly, axes } = scene;
  const dofs = assemblyDofs(assembly).filter(({ kind }) => kind !== "coupling");
  const lost = dofs.filter(({ ownerId }) => axes.missing.includes(ownerId));
  const empty = jointsWithoutBodies(scene);
  const effectiveAt = (value: number) => effectiveDofValues(assembly, clampDofValues(assembly, motion.valuesAt(value)));
  // Joints without bodies are compared with the start of the range, not with 0, so one that merely
  // rests at another value is let through.
  const first = empty.length > 0 ? effectiveAt(from) : undefined;
  // From 2 to 6 a key at 3 lands at 0.25, from 6 to 2 at 0.75, so a falling range reverses the
  // keys and they need sorting. Keys on the ends drop out here because 0 and 1 are added below.
  const inner = keys.map((key) => (key - from) / (to - from)).filter((position) => position > 0 && position < 1);
  return {
    valuesAt(position) {
      // The end is answered as given, since adding the difference back to `from` may round to a
      // neighbouring number.
      const values = effectiveAt(position === 1 ? to : from + position * (to - from));
      // These would move nothing, which would be proven clear.
      const stuck = lost.find(({ id }) => values.get(id) !== 0);
      const joint = stuck && assembly.joints.find(({ id }) => id === stuck.ownerId);
      if (joint) throw new MotionSweepError(`Joint "${joint.name}" has lost its axis`, "unsupported");
      const idle = empty.find((each) => jointDofIds(each).some((id) => values.get(id) !== first?.get(id)));
      if (idle) throw new MotionSweepError(`Joint "${idle.name}" moves no body`, "unsupported");
      return dofs.map(({ id }) => values.get(id) ?? 0);
    },
    chains: angleChains(scene, dofs),
    keys: [0, ...new Set(inner.toSorted((a, b) => a - b)), 1],
    readings: hasFormulas ? Math.abs(to - from) / tolerance + 1 : 0,
  };
}
