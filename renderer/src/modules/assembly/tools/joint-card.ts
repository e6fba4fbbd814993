/*
 * Builds the card of the joint tool in its two forms: one for a new joint, with two picks, type,
 * direction and limits, and one that picks a new axis for an existing joint. Each is derived from
 * the tool record and its preview, and its callbacks patch that record, from which the next card
 * is built. Choices the user has not made stay null in the record, and the card shows the
 * proposal's values in their place.
 */
import { JOINT_KINDS, type JointKind, type Range } from "#foundation/model/assembly/assembly-document.ts";
import { jointKindLabel } from "#foundation/model/assembly/default-names.ts";
import { sharesLimits } from "#foundation/model/assembly/edits/joints.ts";
import { problemNote } from "#interface/tool-card/problem-note.ts";
import { toolCardMoreStore } from "#interface/tool-card/tool-card-more-store.ts";
import type { RefsOption, ToolOption } from "#interface/ui-modules/tool-option.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";

import { closeJointTool, updateJointTool, type JointTool } from "../joint-tool-store.ts";

import { doneOption, type AssemblyCard } from "./assembly-card.ts";
import { commitJointTool } from "./commit-joint.ts";
import { jointPickLabel } from "./joint-picks.ts";
import { jointToolPreview } from "./joint-preview.ts";

const KIND_CHOICES = [
  { value: "auto", label: "Automatic" },
  ...JOINT_KINDS.map((value) => ({ value, label: jointKindLabel(value) })),
];

const CARD_ID = "assembly.joint";
const BUTTONS = { onDone: commitJointTool, onClose: closeJointTool };

/** A failure was about the options as they were. */
const change = (patch: Partial<JointTool>): void => updateJointTool({ ...patch, error: null });

/**
 * `role` is both the option's id and the key in the tool record that removing the pick sets to
 * null. `current` marks the field that the next pick is meant for.
 */
function pickOption(tool: JointTool, role: "moving" | "fixed", label: string, current: boolean): RefsOption {
  const pick = tool[role];
  const picks = pick ? [{ label: jointPickLabel(pick), onRemove: () => change({ [role]: null }) }] : [];
  return { kind: "refs", id: role, label, picks, current, missing: !pick, placeholder: "pick a face or edge" };
}

function setLimits(limits: Range | null): void {
  // Limits of null alone mean that nothing was typed, which lets the proposed ones show.
  // `limitsOff` records that the user turned them off.
  change({ limits, limitsOff: limits === null });
  // With its fields the toggle moves into the fold, where nobody could type them while that is closed.
  if (limits) toolCardMoreStore.getState().setOpen(CARD_ID, true);
}

/** Typed limits stay with kinds that count in the same unit. */
function changeKind(former: JointKind | null, kind: JointKind | null, proposed: JointKind | undefined): void {
  // A null kind means Automatic, so the proposed kind is the one to compare with.
  const next = kind ?? proposed;
  // With either kind unknown there is nothing to compare, and the limits stay.
  const keepsLimits = !former || !next || sharesLimits(former, next);
  // Clearing the limits leaves `limitsOff` alone: if it is not set, the proposal's limits can show
  // again.
  change({ kind, ...(!keepsLimits && { limits: null }) });
}

function limitOptions(tool: JointTool, kind: JointKind | null, proposed: Range | undefined): readonly ToolOption[] {
  // Typed limits go first, then the user's choice to have none, then the proposed ones.
  const limits = tool.limits ?? (tool.limitsOff ? undefined : proposed);
  const toggle: ToolOption = {
    kind: "toggle",
    id: "limited",
    label: "Limits",
    advanced: true,
    disabled: kind === "fixed",
    value: limits !== undefined,
    defaultValue: false,
    // Turning limits on starts from the proposed range, or else from [0, 10] for a slider and [0,
    // 90] for other kinds.
    onChange: (on) => setLimits(on ? (proposed ?? [0, kind === "slider" ? 10 : 90]) : null),
  };
  if (!limits) return [toggle];
  const [lo, hi] = limits;
  const field = { kind: "number", advanced: true, unit: kind === "slider" ? "mm" : "°" } as const;
  // Either field stores the whole range with its other end unchanged, so editing one end of a
  // proposed range turns both into typed limits.
  return [
    toggle,
    { ...field, id: "lo", label: "Low", value: lo, onCommit: (value) => change({ limits: [value, hi] }) },
    { ...field, id: "hi", label: "High", value: hi, onCommit: (value) => change({ limits: [lo, value] }) },
  ];
}

function hintOf({ moving, fixed }: JointTool): string {
  if (!moving) return "Pick a face or edge on the part that moves";
  return fixed ? "Check the type, then Done" : "Pick a face or edge on the part it moves on";
}

function newJointCard(tool: JointTool): AssemblyCard {
  const { moving, fixed, reverse } = tool;
  const preview = jointToolPreview(tool);
  const { proposal } = preview;
  // The preview has no kind until both picks give a proposal; until then the menu shows the user's
  // choice, or Automatic.
  const kind = preview.kind ?? tool.kind;
  // A proposed range makes sense only for a kind that shares its limits with the proposed one.
  // After a switch to another sort of kind it is not offered.
  const proposedLimits = kind && proposal && sharesLimits(kind, proposal.kind) ? proposal.limits?.value : undefined;
  // The error of the last Done goes before the preview's problem. Only the latter disables Done,
  // so after a failed commit the user can try again.
  const problem = tool.error ?? preview.problem;
  // The reason speaks for the proposed kind alone.
  const text = problem ?? (kind === proposal?.kind ? proposal?.reason : undefined);
  const reason: readonly ToolOption[] = text
    ? [{ kind: "note", id: "reason", label: "", text, tone: problem ? "error" : "muted" }]
    : [];
  return {
    ...BUTTONS,
    cardId: CARD_ID,
    title: "Joint",
    ariaLabel: "Joint tool active",
    hint: hintOf(tool),
    options: [
      pickOption(tool, "moving", "Moves", !moving),
      pickOption(tool, "fixed", "On", moving !== null && !fixed),
      {
        kind: "choice",
        id: "kind",
        label: "Type",
        presentation: "menu",
        value: kind ?? "auto",
        options: KIND_CHOICES,
        onChange: (value: JointKind | "auto") => changeKind(kind, value === "auto" ? null : value, proposal?.kind),
      },
      {
        kind: "toggle",
        id: "reverse",
        label: "Reverse axis",
        disabled: kind === "fixed",
        value: reverse,
        onChange: (value) => change({ reverse: value }),
      },
      ...limitOptions(tool, kind, proposedLimits),
      ...reason,
      doneOption(commitJointTool, !moving || !fixed || preview.problem !== null),
    ],
  };
}

/**
 * The one pick is kept under `moving`, as for a new joint, and only its option id and label
 * differ. `fixed` plays no part here.
 */
function fixJointCard(tool: JointTool): AssemblyCard {
  const { problem } = jointToolPreview(tool);
  const title = `Fix ${currentAssembly().joints.find(({ id }) => id === tool.fixJointId)?.name ?? "joint"}`;
  return {
    ...BUTTONS,
    cardId: "assembly.jointFix",
    title,
    ariaLabel: title,
    hint: "Pick the face or edge the joint turns or slides about",
    options: [
      { ...pickOption(tool, "moving", "Axis", true), id: "axis" },
      ...problemNote(tool.error ?? problem),
      doneOption(commitJointTool, !tool.moving || problem !== null),
    ],
  };
}

export const jointCard = (tool: JointTool): AssemblyCard =>
  tool.fixJointId === undefined ? newJointCard(tool) : fixJointCard(tool);
