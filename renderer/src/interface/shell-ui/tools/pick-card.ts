/*
 * Builds the card content for a command that collects references step by step. The plan, looked up
 * by the session's command, gives the roles and least counts, and the session gives the picks made
 * so far. Choosing a step, removing a pick and swapping all go back as updaters on the session,
 * from which the next card is built.
 */
import { nameById } from "#foundation/basics/values/by-id-or-name.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { bodyDisplayName, type ItemsMeta } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { problemNote } from "#interface/tool-card/problem-note.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";
import type { ToolCardContent } from "#interface/ui-modules/tool-panels.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { PICK_PLANS } from "#store/picking/pick-plans.ts";
import { choosePickStep, removePick, swapPickSteps, type PickSession } from "#store/picking/pick-session.ts";

type Names = Pick<ItemsMeta, "names">;

function pickLabel({ evaluation, features }: DocumentState, items: Names, pick: SelectionItem): string {
  switch (pick.kind) {
    case "body":
    case "face":
    case "edge": {
      // The body may be missing from the evaluation; the pick is then labelled by the plain word,
      // such as "body" or "body face".
      const body = findBody(evaluation, pick.bodyId);
      const name = body ? bodyDisplayName(body, items) : "body";
      return pick.kind === "body" ? name : `${name} ${pick.kind}`;
    }
    case "feature":
    case "sketchCurve":
    case "sketchProfile":
    case "datum": {
      const name = nameById(features, pick.featureId);
      if (pick.kind === "sketchCurve") return `${name} curve`;
      // Only a profile with a region key is called a profile; without one the pick goes by the
      // sketch's name alone.
      return pick.kind === "sketchProfile" && pick.regionKey !== undefined ? `${name} profile` : name;
    }
    case "worldAxis":
      return `${pick.axis} axis`;
    case "mesh":
      return pick.kind;
  }
}

/** A row of chips for each kind of reference that a command collects. */
export function pickCard(state: DocumentState, items: Names, session: PickSession): ToolCardContent {
  const cardId = `pick:${session.commandId}`;
  const plan = PICK_PLANS.get(session.commandId);
  if (!plan) return { cardId, label: "Tool", shortcut: "", prompt: "", options: [] };
  // Keeps the current step within the plan: with two steps, a session at step 2 still marks step
  // 1, the last.
  const current = Math.min(session.step, plan.steps.length - 1);
  const options = plan.steps.map(({ role, min }, step): ToolOption => {
    // A step that has no entry in the session yet counts as having no picks, so it is missing if
    // its least count is above 0.
    const picks = session.picks[step] ?? [];
    return {
      kind: "refs",
      id: `step:${step}`,
      label: role,
      current: step === current,
      missing: picks.length < min,
      placeholder: min === 0 ? "optional" : "pick",
      onChoose: () => state.updatePickSession((now) => choosePickStep(now, step)),
      picks: picks.map((pick, index) => ({
        label: pickLabel(state, items, pick),
        // The step and index are those of the chip at the time of rendering, applied to the
        // session as it is at the click.
        onRemove: () => state.updatePickSession((now) => removePick(now, step, index)),
      })),
    };
  });
  // Swapping is offered only when the second step of the pair already holds a pick.
  if (plan.swap && session.picks[plan.swap[1]]?.length) {
    const onRun = (): void => state.updatePickSession(swapPickSteps);
    options.push({ kind: "action", id: "swap", label: "", text: "Swap target and tools", icon: "swap", onRun });
  }
  return {
    cardId,
    label: plan.label,
    shortcut: plan.shortcut ?? "",
    prompt: plan.steps[current]?.prompt ?? "",
    options: [...options, ...problemNote(session.problem)],
  };
}
