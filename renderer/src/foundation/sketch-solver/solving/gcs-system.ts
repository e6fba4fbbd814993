import { Algorithm, SolveStatus, type GcsSystem } from "@salusoft89/planegcs";

import { EquationWriter } from "../problem/equation-writer.ts";
import type { Equation } from "../problem/equations.ts";
import type { Unknown } from "../problem/unknowns.ts";

import type { EquationGroup } from "./arrangement.ts";
import type { EqualUnknowns } from "./equal-unknowns.ts";
import type { Planegcs } from "./load-planegcs.ts";

interface LibraryAnswer {
  readonly solved: boolean;
  /** Equations that contradict one another. */
  readonly conflicting: readonly Equation[];
}

/** Has the library solve a group. The group takes the solved values, or stays where there is no solution. */
export function solveByLibrary(library: Planegcs, group: EquationGroup, equals: EqualUnknowns): LibraryAnswer {
  const gcs = new library.GcsSystem();
  const params = writeGroup(gcs, group, equals);
  const status = gcs.solve_system(Algorithm.DogLeg);
  const conflicts = gcs.get_conflicting();
  const conflicting = Array.from({ length: conflicts.size() }, (_, i) => group.parts[conflicts.get(i) - 1]);
  conflicts.delete();
  const solved = status === SolveStatus.Success || status === SolveStatus.Converged;
  if (solved) {
    gcs.apply_solution();
    for (const unknown of group.unknowns) {
      const param = params.get(unknown);
      if (param !== undefined) equals.setValue(unknown, gcs.get_p_param(param));
    }
  }
  gcs.clear_data();
  gcs.delete();
  return { solved, conflicting: conflicting.filter((equation) => equation !== undefined) };
}

/** Where the library keeps the group's unknowns. */
function writeGroup(gcs: GcsSystem, { parts }: EquationGroup, equals: EqualUnknowns): ReadonlyMap<Unknown, number> {
  gcs.set_debug_mode(0); // or it writes to the console
  const params = new Map<Unknown, number>();
  const writer = new EquationWriter(gcs, (unknown) => {
    const representative = equals.representative(unknown);
    const known = params.get(representative);
    if (known !== undefined) return known;
    const param = gcs.push_p_param(equals.valueOf(unknown), equals.isFixed(unknown));
    params.set(representative, param);
    return param;
  });
  parts.forEach((equation, index) => equation.write(writer, [index + 1, true, 1]));
  writer.free();
  // Without anything to solve the library would not look at the equations at all.
  const ballast = gcs.push_p_param(0, false);
  gcs.add_constraint_equal(ballast, gcs.push_p_param(0, true), parts.length + 1, true, 0, 1);
  return params;
}
