import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory, type BooleanKind, type BooleanOptions } from "#kernel/operations/boolean.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

/** Fractions of the larger shape's diagonal. */
const FUZZY_FACTORS = [1e-6, 1e-5, 1e-4];
export const MIN_FUZZY = 1e-4;
const MAX_FUZZY = 0.01;
/** Small shapes get this tolerance as well, in millimetres. */
const WORTHWHILE_FUZZY = 0.001;

export interface FuzzyResult {
  readonly built: OperationResult;
  /** In millimetres; absent where leaving coplanar faces separate was enough. */
  readonly fuzzy?: number;
  /** Whether coplanar faces were joined. */
  readonly simplify: boolean;
}

export interface RetryOptions {
  /** Begins with the plain operation, but without joining coplanar faces. */
  readonly startExact: boolean;
  readonly accepts: (shape: TopoDS_Shape) => boolean;
}

/** The tolerances, in millimetres, at which shapes of that size are worth combining. */
export function fuzzyTolerances(diagonal: number): readonly number[] {
  const products = FUZZY_FACTORS.map((factor) => Math.min(Math.max(factor * diagonal, MIN_FUZZY), MAX_FUZZY));
  const isSmall = Math.max(...products) < WORTHWHILE_FUZZY;
  return [...new Set(isSmall ? [...products, WORTHWHILE_FUZZY] : products)];
}

/** For nearly coincident faces, on which the plain operation fails: the first acceptable result of growing tolerances. */
export function combineWithFuzzyRetry(
  { oc, diagonalOf, isFailure, clock }: Pick<KernelContext, "oc" | "diagonalOf" | "isFailure" | "clock">,
  kind: BooleanKind,
  target: TopoDS_Shape,
  tool: TopoDS_Shape,
  { startExact, accepts }: RetryOptions,
): FuzzyResult | undefined {
  const size = diagonalOf(target);
  // An exact box costs seconds around a free-form tool, and most tools are small.
  const isSmall = vecDistance(...roughBoxOf(oc, tool)) <= size;
  const tolerances = fuzzyTolerances(isSmall ? size : Math.max(size, diagonalOf(tool)));
  const attempts: readonly (BooleanOptions & { readonly simplify: boolean })[] = [
    ...(startExact ? [{ simplify: false }] : []),
    ...tolerances.flatMap((fuzzy) => [true, false].map((simplify) => ({ fuzzy, simplify }))),
  ];
  for (const attempt of attempts) {
    clock.requireTime();
    try {
      const built = booleanWithHistory(oc, kind, target, tool, attempt);
      if (accepts(built.shape)) return { ...attempt, built };
      built.history.free();
    } catch (error) {
      if (isFailure(error)) throw error;
    }
  }
  return undefined;
}
