import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { hasFaces } from "#kernel/library/shapes.ts";
import { touchesItself } from "#kernel/measures/solid-validity.ts";
import type { CombineOperation, KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { booleanWithHistory, type BooleanKind } from "#kernel/operations/boolean.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import type { Combination } from "./combination.ts";
import { estimateCommon } from "./estimate-common.ts";
import { combineWithFuzzyRetry, MIN_FUZZY, type FuzzyResult } from "./fuzzy-boolean.ts";
import { hasClosedMesh } from "./has-closed-mesh.ts";
import { leavesSliver } from "./leaves-sliver.ts";
import { haveHairlineGap, haveNearlyCoincidentFaces } from "./nearly-coincident.ts";
import { combineNudged, NUDGE } from "./nudged-boolean.ts";
import { canShare, problemWith, sharedVolume, type ResultProblem } from "./result-problem.ts";

const KIND: Readonly<Record<CombineOperation, BooleanKind>> = { join: "fuse", cut: "cut", intersect: "common" };
const WORD = { join: "union", cut: "subtraction", intersect: "intersection" } as const;

/** The plain boolean, unless there is reason to doubt it and a better one is found. */
export function trustedBoolean(
  context: KernelContext,
  combination: Combination,
  /** For shapes that often give unsound results without a word, and those where it costs next to nothing. */
  alwaysCheck: boolean,
): OperationResult {
  const { oc, isFailure, describeError } = context;
  const { target, tool, operation } = combination;
  let exact: OperationResult | undefined;
  let failure: unknown;
  try {
    exact = booleanWithHistory(oc, KIND[operation], target.shape, tool.shape);
  } catch (error) {
    if (isFailure(error)) throw error;
    failure = error;
  }
  // Only edges that are new are measured, so this comes before anything else asks for them.
  if (exact) context.topologyOf(exact.shape, [target.shape, tool.shape]);
  const isDelicate = haveNearlyCoincidentFaces(context, target, tool);
  const isExtreme = exact !== undefined && leavesOneAlone(context, combination, exact.shape);
  const expected = isDelicate || isExtreme ? estimateCommon(context, target, tool) : undefined;
  const problemOf = (shape: TopoDS_Shape) => problemWith(context, combination, shape, expected);
  const accepts = (shape: TopoDS_Shape) => problemOf(shape) === undefined;
  const isInDoubt = (result: OperationResult) =>
    alwaysCheck ||
    isDelicate ||
    isExtreme ||
    shareCylinder(target, tool) ||
    isSuspicious(context, target, operation, result);
  const problem = exact && isInDoubt(exact) ? problemOf(exact.shape) : undefined;
  if (exact && !problem) {
    if (operation === "join" && hasLostMaterial(context, target, exact.shape)) warnOfResult(context, operation);
    return withoutSkins(context, combination, exact, { isDelicate, accepts });
  }

  const better = combineAnotherWay(context, combination, problem, accepts);
  if (better) {
    exact?.history.free();
    return better;
  }
  if (!exact) throw new FeatureError(`Boolean failed: ${describeError(failure)}`);
  // A body that is no solid is reported as such.
  if (hasFaces(oc, exact.shape) && !context.isSolidValid(exact.shape)) return exact;
  const shared = sharedVolume(context, combination, exact.shape);
  const isWrong = expected ? expected.isKnown() : estimateCommon(context, target, tool).refutes(shared);
  if (isWrong && (isExtreme || !canShare(context, combination, shared))) {
    const advice = "Move one by 0.01 mm, or change its size";
    throw new FeatureError(`The ${WORD[operation]} would lose a body, because the two only touch somewhere. ${advice}`);
  }
  if (isWrong) warnOfResult(context, operation);
  return exact;
}

const warnOfResult = ({ warn }: KernelContext, operation: CombineOperation): void =>
  warn(`The ${WORD[operation]} may be wrong: faces lie almost on each other. Align them, or move them further apart`);

/** For shapes on which the plain boolean fails, or has the problem: nothing where no other way gives a sound result. */
function combineAnotherWay(
  context: KernelContext,
  { target, tool, operation }: Combination,
  problem: ResultProblem | undefined,
  accepts: (shape: TopoDS_Shape) => boolean,
): OperationResult | undefined {
  const { warn } = context;
  const kind = KIND[operation];
  let wasWhole: boolean | undefined;
  // Some files have bodies without a closed mesh from the start.
  const isWhole = (shape: TopoDS_Shape) =>
    accepts(shape) && (hasClosedMesh(context, shape) || !(wasWhole ??= hasClosedMesh(context, target.shape)));
  const fuzzy = combineWithFuzzyRetry(context, kind, target.shape, tool.shape, {
    startExact: problem === "invalid",
    accepts: isWhole,
  });
  if (fuzzy) {
    warn(`The ${WORD[operation]} ${describeRetry(fuzzy, problem)}`);
    return fuzzy.built;
  }
  const nudged = combineNudged(context, kind, target, tool, isWhole);
  if (nudged) {
    const reason = "the exact boolean failed where faces only touch";
    warn(`The ${WORD[operation]} moved the second body by ${NUDGE} mm (${reason})`);
  }
  return nudged;
}

/** A union holds all of the target, but the library may lose a part where the two share edges. */
const hasLostMaterial = ({ volumeOf }: KernelContext, target: NamedShape, joined: TopoDS_Shape): boolean =>
  volumeOf(joined) < (1 - 1e-4) * volumeOf(target.shape);

/**
 * Faces or edges that miss each other by a hair leave skins and ledges, which are exact but have no closed mesh. Answers
 * the result in which they count as one, if that is rid of any, or else the exact one.
 */
function withoutSkins(
  context: KernelContext,
  combination: Combination,
  exact: OperationResult,
  { isDelicate, accepts }: { readonly isDelicate: boolean; readonly accepts: (shape: TopoDS_Shape) => boolean },
): OperationResult {
  const { oc, facesOf, isFailure, warn } = context;
  const { target, tool, operation } = combination;
  const hasGap = isDelicate && haveHairlineGap(target, tool, MIN_FUZZY);
  const isTorn = !hasGap && leavesSliver(context, combination, exact.shape) && !hasClosedMesh(context, exact.shape);
  if (!hasGap && !isTorn) return exact;
  let merged: OperationResult;
  try {
    merged = booleanWithHistory(oc, KIND[operation], target.shape, tool.shape, { fuzzy: MIN_FUZZY });
  } catch (error) {
    if (isFailure(error)) throw error;
    return exact;
  }
  const isClean =
    facesOf(merged.shape).length < facesOf(exact.shape).length &&
    accepts(merged.shape) &&
    (!isTorn || hasClosedMesh(context, merged.shape));
  (isClean ? exact : merged).history.free();
  if (!isClean) return exact;
  warn(`The ${WORD[operation]} used a fuzzy tolerance of ${MIN_FUZZY} mm (the exact one left faces thinner than that)`);
  return merged;
}

/** Merging two faces of one cylinder can ruin both without a word, where a file has rounded their angles. */
const shareCylinder = (target: NamedShape, tool: NamedShape): boolean =>
  tool.faces.some(({ id }) => id.type === "cylinder" && target.faces.some((other) => sameFaceIdentity(id, other.id)));

/**
 * Whether the result is no more than one of the two shapes, or nothing. That is right where one holds the other; but the
 * library also loses a shape that touches the other in a single point, and calls the rest a solid.
 */
function leavesOneAlone(
  { facesOf, volumeOf }: KernelContext,
  { target, tool, operation }: Combination,
  shape: TopoDS_Shape,
): boolean {
  const { length } = facesOf(shape);
  if (operation === "cut") return length === 0;
  // Few results have as many faces, and volumes take longer.
  const alike = [target, tool].filter(({ faces }) => faces.length === length);
  return alike.some((one) => Math.abs(volumeOf(one.shape) - volumeOf(shape)) <= 1e-9 * Math.max(1, volumeOf(shape)));
}

/** Checking every result would take as long as the booleans themselves. */
function isSuspicious(
  { oc, topologyOf, volumeOf }: KernelContext,
  target: NamedShape,
  operation: CombineOperation,
  { shape, warnings }: OperationResult,
): boolean {
  if (!hasFaces(oc, shape)) return true;
  // Parts that only touch in a line are refused as such.
  if (warnings && !touchesItself(topologyOf(shape))) return true;
  const volume = volumeOf(target.shape);
  return operation === "cut" && Math.abs(volumeOf(shape) - volume) <= 1e-9 * Math.max(1, volume);
}

function describeRetry({ fuzzy, simplify }: FuzzyResult, problem: ResultProblem | undefined): string {
  const separate = "kept coplanar faces separate";
  if (fuzzy === undefined) return `${separate} (merging them gave an invalid solid)`;
  const used = `used a fuzzy tolerance of ${Number(fuzzy.toPrecision(2))} mm${simplify ? "" : ` and ${separate}`}`;
  if (problem === "idle") return `${used} (the exact one removed nothing from faces lying on each other)`;
  const outcome = problem ? `gave ${problem === "wrong" ? "a wrong" : "an invalid"} solid` : "failed";
  return `${used} (the exact boolean ${outcome} on nearly coincident geometry)`;
}
