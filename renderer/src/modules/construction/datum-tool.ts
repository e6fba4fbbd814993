/*
 * Builds the draft tool that planes and axes share, leaving to a table of modes what differs
 * between ways of defining them. A click goes to the draft's mode, which answers changed fields or
 * null; the mode then turns the draft into a definition once nothing is missing. Drafts are
 * replaced and not altered, and a refused click gives back the same draft.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { optionsOf } from "#interface/kit/choices/options-of.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { pickToReference, type DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftBadge, DraftSource, DraftTool } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import type { DatumMode } from "./datum-mode.ts";

/**
 * `mode` is a key of the tool's table of modes, and `flip` belongs to the draft whatever the mode.
 */
export type DatumDraft = FeatureDraft & { readonly mode: string; readonly flip: boolean };

interface DatumKind<Draft extends DatumDraft> {
  readonly noun: "Plane" | "Axis";
  readonly firstMode: Draft["mode"];
  /** In the order in which they are offered. */
  readonly modes: Readonly<Record<Draft["mode"], DatumMode<Draft, object>>>;
  /**
   * With `former`, the new draft can take over what still applies after a change of mode.
   */
  readonly newDraft: (mode: Draft["mode"], former?: Draft) => Draft;
}

export interface DatumTool<Draft extends DatumDraft> {
  readonly draftTool: DraftTool;
  labelOf(mode: Draft["mode"]): string;
  /** As if what is selected had been clicked. */
  start(mode: Draft["mode"], source: DraftSource): Draft;
}

/**
 * The keys are also the values of the direction badge and of the direction row in the history
 * card.
 */
export const DIRECTION_LABELS = { normal: "Normal", flipped: "Flipped" };

/** The tool of planes or that of axes: all that their modes have in common. */
export function datumTool<Draft extends DatumDraft>(datumKind: DatumKind<Draft>): DatumTool<Draft> {
  const { noun, firstMode, modes, newDraft } = datumKind;
  const modeOf = ({ mode }: { readonly mode: Draft["mode"] }): DatumMode<Draft, object> => modes[mode];

  function acceptPick(draft: Draft, pick: DraftPick, evaluation: EvaluationResult): Draft {
    const changes = modeOf(draft).accept(pick, draft, evaluation);
    return changes ? withFields(draft, changes) : draft;
  }

  // Items are fed in the order of selection, as clicks would be. Those that can't become a pick
  // are dropped, and the mode ignores picks it has no use for.
  const start = (mode: Draft["mode"], { selection, evaluation }: DraftSource): Draft =>
    selection
      // The step of a plane or an axis stands for it.
      .flatMap((item): DraftPick | [] =>
        item.kind === "feature" ? { ...item, kind: "datum" } : (pickToReference(item) ?? []),
      )
      .reduce((draft, pick) => acceptPick(draft, pick, evaluation), newDraft(mode));

  const draftTool = defineDraftTool<Draft>({
    module: "construction",
    kinds: [newDraft(firstMode).kind],
    createDraft: (_kind, source) => ({ ok: true, draft: start(firstMode, source) }),
    acceptPick,
    toFeature(draft, identity) {
      const definition = modeOf(draft).definition(draft);
      const { kind, flip } = draft;
      // A missing definition makes the whole step null. `flip` is written just when it is true, so
      // an unflipped step has no such field.
      return definition && { ...identity, suppressed: false, kind, definition, ...(flip && { flip }) };
    },
    meta: (draft) => ({ label: `${noun} · ${modeOf(draft).label}`, shortcut: "", prompt: modeOf(draft).prompt(draft) }),
    badges: (draft) => [modeBadge(datumKind, draft), ...(modeOf(draft).badges?.(draft) ?? []), directionBadge(draft)],
    handles(draft, evaluation) {
      const handle = modeOf(draft).handle?.(draft, evaluation);
      return handle ? [handle] : [];
    },
    // The empty lists come first, so a mode may supply lines, planes, both or neither.
    guides: (draft, evaluation) => ({ lines: [], planes: [], ...modeOf(draft).guides?.(draft, evaluation) }),
    picksSketchLines: (draft) => modeOf(draft).alsoPicks === "sketchLines",
    picksMeshes: (draft) => modeOf(draft).alsoPicks === "meshes",
  });
  return { draftTool, labelOf: (mode) => modes[mode].label, start };
}

const modeBadge = <Draft extends DatumDraft>(
  { noun, modes, newDraft }: DatumKind<Draft>,
  { mode }: Draft,
): DraftBadge<Draft> => ({
  ariaLabel: `${noun} type`,
  label: "Defined by",
  value: mode,
  options: Object.entries<DatumMode<Draft, object>>(modes).map(([value, { label }]) => ({ value, label })),
  // The own-property test keeps inherited names such as "toString" from passing as a mode.
  // Choosing the present mode keeps the draft and what it has collected.
  apply: (draft, value) => (value !== draft.mode && Object.hasOwn(modes, value) ? newDraft(value, draft) : draft),
});

const directionBadge = <Draft extends DatumDraft>({ flip }: Draft): DraftBadge<Draft> => ({
  ariaLabel: "Direction",
  value: flip ? "flipped" : "normal",
  options: optionsOf(DIRECTION_LABELS),
  // Toggles just when the value is the opposite of the present direction; the same or an unknown
  // value returns the draft itself.
  apply: (draft, value) => (value === (draft.flip ? "normal" : "flipped") ? { ...draft, flip: !draft.flip } : draft),
});
