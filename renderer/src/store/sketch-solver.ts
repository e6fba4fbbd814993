import type { SketchSolver } from "#foundation/sketch-solver/solve-request.ts";

type ParameterSource = () => ReadonlyMap<string, number>;

let createSolver: (() => SketchSolver) | null = null;
let solver: SketchSolver | null = null;
let currentParameters: ParameterSource = () => new Map();

/** The next solve starts a new solver. */
export function setSketchSolverFactory(create: () => SketchSolver): void {
  solver?.dispose?.();
  solver = null;
  createSolver = create;
}

/** The values that sketch dimensions may name. */
export function setSolverParameterSource(source: ParameterSource): void {
  currentParameters = source;
}

/** The one solver of all sketch edits; it is made when it is first needed. */
export function getSketchSolver(): SketchSolver {
  if (!createSolver) throw new Error("No sketch solver is available");
  solver ??= withParameters(createSolver());
  return solver;
}

const withParameters = (inner: SketchSolver): SketchSolver => ({
  solve: (request) => inner.solve({ ...request, paramValues: request.paramValues ?? [...currentParameters()] }),
  dispose: () => inner.dispose?.(),
});
