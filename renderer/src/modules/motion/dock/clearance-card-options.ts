/*
 * Builds the options of the clearance card from the state of the motion check. The target menu and
 * the smallest gap are always there, but locked during a run; below them stands either the
 * progress with a cancel button or the run buttons with the last outcome. The functions only
 * describe the card: changes go back through the callbacks into the check's store.
 */
import type { AssemblyDocument } from "#foundation/model/assembly/assembly-document.ts";
import { dofName } from "#foundation/model/assembly/kinematics/dof-name.ts";
import { assemblyDofs } from "#foundation/model/assembly/kinematics/dofs.ts";
import type { NoteOption, ToolOption } from "#interface/ui-modules/tool-option.ts";
import type { BodyNames } from "#store/checks/check-kinds.ts";

import {
  applyLimitProposal,
  cancelMotionCheck,
  runFindLimits,
  runMotionCheck,
  setMotionCheckMinClearance,
  setMotionCheckTarget,
  showCollidingPose,
  type MotionCheckState,
  type MotionCheckTarget,
} from "../motion-check-store.ts";

import { action } from "./motion-card-options.ts";
import { proposalText, resultText } from "./result-text.ts";

const note = (id: string, text: string, fields: Partial<NoteOption> = {}): NoteOption => ({
  kind: "note",
  id,
  label: "",
  text,
  ...fields,
});

/**
 * The prefix keeps a study and a DOF with the same id apart in one menu; chooseTarget takes it off
 * again.
 */
const menuValue = (target: MotionCheckTarget): string =>
  target.kind === "study" ? `study:${target.studyId}` : `dof:${target.dof}`;

function chooseTarget(value: string): void {
  // Cuts at the first colon only, so an id may contain colons itself: "dof:joint-2.travel" gives
  // "joint-2.travel".
  const id = value.slice(value.indexOf(":") + 1);
  setMotionCheckTarget(value.startsWith("study:") ? { kind: "study", studyId: id } : { kind: "dof", dof: id });
}

/**
 * Progress is a fraction of one, so 0.456 shows as 46 %.
 */
function runningOptions({ running, progress, exactCalls }: MotionCheckState): readonly ToolOption[] {
  const what = running === "limits" ? "Finding limits…" : "Checking…";
  return [
    note("progress", `${what} ${Math.round(100 * progress)} % · ${exactCalls} exact samples`, { busy: true }),
    action("cancel", "Cancel", cancelMotionCheck, { icon: "close", ariaLabel: "Cancel the check" }),
  ];
}

/**
 * Entries whose condition fails stay in the list as false, null or undefined until the end.
 * Finding limits is offered for a DOF only, as a study has no single range to limit.
 */
function idleOptions(check: MotionCheckState, bodyName: BodyNames): readonly ToolOption[] {
  const { target, error, report, stopped, proposal } = check;
  const options = [
    action("run", "Check", () => void runMotionCheck(), {
      primary: true,
      ariaLabel: "Check clearance over motion",
      disabled: !target,
    }),
    target?.kind === "dof" &&
      action("limits", "Find limits", () => void runFindLimits(), { ariaLabel: "Find the joint limits" }),
    error !== null && note("error", error, { tone: "error" }),
    stopped && note("result", "Stopped.", { tone: "muted" }),
    report && note("result", resultText(report, bodyName), { tone: report.firstViolation ? "error" : "muted" }),
    report?.firstViolation && action("show", "Show it", showCollidingPose, { ariaLabel: "Show the colliding pose" }),
    proposal && note("proposal", proposalText(proposal)),
    proposal &&
      action("apply", "Apply limits", applyLimitProposal, { primary: true, ariaLabel: "Apply the proposed limits" }),
  ];
  // Drops the failed entries: each turns into an empty array, which flatMap flattens away, and the
  // type narrows to real options.
  return options.flatMap((option) => option || []);
}

export function clearanceCardOptions(
  check: MotionCheckState,
  { assembly, motionStudies }: AssemblyDocument,
  bodyName: BodyNames,
): readonly ToolOption[] {
  // The target and the gap stay fixed while a run is going on, so the card goes on showing what is
  // being checked.
  const disabled = check.running !== null;
  return [
    {
      kind: "choice",
      id: "target",
      label: "Over",
      ariaLabel: "Check over",
      presentation: "menu",
      disabled,
      value: check.target ? menuValue(check.target) : "",
      options: [
        ...motionStudies.map(({ id, name }) => ({ value: `study:${id}`, label: `Study ${name || id}` })),
        ...assemblyDofs(assembly).map(({ id }) => ({ value: `dof:${id}`, label: dofName(assembly, id) })),
      ],
      onChange: chooseTarget,
    },
    {
      kind: "number",
      id: "min",
      label: "Min. gap",
      ariaLabel: "Smallest allowed gap",
      disabled,
      value: check.minClearance,
      unit: "mm",
      min: 0,
      onCommit: setMotionCheckMinClearance,
    },
    ...(disabled ? runningOptions(check) : idleOptions(check, bodyName)),
  ];
}
