import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { hasFaces } from "#kernel/library/shapes.ts";
import type { CombineOperation, KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory, type BooleanKind } from "#kernel/operations/boolean.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { combineWithFuzzyRetry, type FuzzyResult } from "./fuzzy-boolean.ts";
import { haveNearlyCoincidentFaces } from "./nearly-coincident.ts";
import { problemWith, type ResultProblem } from "./result-problem.ts";

const KIND: Readonly<Record<CombineOperation, BooleanKind>> = { join: "fuse", cut: "cut", intersect: "common" };
const WORD = { join: "union", cut: "subtraction", intersect: "intersection" } as const;

/** The plain boolean, unless there is reason to doubt it and a better one is found. */
export function trustedBoolean(
  context: KernelContext,
  target: NamedShape,
  tool: NamedShape,
  operation: CombineOperation,
  /** Shapes that come from a mesh often give unsound results without a word. */
  alwaysCheck: boolean,
): OperationResult {
  const { oc, isFailure, describeError, warn } = context;
  const kind = KIND[operation];
  let exact: OperationResult | undefined;
  let failure: unknown;
  try {
    exact = booleanWithHistory(oc, kind, target.shape, tool.shape);
  } catch (error) {
    if (isFailure(error)) throw error;
    failure = error;
  }
  const problem =
    exact && (alwaysCheck || isDoubtful(context, target, tool, operation, exact))
      ? problemWith(context, target, tool, operation, exact.shape)
      : undefined;
  if (exact && !problem) return exact;

  const better = combineWithFuzzyRetry(context, kind, target.shape, tool.shape, {
    startExact: problem === "invalid",
    accepts: (shape) => problemWith(context, target, tool, operation, shape) === undefined,
  });
  if (better) {
    warn(`The ${WORD[operation]} ${describeRetry(better, problem)}`);
    exact?.history.free();
    return better.built;
  }
  if (!exact) throw new FeatureError(`Boolean failed: ${describeError(failure)}`);
  return exact;
}

/** Checking every result would take as long as the booleans themselves. */
function isDoubtful(
  { oc, volumeOf }: KernelContext,
  target: NamedShape,
  tool: NamedShape,
  operation: CombineOperation,
  { shape, warnings }: OperationResult,
): boolean {
  if (warnings || !hasFaces(oc, shape) || haveNearlyCoincidentFaces(target.faces, tool.faces)) return true;
  const volume = volumeOf(target.shape);
  return operation === "cut" && Math.abs(volumeOf(shape) - volume) <= 1e-9 * Math.max(1, volume);
}

function describeRetry({ fuzzy, simplify }: FuzzyResult, problem: ResultProblem | undefined): string {
  const separate = "kept coplanar faces separate";
  if (fuzzy === undefined) return `${separate} (merging them gave an invalid solid)`;
  const used = `used a fuzzy tolerance of ${Number(fuzzy.toPrecision(2))} mm${simplify ? "" : ` and ${separate}`}`;
  if (problem === "idle") return `${used} (the exact one removed nothing from faces lying on each other)`;
  return `${used} (the exact boolean ${problem ? "gave an invalid solid" : "failed"} on nearly coincident geometry)`;
}
