/*
 * Translates an equation group into parameters and constraints of planegcs, runs its DogLeg solver
 * once and copies the result back into the shared EqualUnknowns. A failed run leaves those values
 * as they were and returns false. solveGroup still measures the remaining error itself, so true
 * here means only that the library reports success or convergence.
 */
import { Algorithm, SolveStatus, type GcsSystem } from "@salusoft89/planegcs";

import { EquationWriter } from "../problem/equation-writer.ts";
import type { Unknown } from "../problem/unknowns.ts";

import type { EquationGroup } from "./arrangement.ts";
import type { EqualUnknowns } from "./equal-unknowns.ts";
import type { Planegcs } from "./load-planegcs.ts";
import type { LastResort } from "./solve-group.ts";

/** Has the library solve groups. Only where it finds a solution, the group takes new values. */
export const solveByLibrary =
  (library: Planegcs): LastResort =>
  (group, equals) =>
    solveGroupBy(library, group, equals);

function solveGroupBy(library: Planegcs, group: EquationGroup, equals: EqualUnknowns): boolean {
  const gcs = new library.GcsSystem();
  const params = writeGroup(gcs, group, equals);
  const status = gcs.solve_system(Algorithm.DogLeg);
  const isSolved = status === SolveStatus.Success || status === SolveStatus.Converged;
  if (isSolved) {
    gcs.apply_solution();
    for (const unknown of group.unknowns) {
      const param = params.get(unknown);
      // An unknown without a parameter keeps its value.
      if (param !== undefined) equals.setValue(unknown, gcs.get_p_param(param));
    }
  }
  // The system lives in WebAssembly memory, which JavaScript doesn't collect; each call must
  // release its own, solved or not.
  gcs.clear_data();
  gcs.delete();
  return isSolved;
}

/** Where the library keeps the group's unknowns. */
function writeGroup(gcs: GcsSystem, { parts }: EquationGroup, equals: EqualUnknowns): ReadonlyMap<Unknown, number> {
  gcs.set_debug_mode(0); // or it writes to the console
  const params = new Map<Unknown, number>();
  const writer = new EquationWriter(gcs, (unknown) => {
    // Equal unknowns share the parameter of their representative, so the library needs no
    // constraint to keep them equal.
    const representative = equals.representative(unknown);
    const known = params.get(representative);
    if (known !== undefined) return known;
    const param = gcs.push_p_param(equals.valueOf(unknown), equals.isFixed(unknown));
    params.set(representative, param);
    return param;
  });
  parts.forEach((equation, index) => equation.write(writer, [index + 1, true, 1]));
  writer.free();
  return params;
}
