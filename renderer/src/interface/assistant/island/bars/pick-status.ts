/*
 * Turns the current selection into a line of text and a verdict for a pick the agent is waiting
 * on. The selection is first narrowed to the kinds asked for, and the count of what remains
 * decides both the wording and the verdict.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import type { PickKind, WaitingPick } from "../../runtime/assistant-state.ts";
import { selectionOfKinds } from "../../runtime/picks/pick-items.ts";
import { referenceLabel } from "../../runtime/references.ts";

const KIND_WORDS: Readonly<Record<PickKind, string>> = {
  body: "body",
  face: "face",
  edge: "edge",
  sketchProfile: "sketch profile",
  feature: "step",
};
const NAMED_ITEMS = 3;

interface PickStatus {
  readonly text: string;
  /** Whether the selection can be the answer. */
  readonly isEnough: boolean;
}

/** What the selection is worth as an answer to the agent. */
export function pickStatus(
  { kinds, min, max }: WaitingPick,
  selection: readonly SelectionItem[],
  document: Pick<DocumentState, "evaluation" | "features">,
): PickStatus {
  const usable = selectionOfKinds(selection, kinds);
  const unused = selection.length - usable.length;
  // An item without a reference label is shown by its kind. With five usable items, three are
  // named and `more` is 2, so the text ends in " +2".
  const names = usable.slice(0, NAMED_ITEMS).map((item) => referenceLabel(item, document)?.label ?? item.kind);
  const more = usable.length - names.length;
  const count = min === max ? min : `${min}–${max}`;
  // Parts that don't apply are false, and the filter drops them before joining.
  const text = [
    usable.length === 0
      ? `Select ${count} ${kinds.map((kind) => KIND_WORDS[kind]).join(", ")} in the view.`
      : names.join(", ") + (more > 0 ? ` +${more}` : ""),
    unused > 0 && ` (${countText(unused, "other selected item")} not used)`,
    usable.length > max && ` — at most ${max}.`,
  ];
  return { text: text.filter(Boolean).join(""), isEnough: usable.length >= min && usable.length <= max };
}
