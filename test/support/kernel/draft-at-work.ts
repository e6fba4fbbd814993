/*
 * Lets a test work a draft tool as a user would: it starts a draft on a built model, feeds it
 * picks, badge choices and handle values, and turns it into a step. Two helpers find the face or
 * edge to select by a point near it. `DraftAtWork` holds a single current draft, which each input
 * replaces with the one that the tool hands back, so the order of the calls matters. `done` ends
 * the chain by building the model with the finished step.
 */
import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SelectionItem, SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";
import { acceptDraftPick, createDraft, draftBadges, draftHandles, draftToFeature } from "#store/tools/draft-tools.ts";

import type { ShownModel } from "./shown-model.ts";

function nearest<Item>(items: readonly Item[], placeOf: (item: Item) => Vec3, point: Vec3): Item {
  // The sort is stable, so of two items equally far away the one listed first wins. A point
  // halfway between two faces therefore depends on the order of the bodies and faces.
  const [item] = items.toSorted((a, b) => vecDistance(placeOf(a), point) - vecDistance(placeOf(b), point));
  if (!item) throw new Error("The model is empty");
  return item;
}

/** The face whose centroid lies nearest. */
export function faceNear({ result }: ShownModel, ...point: Vec3): SelectionItemOf<"face"> {
  // Each face is paired with its body's id, because the selection has to name both.
  const all = result.bodies.flatMap(({ id, faces }) => faces.map((face) => ({ id, face })));
  const { id, face } = nearest(all, (item) => item.face.centroid, point);
  return { kind: "face", bodyId: id, faceKey: face.key };
}

/** The edge whose midpoint lies nearest. */
export function edgeNear({ result }: ShownModel, ...point: Vec3): SelectionItemOf<"edge"> {
  const all = result.bodies.flatMap(({ id, edges }) => edges.map((edge) => ({ id, edge })));
  const { id, edge } = nearest(all, (item) => item.edge.midpoint, point);
  return { kind: "edge", bodyId: id, edgeKey: edge.key };
}

/** A registered draft tool in a user's hands, on a model that the kernel built. */
export class DraftAtWork {
  readonly model: ShownModel;
  draft: FeatureDraft;

  /** Throws the tool's refusal. */
  constructor(model: ShownModel, kind: string, ...selection: readonly SelectionItem[]) {
    // The draft tools see the same result and steps here as in the later calls, since `model` is
    // never replaced.
    const created = createDraft(kind, { selection, evaluation: model.result, features: model.steps });
    if (!created.ok) throw new Error(created.reason);
    this.model = model;
    this.draft = created.draft;
  }

  click(...picks: readonly DraftPick[]): this {
    // Each pick meets the draft that the pick before it left behind.
    for (const pick of picks) this.draft = acceptDraftPick(this.draft, pick, this.model.result, this.model.steps);
    return this;
  }

  choose(ariaLabel: string, option: string): this {
    const badge = draftBadges(this.draft, this.model.result).find((other) => other.ariaLabel === ariaLabel);
    const value = badge?.options.find(({ label }) => label === option)?.value;
    // Compares with undefined, so that an option whose value is falsy can still be chosen.
    if (!badge || value === undefined) throw new Error(`${ariaLabel} doesn't offer ${option}`);
    this.draft = badge.apply(this.draft, value, this.model.result);
    return this;
  }

  handles(): readonly DraftHandle[] {
    return draftHandles(this.draft, this.model.result, this.model.steps);
  }

  type(label: string, value: number): this {
    // The handles are asked for afresh, because an earlier input may have changed which ones the
    // draft shows.
    const handle = this.handles().find((other) => other.label === label);
    if (!handle) throw new Error(`No handle is called ${label}`);
    this.draft = handle.apply(this.draft, value);
    return this;
  }

  /**
   * Gives null as long as the draft is incomplete; `done` turns that into an error.
   */
  step(): FeatureRecord | null {
    return draftToFeature(this.draft, { id: "made", name: "Made" });
  }

  /** The model with the tool's step, whose id is "made". */
  done(): Promise<ShownModel> {
    const step = this.step();
    if (!step) throw new Error("The draft is incomplete");
    return this.model.with(step);
  }
}
