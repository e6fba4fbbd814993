/** A draft tool worked as a user works it, on a model from the real kernel, without a window. */
import { deepStrictEqual } from "node:assert";

import { vecAdd, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SelectionItem, SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { createFeatureFromParams } from "#interface/agent-api/features/create-feature.ts";
import { modelingModule } from "#modules/modeling/modeling-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import * as tools from "#store/tools/draft-tools.ts";

import type { ShownModel } from "./shown-model.ts";

// Both calls run once on import, before a test can start a tool or ask for an agent's step through
// this module.
registerDocumentModel();
installModules([agentApiModule, modelingModule]);

/** Of a primitive's body, by the role of the face: "top", "side:0". */
export const faceOf = (id: string, role: string): SelectionItemOf<"face"> => ({
  kind: "face",
  bodyId: `body:${id}`,
  faceKey: `${id}:${role}`,
});

export const bodyOf = (id: string): SelectionItemOf<"body"> => ({ kind: "body", bodyId: `body:${id}` });

/** From far away through the point; from above unless a direction is given. */
export const rayThrough = (point: Vec3, direction: Vec3 = [0, 0, -1]): Ray => ({
  origin: vecAdd(point, vecScale(vecNormalize(direction), -500)),
  direction: vecNormalize(direction),
});

/**
 * `refusal` and `startTool` both come through here, so they judge a selection against the same
 * evaluation and steps.
 */
const creation = ({ result, steps }: ShownModel, kind: string, selection: readonly SelectionItem[]) =>
  tools.createDraft(kind, { selection, evaluation: result, features: steps });

/** Why the tool doesn't start. */
export function refusal(model: ShownModel, kind: string, ...selection: readonly SelectionItem[]): string | null {
  const created = creation(model, kind, selection);
  return created.ok ? null : created.reason;
}

/** What the History holds of an agent's request for a step. */
export const stepOfAgent = ({ result, steps }: ShownModel, kind: string, params: object): FeatureRecord =>
  createFeatureFromParams({
    id: "made",
    name: "Made",
    kind,
    params: { ...params },
    paramValues: new Map(),
    evaluation: result,
    features: steps,
  }).feature;

/**
 * Throws the reason when the tool doesn't start; a test that expects this asks `refusal` instead.
 * The first draft is taken as `createDraft` gives it, and only later changes are settled.
 */
export function startTool(model: ShownModel, kind: string, ...selection: readonly SelectionItem[]): RunningTool {
  const created = creation(model, kind, selection);
  if (!created.ok) throw new Error(created.reason);
  return new RunningTool(model, created.draft);
}

/** Whatever changes nothing answers the very same tool. */
export class RunningTool {
  readonly #model: ShownModel;
  readonly draft: FeatureDraft;

  constructor(model: ShownModel, draft: FeatureDraft) {
    this.#model = model;
    this.draft = draft;
  }

  /**
   * The draft functions signal "no change" by returning the same object. The comparison is by
   * identity, so an equal copy counts as a change and gives a new tool.
   */
  #with(draft: FeatureDraft): RunningTool {
    if (draft === this.draft) return this;
    const { result: evaluation, steps: features } = this.#model;
    // The selection is empty because it had its say in `createDraft`; from then on the draft
    // changes through picks, choices and values.
    return new RunningTool(this.#model, tools.settledDraft(draft, { selection: [], evaluation, features }));
  }

  /**
   * Folds the picks in order, each on the draft that the one before left, and settles only after
   * the last. `click(a, b)` can therefore differ from `click(a).click(b)`, which also settles in
   * between. Without picks the draft stays the same object, and so does the tool.
   */
  click(...picks: readonly DraftPick[]): RunningTool {
    const { result, steps } = this.#model;
    return this.#with(picks.reduce((draft, pick) => tools.acceptDraftPick(draft, pick, result, steps), this.draft));
  }

  clickNothing(ray: Ray): RunningTool {
    return this.#with(tools.draftEmptyClick(this.draft, ray, this.#model.result, this.#model.steps));
  }

  clickHandle(ray: Ray): RunningTool {
    return this.#with(tools.draftHandleClick(this.draft, ray, this.#model.result, this.#model.steps));
  }

  /**
   * Searches the badges of this draft only. If a choice brings up further badges, ask the tool
   * that `choose` returned, not the one before it.
   */
  badge(ariaLabel: string) {
    const badge = tools.draftBadges(this.draft, this.#model.result).find((each) => each.ariaLabel === ariaLabel);
    if (!badge) throw new Error(`The card has no option "${ariaLabel}"`);
    return badge;
  }

  /** By the label that the user reads. */
  choose(ariaLabel: string, label: string): RunningTool {
    const badge = this.badge(ariaLabel);
    const option = badge.options.find((each) => each.label === label);
    if (!option) throw new Error(`"${ariaLabel}" doesn't offer "${label}"`);
    return this.#with(badge.apply(this.draft, option.value, this.#model.result));
  }

  get handles() {
    return tools.draftHandles(this.draft, this.#model.result, this.#model.steps);
  }

  /**
   * The number goes straight to the handle's `apply`, without a ray. If several handles share the
   * label, the first one takes it.
   */
  type(label: string, value: number): RunningTool {
    const handle = this.handles.find((each) => each.label === label);
    if (!handle) throw new Error(`The view shows no value "${label}"`);
    return this.#with(handle.apply(this.draft, value));
  }

  goTo(step: number): RunningTool {
    // A tool without steps falls back to the present draft, which `#with` answers with this same
    // tool.
    return this.#with(tools.draftSteps(this.draft)?.go(this.draft, step) ?? this.draft);
  }

  get prompt(): string {
    return tools.draftMeta(this.draft).prompt;
  }

  get step(): FeatureRecord | null {
    // The identity must equal the one in `stepOfAgent`, or the comparison in `commit` fails for
    // every step.
    return tools.draftToFeature(this.draft, { id: "made", name: "Made" });
  }

  /** The model with the step "made", which must be the very step that an agent gets for the same values. */
  commit(): Promise<ShownModel> {
    const { step } = this;
    // `commit` isn't async, so an incomplete draft or a mismatch throws at the call instead of
    // rejecting the promise.
    if (!step) throw new Error("The draft is incomplete");
    // The agent's side gets neither identity nor `suppressed` from the draft and has to arrive at
    // them itself.
    const { id: _id, name: _name, suppressed: _suppressed, kind, ...params } = step;
    // Strict equality also tells a key that holds `undefined` from a missing one. It comes before
    // the evaluation, so a mismatch never reaches the kernel.
    deepStrictEqual(stepOfAgent(this.#model, kind, params), step);
    return this.#model.with(step);
  }
}
