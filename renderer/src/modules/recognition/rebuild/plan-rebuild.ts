/*
 * Plans the steps that can replace an imported body, and checks them by evaluation before it
 * answers. planRebuild asks obstacle whether the recognition suffices, lets buildSteps grow the
 * steps in one GrowingHistory, compares the two bodies, then evaluates the whole History with the
 * steps inserted. A Refusal on the way becomes a plan with ok false, while other errors are
 * rethrown. The history and the plan share one steps array, so a refused plan still holds the
 * steps made until then.
 */
import type { Group } from "#foundation/basics/values/group-alike.ts";
/* oxlint-disable no-await-in-loop -- each step builds on the one before */
import { buildTriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { MAX_HOLES } from "#foundation/model/feature-kinds/modeling/hole.ts";
import type { ReplaceBodyFeature } from "#foundation/model/feature-kinds/recognition/replace-body.ts";
import type { BodyComparison } from "#kernel/protocol/measuring.ts";

import {
  featuresWith,
  isArrangement,
  type RecognitionResult,
  type RecognizedFeature,
} from "../finders/recognized-feature.ts";
import { historyUpTo, insertedAfter } from "../new-steps.ts";
import type { RecognitionOptions, RecognitionServices } from "../services.ts";

import { addBlend } from "./blend-steps.ts";
import { addBaseExtrude, addPrisms } from "./extrude-steps.ts";
import { GrowingHistory, Refusal } from "./growing-history.ts";
import { addHoles } from "./hole-steps.ts";
import { laterStepReason } from "./later-steps.ts";
import { addBaseRevolve } from "./revolve-steps.ts";
import { differenceReason, matchFaceKeys } from "./verify.ts";

export const CREATING_STEP_GONE = "The step that made this body is not in the History";
const NO_BASE = "No prismatic or turned base was found";

export interface RebuildPlan {
  /** Verified to be the same solid, and safe to insert. */
  readonly ok: boolean;
  /**
   * Set when ok is false; it is the message of the Refusal.
   */
  readonly reason?: string;
  /** Those made so far; when ok, they end with Replace Body. */
  readonly steps: readonly FeatureRecord[];
  /**
   * Step ids by the id of the recognised feature they were made for. Replace Body belongs to none
   * and is not listed.
   */
  readonly stepsByFeature: Readonly<Record<string, readonly string[]>>;
  /**
   * Present once the kernel has compared the bodies, also when the plan is refused after that.
   */
  readonly comparison?: BodyComparison;
  readonly ms: number;
}

/**
 * Answers the first reason not to start, or null. These checks need no evaluation, so they come
 * before any step is made.
 */
function obstacle({ features, unrecognized }: RecognitionResult, { include }: RecognitionOptions): string | null {
  if (!features.some(({ kind }) => kind === "extrude" || kind === "revolve")) return NO_BASE;
  if (unrecognized.length > 0) return `${unrecognized.length} faces are not explained by a recognised feature`;
  // Arrangements are exempt from both checks below: one that is not rebuilt or not included stops
  // nothing.
  const shapes = features.filter((feature) => !isArrangement(feature));
  const kept = shapes.find(({ rebuild }) => !rebuild);
  if (kept) return `"${kept.label}" cannot be rebuilt as a step${kept.note ? `: ${kept.note}` : ""}`;
  // Without an include set nothing counts as left out. A feature without faces may be missing from
  // the set, too.
  const leftOut = include && shapes.find(({ id, faces }) => faces.length > 0 && !include.has(id));
  return leftOut ? `Without "${leftOut.label}" the rebuild cannot match the imported part` : null;
}

/** The members of each pattern together, as many as one step takes; then the others, each alone. */
function groupByPattern<Member extends RecognizedFeature>(
  members: readonly Member[],
  patterns: readonly RecognizedFeature[],
  most = Infinity,
): Group<Member>[] {
  // Members not yet grouped. One that two patterns name goes to the first of them, and ids of
  // other kinds of feature find nothing here and are skipped.
  const left = new Map(members.map((member) => [member.id, member]));
  const groups: Group<Member>[] = [];
  for (const pattern of patterns) {
    let group: Group<Member> | undefined;
    for (const member of (pattern.members ?? []).flatMap((id) => left.get(id) ?? [])) {
      left.delete(member.id);
      // With most at 3, a pattern of 7 members gives groups of 3, 3 and 1. The group variable
      // starts anew for each pattern, so two patterns never share a step.
      if (group && group.length < most) group.push(member);
      else groups.push((group = [member]));
    }
  }
  return [...groups, ...[...left.values()].map((member): Group<Member> => [member])];
}

/**
 * An extrude takes precedence over a revolve, and only the first of its kind is used. Grooves are
 * handed on only with a revolve.
 */
function addBase(history: GrowingHistory, { features, bodyName }: RecognitionResult): Promise<string> {
  const [[extrude], [revolve]] = [featuresWith(features, "extrude"), featuresWith(features, "revolve")];
  const name = `${bodyName} (rebuilt)`;
  if (extrude) return addBaseExtrude(history, extrude, name);
  if (revolve) return addBaseRevolve(history, revolve, featuresWith(features, "groove"), name);
  throw new Refusal(NO_BASE);
}

/** Answers the id of the rebuilt body. */
async function buildSteps(
  history: GrowingHistory,
  recognition: RecognitionResult,
  options: RecognitionOptions,
): Promise<string> {
  const { features } = recognition;
  // With patterns switched off the list is empty, and groupByPattern then gives each member a step
  // of its own.
  const patterns = options.patterns ? featuresWith(features, "pattern") : [];
  const blendsOf = (stage: string) => featuresWith(features, "blend").filter(({ data }) => data.stage === stage);
  const prismsOf = (wanted: string) =>
    groupByPattern(
      featuresWith(features, "prism").filter(({ kind }) => kind === wanted),
      patterns,
    );

  // This must come first: it makes the body that the later steps change, and history.body has no
  // result to read until a step has been added.
  const bodyId = await addBase(history, recognition);
  // Blends of the "profile" stage precede the bosses and pockets, those of the "edge" stage follow
  // them. Each call is awaited because it works on the body that the one before left.
  for (const blend of blendsOf("profile")) await addBlend(history, bodyId, blend);
  for (const group of [...prismsOf("boss"), ...prismsOf("pocket")]) await addPrisms(history, bodyId, group);
  for (const blend of blendsOf("edge")) await addBlend(history, bodyId, blend);
  // The imported body is still in the evaluated result, because the new steps follow the prefix
  // that made it. The tree is built once and serves the rays of all hole groups.
  const { mesh } = history.body(recognition.bodyId);
  const imported = { mesh, tree: buildTriangleTree(mesh) };
  // Holes come last, as addHoles needs to find their entry face on the rebuilt body. A pattern
  // with more than MAX_HOLES holes is spread over several steps.
  for (const group of groupByPattern(featuresWith(features, "hole"), patterns, MAX_HOLES)) {
    await addHoles(history, bodyId, group, imported, options.threads);
  }
  return bodyId;
}

/**
 * Lets checks that answer a reason or null end the planning through the catch in planRebuild.
 */
function refuseFor(reason: string | null): void {
  if (reason !== null) throw new Refusal(reason);
}

/** Steps that model the body from nothing. In doubt the plan is refused; nothing is committed here. */
export async function planRebuild(
  recognition: RecognitionResult,
  features: readonly FeatureRecord[],
  services: RecognitionServices,
  options: RecognitionOptions,
): Promise<RebuildPlan> {
  const start = performance.now();
  const { bodyId, bodyName, createdBy } = recognition;
  // Ends with the step that created the body. Later steps stay out of the evaluations while the
  // rebuild grows; they are tried only at the end.
  const prefix = historyUpTo(features, createdBy);
  const history = new GrowingHistory(features, prefix, services);
  // The same array and record that history.add fills, not copies, so planWith sees each step
  // without further work.
  const { steps, stepsByFeature } = history;
  // Declared outside the try so that planWith can still include it after a refusal.
  let comparison: BodyComparison | undefined;
  const planWith = (verdict: Pick<RebuildPlan, "ok" | "reason">): RebuildPlan => ({
    ...verdict,
    steps,
    stepsByFeature,
    ...(comparison && { comparison }),
    ms: performance.now() - start,
  });
  try {
    refuseFor(prefix.length === 0 ? CREATING_STEP_GONE : obstacle(recognition, options));
    const withBodyId = await buildSteps(history, recognition, options);
    // Both come from the last evaluation, so they belong to the same state of the History.
    const [imported, rebuilt] = [history.body(bodyId), history.body(withBodyId)];
    services.progress?.("Comparing the rebuilt body with the imported one");
    [comparison] = (await services.compare(history.features, { pairs: [{ a: bodyId, b: withBodyId }] })).pairs;
    // A plain Error, not a Refusal: it is rethrown to the caller instead of becoming a plan.
    if (!comparison) throw new Error("The kernel compared nothing");
    refuseFor(differenceReason(comparison, imported));

    const faceKeys = matchFaceKeys(imported, rebuilt);
    const replace: ReplaceBodyFeature = {
      ...history.header("replaceBody", `Replace ${bodyName}`),
      bodyId,
      withBodyId,
      ...(Object.keys(faceKeys).length > 0 && { faceKeys }),
    };
    // Pushed directly rather than through history.add, so it is not evaluated by itself; the
    // evaluation of the changed History below covers it.
    steps.push(replace);
    const changed = insertedAfter(features, createdBy, steps);
    // The full History is evaluated with and without the new steps, to show whether the steps
    // after the import still give the same.
    const before = { features, result: await services.evaluate(features) };
    const after = { features: changed, result: await services.evaluate(changed) };
    refuseFor(await laterStepReason(before, after, [imported, rebuilt], services));
    return planWith({ ok: true });
  } catch (error) {
    // Also reached when a step fails or the user cancels, since history.add reports both as a
    // Refusal.
    if (error instanceof Refusal) return planWith({ ok: false, reason: error.message });
    throw error;
  }
}
