/*
 * Shows the tool card of a recognition session: what applying would add, how well the rebuild
 * matches, and the switches that change the plan. The card keeps no state of its own. It derives
 * its texts and options from the session in the store, and its callbacks call the slice's actions,
 * which bring a new session back in through `useSession`. Enter and Escape share the functions
 * behind the Apply and Cancel buttons.
 */
import type { ReactNode } from "react";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { useEnterAndEscape } from "#interface/tool-card/use-enter-and-escape.ts";
import type { NoteOption, ToolOption } from "#interface/ui-modules/tool-option.ts";
import { isToolRunning } from "#store/commands/command-availability.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { RecognitionPlan } from "../run-recognition.ts";
import { enabledHandleSteps, recognitionBlockReason, type RecognitionSession } from "../session.ts";

import { recognitionActions, statusText, useSession } from "./use-session.ts";

const apply = (): void => void recognitionActions().applyRecognition();
const cancel = (): void => recognitionActions().closeRecognition();

/**
 * Adds the volumes found on one side only, so 0.00012 and 0.00011 mm³ read as 0.0002 mm³ and
 * excess can't cancel against loss. Without a comparison the figures are zero.
 */
function verificationNote({ rebuild: { ok, comparison } }: RecognitionPlan): NoteOption {
  const note = { kind: "note", id: "verification", label: "" } as const;
  if (!ok) return { ...note, text: "No exact rebuild (reason in the panel)", tone: "error" };
  const { aMinusB = 0, bMinusA = 0, hausdorff = 0 } = comparison ?? {};
  return {
    ...note,
    text: `Matches the import: ${roundTo(aMinusB + bMinusA, 4)} mm³, ${roundTo(hausdorff, 4)} mm`,
    tone: "muted",
  };
}

function cardOptions(session: RecognitionSession, stepCount: number): ToolOption[] {
  const { plan, mode } = session;
  const isRunning = session.phase === "running";
  // The session's own block reason decides whether Apply is enabled; the card adds no condition to
  // it.
  const isBlocked = recognitionBlockReason(session) !== null;
  const toggle = (id: "patterns" | "threads", label: string): ToolOption => ({
    kind: "toggle",
    id,
    label,
    value: session[id],
    defaultValue: true,
    advanced: true,
    disabled: isRunning,
    // The computed key sends just the option that changed, `patterns` or `threads`.
    onChange: (value) => void recognitionActions().setRecognitionOptions({ [id]: value }),
  });
  // The advice appears where switching rows can help. In rebuild mode without an exact rebuild it
  // stays away, as the verification note already tells of the error.
  const needsSwitching = isBlocked && plan !== null && !isRunning && (mode === "handles" || plan.rebuild.ok);
  const advice = mode === "rebuild" ? "Switch every feature on to rebuild" : "No handles for the features switched on";
  return [
    {
      kind: "choice",
      id: "mode",
      label: "Result",
      value: mode,
      options: [
        { value: "rebuild", label: "Rebuild" },
        { value: "handles", label: "Handles" },
      ],
      disabled: isRunning || !plan,
      onChange: recognitionActions().setRecognitionMode,
    },
    ...(plan ? [verificationNote(plan)] : []),
    toggle("patterns", "One step per pattern"),
    toggle("threads", "Thread labels"),
    ...(needsSwitching ? [{ kind: "note", id: "blocked", label: "", text: advice, tone: "error" } as const] : []),
    {
      kind: "action",
      id: "apply",
      label: "",
      text: "Apply",
      ariaLabel: stepCount > 0 ? `Apply: add ${countText(stepCount, "step")}` : "Apply",
      icon: "check",
      primary: true,
      disabled: isBlocked,
      onRun: apply,
    },
  ];
}

function RecognizeFeaturesCard({ session }: { readonly session: RecognitionSession }): ReactNode {
  useEnterAndEscape(apply, cancel);
  const isRebuild = session.mode === "rebuild";
  // A rebuild counts the steps of the whole plan, whatever is switched off, since it can't be
  // applied in part. Handles count just the enabled ones. Before there is a plan, the rebuild
  // count is 0 and Apply is named without a number.
  const count = isRebuild ? (session.plan?.rebuild.steps.length ?? 0) : enabledHandleSteps(session).length;
  const isRunning = session.phase === "running";
  return (
    <ToolCard
      cardId="recognition.card"
      card="tool"
      title="Recognize Features"
      ariaLabel="Recognize Features"
      about={
        isRebuild
          ? `Rebuilds the part as ${count} editable steps; the import stays in the History.`
          : `Adds ${count} handles that edit hole diameters and pocket depths of the import.`
      }
      meta={<span className="ov-hint ov-truncate">{session.bodyName}</span>}
      busy={isRunning}
      busyLabel="Recognising"
      hint={statusText(session)}
      hintTone={isRunning ? undefined : "warning"}
      options={cardOptions(session, count)}
      closeLabel="Cancel"
      onClose={cancel}
    />
  );
}

/** A tool or a sketch that begins meanwhile has its card in the same place. */
export function RecognitionCardSlot(): ReactNode {
  const session = useSession();
  const toolActive = useSelected(documentStore, isToolRunning);
  // Leaving the card out unmounts it together with its Enter and Escape handling, so a running
  // tool doesn't compete with it for the keys. The session itself stays open meanwhile.
  return session && !toolActive && <RecognizeFeaturesCard session={session} />;
}
