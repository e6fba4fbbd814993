/*
 * Keeps one map from a draft's kind to the tool that handles it and passes each question about a
 * draft on to that tool. A tool must be registered before drafts of its kinds arrive:
 * `createDraft` answers an unknown kind with a refusal, while the exported functions that take a
 * draft throw through `toolOf`. Where a tool lacks an optional member, a fallback stands in: the
 * same draft, an empty list, false or null. Badges, handles and steps leave here with their change
 * functions wrapped, so that ownership is tested again at the moment of use.
 */
import { duplicateMessage } from "#foundation/basics/registry/keyed-registry.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";

import type { FeatureDraft } from "./active-tool.ts";
import type { DraftPick } from "./draft-pick.ts";
import type {
  DraftBadge,
  DraftCreation,
  DraftGuides,
  DraftHandle,
  DraftMeta,
  DraftSource,
  DraftSteps,
  DraftTool,
  StepIdentity,
} from "./draft-tool.ts";

/**
 * A tool of several kinds stands here under each of them as the same object, which is why
 * ownership can be tested with `===`.
 */
const toolsByKind = new Map<string, DraftTool>();

/** The registry hands a tool only drafts of its own kinds, so the draft's type is known here and nowhere else. */
export const defineDraftTool = <Draft extends FeatureDraft>(tool: DraftTool<Draft>): DraftTool => tool;

/**
 * Registering the same tool object twice is harmless, but a second tool for a taken kind throws
 * with the modules of both.
 */
export function registerDraftTool(tool: DraftTool): void {
  for (const kind of tool.kinds) {
    const known = toolsByKind.get(kind);
    if (known && known !== tool) throw new Error(duplicateMessage("Draft tool of", kind, known.module, tool.module));
    toolsByKind.set(kind, tool);
  }
}

/**
 * Throws instead of answering null, so the functions below can call the tool's required methods
 * without a check.
 */
function toolOf({ kind }: FeatureDraft): DraftTool {
  const tool = toolsByKind.get(kind);
  if (!tool) throw new Error(`No draft tool is registered for "${kind}"`);
  return tool;
}

/** An option or handle may outlive its draft on screen; it must not change the draft of another tool. */
const whileOwned =
  <Rest extends readonly unknown[]>(tool: DraftTool, change: (draft: FeatureDraft, ...rest: Rest) => FeatureDraft) =>
  (draft: FeatureDraft, ...rest: Rest): FeatureDraft =>
    toolsByKind.get(draft.kind) === tool ? change(draft, ...rest) : draft;

/**
 * Asks the map directly and not through `toolOf`, so that a kind without a tool gives a reason to
 * show instead of an exception.
 */
export const createDraft = (kind: string, source: DraftSource): DraftCreation =>
  toolsByKind.get(kind)?.createDraft(kind, source) ?? { ok: false, reason: `The ${kind} tool is not available.` };

/**
 * A caller that leaves out `features` makes the tool see an empty list, not undefined.
 */
export const acceptDraftPick = (
  draft: FeatureDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[] = [],
): FeatureDraft => toolOf(draft).acceptPick(draft, pick, evaluation, features);

/** What a changed draft becomes. */
export const settledDraft = (draft: FeatureDraft, source: DraftSource): FeatureDraft =>
  toolOf(draft).settle?.(draft, source) ?? draft;

/** Null while the draft is incomplete. */
export const draftToFeature = (draft: FeatureDraft, identity: StepIdentity): FeatureRecord | null =>
  toolOf(draft).toFeature(draft, identity);

export const draftMeta = (draft: FeatureDraft): DraftMeta => toolOf(draft).meta(draft);

/**
 * `shown` is the evaluation at the time of choosing, which may be newer than the one that the
 * badges were listed for. The copy differs from the tool's badge only in `apply`.
 */
export function draftBadges(draft: FeatureDraft, evaluation: EvaluationResult): readonly DraftBadge[] {
  const tool = toolOf(draft);
  const owned = (badge: DraftBadge): DraftBadge => ({
    ...badge,
    apply: whileOwned(tool, (changed, value: string, shown: EvaluationResult) => badge.apply(changed, value, shown)),
  });
  return tool.badges?.(draft, evaluation).map(owned) ?? [];
}

/**
 * Wraps handles as `draftBadges` wraps badges: the tool found now is captured, and a later `apply`
 * runs only if the draft passed then is of a kind registered to it.
 */
export function draftHandles(
  draft: FeatureDraft,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[] = [],
): readonly DraftHandle[] {
  const tool = toolOf(draft);
  const owned = (handle: DraftHandle): DraftHandle => ({
    ...handle,
    apply: whileOwned(tool, (changed, value: number) => handle.apply(changed, value)),
  });
  return tool.handles?.(draft, evaluation, features).map(owned) ?? [];
}

/**
 * Null both for a tool without steps and for one that answers null for this draft. `go` is called
 * on the original `steps` object, with the ownership test before it.
 */
export function draftSteps(draft: FeatureDraft): DraftSteps | null {
  const tool = toolOf(draft);
  const steps = tool.steps?.(draft);
  return steps ? { ...steps, go: whileOwned(tool, (changed, step: number) => steps.go(changed, step)) } : null;
}

/**
 * Answers empty lists for a tool without guides, so callers can loop over both without a test.
 */
export const draftGuides = (
  draft: FeatureDraft,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[] = [],
): DraftGuides => toolOf(draft).guides?.(draft, evaluation, features) ?? { lines: [], planes: [] };

/**
 * The very draft comes back if the tool takes no such clicks, so a caller can tell by identity
 * that nothing changed.
 */
export const draftEmptyClick = (
  draft: FeatureDraft,
  ray: Ray,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): FeatureDraft => toolOf(draft).acceptEmptyClick?.(draft, ray, evaluation, features) ?? draft;

export const draftHandleClick = (
  draft: FeatureDraft,
  ray: Ray,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): FeatureDraft => toolOf(draft).acceptHandleClick?.(draft, ray, evaluation, features) ?? draft;

/**
 * True only for a tool that has `acceptEmptyClick` and doesn't set `mostEmptyClicksFinish`;
 * leaving that flag out counts as false.
 */
export function draftAnswersEmptyClicks(draft: FeatureDraft): boolean {
  const tool = toolOf(draft);
  return tool.acceptEmptyClick !== undefined && tool.mostEmptyClicksFinish !== true;
}

export const draftModifiedBodyIds = (draft: FeatureDraft): readonly string[] =>
  toolOf(draft).modifiedBodyIds?.(draft) ?? [];

export const draftGhostsModifiedBodies = (draft: FeatureDraft): boolean =>
  toolOf(draft).ghostsModifiedBodies?.(draft) ?? false;

export const draftPicksSketchLines = (draft: FeatureDraft): boolean => toolOf(draft).picksSketchLines?.(draft) ?? false;

export const draftPicksSketchCurves = (draft: FeatureDraft): boolean =>
  toolOf(draft).picksSketchCurves?.(draft) ?? false;

export const draftPicksMeshes = (draft: FeatureDraft): boolean => toolOf(draft).picksMeshes?.(draft) ?? false;

export const draftPicksFacesUnderSketch = (draft: FeatureDraft): boolean =>
  toolOf(draft).picksFacesUnderSketch?.(draft) ?? false;

export const draftAwaitsPlace = (draft: FeatureDraft): boolean => toolOf(draft).awaitsPlace?.(draft) ?? false;

/** Null when the kind's label will do. */
export const draftNamePrefix = (draft: FeatureDraft): string | null => toolOf(draft).namePrefix?.(draft) ?? null;
