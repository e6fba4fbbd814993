import type { Assembly } from "../assembly-document.ts";
import type { DofValues } from "../kinematics/dof-values.ts";

/** Takes degrees of freedom out of couplings and poses; a coupling that is left without gears goes too. */
export function pruneDofs(assembly: Assembly, ids: readonly string[]): Assembly {
  if (ids.length === 0) return assembly;
  const pruned = new Set(ids);
  /** Null when nothing is taken out. */
  const without = (values: DofValues): DofValues | null => {
    const entries = Object.entries(values);
    const kept = entries.filter(([id]) => !pruned.has(id));
    return kept.length < entries.length ? Object.fromEntries(kept) : null;
  };
  const geared = assembly.couplings.map((coupling) => {
    const gears = without(coupling.gears);
    return gears ? { ...coupling, gears } : coupling;
  });
  for (const { id, gears } of geared) if (Object.keys(gears).length === 0) pruned.add(id);
  const poses = assembly.poses.map((pose) => {
    const values = without(pose.values);
    return values ? { ...pose, values } : pose;
  });
  return { ...assembly, couplings: geared.filter(({ id }) => !pruned.has(id)), poses };
}
