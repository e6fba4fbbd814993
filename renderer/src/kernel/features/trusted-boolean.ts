import { FeatureError } from "../library/kernel-errors.ts";
import { hasFaces } from "../library/shapes.ts";
import type { CombineOperation, KernelContext, NamedShape } from "../model/kernel-context.ts";
import { booleanWithHistory, type BooleanKind } from "../operations/boolean.ts";
import type { OperationResult } from "../topology/operation-history.ts";

import { haveCommonInside, liesInside } from "./common-inside.ts";
import { combineWithFuzzyRetry, type FuzzyResult } from "./fuzzy-boolean.ts";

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
  const { oc, isFailure, describeError, isSolidValid, warn } = context;
  let exact: OperationResult | undefined;
  let failure: unknown;
  try {
    exact = booleanWithHistory(oc, KIND[operation], target.shape, tool.shape);
  } catch (error) {
    if (isFailure(error)) throw error;
    failure = error;
  }
  if (exact) {
    const isDoubtful = hasFaces(oc, exact.shape)
      ? (exact.warnings || alwaysCheck) && !isSolidValid(exact.shape)
      : !mayBeEmpty(context, target, tool, operation);
    if (!isDoubtful) return exact;
  }
  const retried = combineWithFuzzyRetry(context, KIND[operation], target.shape, tool.shape, {
    startExact: exact !== undefined,
    accepts: isSolidValid,
  });
  if (retried) {
    warn(`The ${WORD[operation]} ${retryWords(retried, exact ? "gave an invalid solid" : "failed")}`);
    exact?.history.free();
    return retried.built;
  }
  if (!exact) throw new FeatureError(`Boolean failed: ${describeError(failure)}`);
  return exact;
}

/** For a cut that left the target as it was although the tool reaches into it: one that removes something. */
export function effectiveCut(
  context: KernelContext,
  target: NamedShape,
  tool: NamedShape,
): OperationResult | undefined {
  const { isSolidValid, volumeOf, warn } = context;
  const retried = combineWithFuzzyRetry(context, "cut", target.shape, tool.shape, {
    startExact: false,
    accepts: (shape) => isSolidValid(shape) && !isSameVolume(volumeOf(shape), volumeOf(target.shape)),
  });
  if (retried?.fuzzy === undefined) return undefined;
  const reason = "the exact one removed nothing from faces lying on each other";
  warn(`The subtraction used a fuzzy tolerance of ${toleranceText(retried.fuzzy)} (${reason})`);
  return retried.built;
}

export const isSameVolume = (volume: number, before: number): boolean =>
  Math.abs(volume - before) <= 1e-9 * Math.max(1, before);

const toleranceText = (fuzzy: number): string => `${Number(fuzzy.toPrecision(2))} mm`;

function retryWords({ fuzzy, simplify }: FuzzyResult, problem: string): string {
  const separate = "kept coplanar faces separate";
  if (fuzzy === undefined) return `${separate} (merging them gave an invalid solid)`;
  const used = `used a fuzzy tolerance of ${toleranceText(fuzzy)}${simplify ? "" : ` and ${separate}`}`;
  return `${used} (the exact boolean ${problem} on nearly coincident geometry)`;
}

/** Whether an empty result can be right: shapes that are apart have nothing in common, and a large tool leaves nothing. */
function mayBeEmpty(
  context: KernelContext,
  target: NamedShape,
  tool: NamedShape,
  operation: CombineOperation,
): boolean {
  if (operation === "join") return false;
  return operation === "cut" ? liesInside(context, target, tool) : !haveCommonInside(context, target, tool);
}
