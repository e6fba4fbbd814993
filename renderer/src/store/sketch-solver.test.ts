/*
 * Follows the shared solver through its life by logging what two fake solvers are asked to do. The
 * log's order is the proof: a solver is made at first use, reused, and disposed of when the
 * factory changes.
 */
import { expect, it } from "vitest";

import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import type { SketchSolver, SolveRequest } from "#foundation/sketch-solver/solve-request.ts";
import { getSketchSolver, setSketchSolverFactory, setSolverParameterSource } from "#store/sketch-solver.ts";

it("makes one solver when it is needed, tells it the document's parameters, and replaces it", async () => {
  const log: string[] = [];
  const solverCalled =
    (name: string): (() => SketchSolver) =>
    () => {
      log.push(`${name} made`);
      return {
        async solve({ sketch, paramValues }: SolveRequest) {
          log.push(`${name} solves with ${JSON.stringify(paramValues)}`);
          return {
            status: "ok",
            sketch,
            message: null,
            determined: null,
            dof: 0,
            conflicting: [],
            redundant: [],
            ms: 0,
          };
        },
        dispose: () => void log.push(`${name} disposed`),
      };
    };

  setSketchSolverFactory(solverCalled("A"));
  expect(log).toEqual([]);
  await getSketchSolver().solve({ sketch: EMPTY_SKETCH });
  // The source is asked at each solve, so the running solver gets the new value without being made
  // again.
  setSolverParameterSource(() => new Map([["wall", 2]]));
  await getSketchSolver().solve({ sketch: EMPTY_SKETCH });
  // Values in the request win over the source: 3 is passed on, not 2.
  await getSketchSolver().solve({ sketch: EMPTY_SKETCH, paramValues: [["wall", 3]] });
  // Disposes of A at once, but B is made only by the next request; the parameter source stays, so
  // B gets wall 2.
  setSketchSolverFactory(solverCalled("B"));
  await getSketchSolver().solve({ sketch: EMPTY_SKETCH });
  expect(log).toEqual([
    "A made",
    "A solves with []",
    'A solves with [["wall",2]]',
    'A solves with [["wall",3]]',
    "A disposed",
    "B made",
    'B solves with [["wall",2]]',
  ]);
});
