import { countText } from "#foundation/basics/text/count-text.ts";
import { mapMembers } from "#foundation/basics/values/map-members.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

type Services = Pick<KernelContext, "resolveFace" | "resolveEdges">;

/** They change their faces and edges and nothing else, so without any they have nothing to do. */
const LOCAL_KINDS: ReadonlySet<string> = new Set([
  "fillet",
  "chamfer",
  "draft",
  "hole",
  "thread",
  "offsetFace",
  "moveFace",
  "moveEdge",
  "deleteFace",
  "replaceFace",
]);

/**
 * The step without the faces and edges that copies of a pattern lack: silently where the copy itself is gone for the time
 * being, and with a warning where a further one has none. Nothing when none are left that the step could change; other
 * steps are to miss them.
 */
export function leaveOutCopies(
  step: FeatureRecord,
  state: EvaluationState,
  context: Services,
): FeatureRecord | undefined {
  const lacking: (FaceRef | EdgeRef)[] = [];
  const isThere = (item: unknown, list: readonly unknown[]): boolean => {
    const reference = referenceIn(item);
    if (!reference) return true;
    if (reference.signature.awaited !== undefined) return false;
    if (!reference.signature.copied || isFound(reference, list, state, context)) return true;
    lacking.push(reference);
    return false;
  };
  const present = mapMembers(step, (value) => withThose(value, isThere));
  if (lacking.length > 0) {
    const [first] = lacking;
    const what = countText(lacking.length, first && isEdge(first) ? "edge" : "face");
    state.warn(`Left out ${what} that new copies of the pattern don't have`);
  }
  if (!isLeftWithout(step, present)) return present;
  if (!LOCAL_KINDS.has(step.kind)) return step.kind === "setAppearance" ? present : step;
  state.warn("Changes nothing for now: the pattern has no such copy");
  return undefined;
}

function withThose(value: unknown, isThere: (item: unknown, list: readonly unknown[]) => boolean): unknown {
  if (!Array.isArray(value)) return isRecord(value) ? mapMembers(value, (member) => withThose(member, isThere)) : value;
  const there = value.filter((item) => isThere(item, value));
  return there.length === value.length ? value : there;
}

/** Whether the step has lost its only face or edge, or all of them. */
function isLeftWithout(step: FeatureRecord, present: FeatureRecord): boolean {
  if ([step["face"], step["edge"]].some((value) => isReference(value) && value.signature.awaited !== undefined))
    return true;
  return step !== present && listed(step).length > 0 && listed(present).length === 0;
}

const listed = ({ edges, faces, rules }: FeatureRecord): readonly unknown[] =>
  [edges, faces, rules].filter(Array.isArray).flat();

/** In a list the reference itself, or what is to become of its face. */
function referenceIn(item: unknown): FaceRef | EdgeRef | undefined {
  const reference = isRecord(item) && isRecord(item["face"]) ? item["face"] : item;
  return isReference(reference) ? reference : undefined;
}

const isReference = (value: unknown): value is FaceRef | EdgeRef =>
  isRecord(value) && isString(value["key"]) && isRecord(value["signature"]);

function isFound(
  reference: FaceRef | EdgeRef,
  list: readonly unknown[],
  { bodies }: EvaluationState,
  context: Services,
): boolean {
  const body = bodies.get(reference.bodyId);
  if (!body) return true;
  try {
    if (isEdge(reference)) context.resolveEdges(body, [reference, ...twinsOf(reference, list)], ignore);
    else context.resolveFace(body, reference, ignore);
    return true;
  } catch (error) {
    if (error instanceof FeatureError) return false;
    throw error;
  }
}

/** The other edges of the same copy between the same faces, which can only be found together. */
const twinsOf = (reference: EdgeRef, list: readonly unknown[]): readonly EdgeRef[] =>
  list.filter(
    (item): item is EdgeRef =>
      item !== reference &&
      isReference(item) &&
      isEdge(item) &&
      item.signature.copied === true &&
      sameContent(item.signature.copies, reference.signature.copies) &&
      facesBeside(item.key) === facesBeside(reference.key),
  );

const facesBeside = (edgeKey: string): string => edgeKey.split("|").map(stripDuplicateSuffix).toSorted().join("|");

const isEdge = (reference: FaceRef | EdgeRef): reference is EdgeRef => "curve" in reference.signature;
const ignore = (): void => {};
