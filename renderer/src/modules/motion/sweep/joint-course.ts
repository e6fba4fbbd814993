import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { clampDofValues, effectiveDofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { assemblyDofs, type AssemblyDof } from "#foundation/model/assembly/kinematics/dofs.ts";
import { jointTree } from "#foundation/model/assembly/kinematics/joint-tree.ts";
import { sceneOfContext } from "#foundation/model/assembly/pose-source.ts";

import { MotionSweepError } from "../motion-errors.ts";

import type { JointCourse } from "./cuts.ts";
import type { SweptMotion } from "./swept-motion.ts";

function angleChains({ assembly, membership }: AssemblyScene, dofs: readonly AssemblyDof[]): JointCourse["chains"] {
  const tree = jointTree(assembly.joints);
  const angleOf = new Map(dofs.flatMap(({ unit, ownerId }, index) => (unit === "deg" ? [[ownerId, index]] : [])));
  return [...tree.keys()].map((part) => {
    // Grows while it is gone through, up to the root.
    const parts = new Set([part]);
    for (const below of parts) parts.add(tree.get(below)?.parent ?? membership.carriedBy.get(below) ?? below);
    return [...parts].flatMap((key) => angleOf.get(tree.get(key)?.joint.id ?? "") ?? []);
  });
}

/** Formulas are read a little more often than every `tolerance`, which keeps off the beat of round frequencies. */
export function jointCourse(motion: SweptMotion, tolerance: number): JointCourse {
  const { from, to, context, keys, hasFormulas } = motion;
  const scene = sceneOfContext(context);
  const { assembly, axes } = scene;
  const dofs = assemblyDofs(assembly).filter(({ kind }) => kind !== "coupling");
  const lost = dofs.filter(({ ownerId }) => axes.missing.includes(ownerId));
  const inner = keys.map((key) => (key - from) / (to - from)).filter((position) => position > 0 && position < 1);
  return {
    valuesAt(position) {
      const given = motion.valuesAt(position === 1 ? to : from + position * (to - from));
      const values = effectiveDofValues(assembly, clampDofValues(assembly, given));
      // It would move nothing, which would be proven clear.
      const stuck = lost.find(({ id }) => values.get(id) !== 0);
      const joint = stuck && assembly.joints.find(({ id }) => id === stuck.ownerId);
      if (joint) throw new MotionSweepError(`Joint "${joint.name}" has lost its axis`, "unsupported");
      return dofs.map(({ id }) => values.get(id) ?? 0);
    },
    chains: angleChains(scene, dofs),
    keys: [0, ...new Set(inner.toSorted((a, b) => a - b)), 1],
    readings: hasFormulas ? Math.abs(to - from) / tolerance + 1 : 0,
  };
}
