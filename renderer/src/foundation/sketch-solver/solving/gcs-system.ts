import { Algorithm, SolveStatus, type GcsSystem } from "@salusoft89/planegcs";

import type { EqualUnknowns } from "./equal-unknowns.ts";
import { EquationWriter } from "../problem/equation-writer.ts";
import type { Equation } from "../problem/equations.ts";
import type { EquationGroup } from "./arrangement.ts";
import { moveToSolution } from "./nearest-solution.ts";
import type { Planegcs } from "./load-planegcs.ts";
import type { Unknown } from "../problem/unknowns.ts";

export interface GroupAnswer {
  readonly solved: boolean;
  /** Degrees of freedom left. */
  readonly freedom: number;
  readonly conflicting: readonly Equation[];
  /** Equations that say nothing new; which of several that depend on one another is up to the library. */
  readonly redundant: readonly Equation[];
}

/** Solves a group and writes its values, unless it has no solution. */
export function solveGroup(library: Planegcs, group: EquationGroup, equals: EqualUnknowns): GroupAnswer {
  const start = new Map([...group.unknowns].map((unknown) => [unknown, equals.valueOf(unknown)]));
  if (moveToSolution(group, equals)) {
    const answer = askLibrary(library, group, equals);
    if (answer.solved && answer.conflicting.length === 0) return answer;
    for (const [unknown, value] of start) equals.setValue(unknown, value);
  }
  return askLibrary(library, group, equals);
}

function askLibrary(library: Planegcs, group: EquationGroup, equals: EqualUnknowns): GroupAnswer {
  const gcs = new library.GcsSystem();
  const params = writeGroup(gcs, group, equals);
  const status = gcs.solve_system(Algorithm.DogLeg);
  const solved = status === SolveStatus.Success || status === SolveStatus.Converged;
  const answer = {
    solved,
    freedom: gcs.dof(),
    conflicting: equationsOf(group, gcs.get_conflicting()),
    redundant: equationsOf(group, gcs.get_redundant()),
  };
  if (solved) {
    gcs.apply_solution();
    for (const unknown of group.unknowns) {
      const param = params.get(unknown);
      if (param !== undefined) equals.renewValue(unknown, gcs.get_p_param(param));
    }
  }
  release(gcs);
  return answer;
}

/** The degrees of freedom of a group where it stands. */
export function groupFreedom(library: Planegcs, group: EquationGroup, equals: EqualUnknowns): number {
  const gcs = new library.GcsSystem();
  writeGroup(gcs, group, equals);
  gcs.set_max_iterations(0);
  gcs.solve_system(Algorithm.DogLeg);
  const freedom = gcs.dof();
  release(gcs);
  return freedom;
}

function writeGroup(
  gcs: GcsSystem,
  { parts: equations }: EquationGroup,
  equals: EqualUnknowns,
): ReadonlyMap<Unknown, number> {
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
  equations.forEach((equation, index) => equation.write(writer, [index + 1, true, 1]));
  writer.free();
  // Without anything to solve the library would not look at the equations at all.
  const ballast = gcs.push_p_param(0, false);
  gcs.add_constraint_equal(ballast, gcs.push_p_param(0, true), equations.length + 1, true, 0, 1);
  return params;
}

function equationsOf(
  { parts: equations }: EquationGroup,
  tags: ReturnType<GcsSystem["get_redundant"]>,
): readonly Equation[] {
  const reported = Array.from({ length: tags.size() }, (_, i) => equations[tags.get(i) - 1]);
  tags.delete();
  return reported.filter((equation) => equation !== undefined);
}

function release(gcs: GcsSystem): void {
  gcs.clear_data();
  gcs.delete();
}
