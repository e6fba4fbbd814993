/*
 * Builds the options of the motion card from the studies, the open study and the player's state.
 * Playback controls change the player alone, while the duration and deletion go through a commit
 * into the document. Two helpers are shared with the rest of the dock: one makes action buttons,
 * the other pauses and seeks.
 */
import type { MotionStudy } from "#foundation/model/motion/motion-study.ts";
import type { ActionOption, ToolOption } from "#interface/ui-modules/tool-option.ts";

import { commitMotionStudy, deleteMotionStudy } from "../commit-motion.ts";
import {
  isLooping,
  openMotionStudy,
  seekMotion,
  setMotionLoop,
  setMotionPlaying,
  setMotionSpeed,
  type MotionPlayerState,
} from "../player.ts";
import { createNextMotionStudy, recordMotionKey, runMotionAction } from "../study-actions.ts";
import { updateMotionStudy } from "../study-edits.ts";

const MOTION_SPEEDS = [0.25, 0.5, 1, 2];

/** Without the time, which changes with every frame. */
type Player = Omit<MotionPlayerState, "studyId" | "time">;

/**
 * The extra fields are spread last, so they can replace the defaults, such as the empty label.
 */
export const action = (
  id: string,
  text: string,
  onRun: () => void,
  fields: Partial<ActionOption> = {},
): ActionOption => ({ kind: "action", id, label: "", text, onRun, ...fields });

/**
 * Pauses before seeking, so that playback doesn't carry the time away from the chosen place. The
 * timeline's slider uses it too.
 */
export function pauseAt(t: number): void {
  setMotionPlaying(false);
  seekMotion(t);
}

function studyOptions(study: MotionStudy, player: Player, hasPose: boolean): readonly ToolOption[] {
  const { playing, speed, problem } = player;
  const verb = playing ? "Pause" : "Play";
  return [
    action("play", verb, () => setMotionPlaying(!playing), { primary: true, ariaLabel: `${verb} motion` }),
    action("start", "To start", () => pauseAt(0), { icon: "reset", ariaLabel: "Motion to start" }),
    {
      kind: "toggle",
      id: "loop",
      label: "Loop",
      value: isLooping(study, player),
      // The player's loop setting overrides the study's own, and null means no override. If a
      // study loops, switching it off stores false; switching it on again matches the study and
      // stores null.
      onChange: (loop) => setMotionLoop(loop === (study.loop === true) ? null : loop),
    },
    {
      kind: "choice",
      id: "speed",
      label: "Speed",
      ariaLabel: "Playback speed",
      advanced: true,
      value: String(speed),
      defaultValue: "1",
      options: MOTION_SPEEDS.map((factor) => ({ value: String(factor), label: `${factor}×` })),
      // Choice values are strings, so the factor is turned back into a number for the player.
      onChange: (factor) => setMotionSpeed(Number(factor)),
    },
    {
      kind: "number",
      id: "duration",
      label: "Duration (s)",
      ariaLabel: "Study duration in seconds",
      advanced: true,
      value: study.duration,
      unit: "",
      min: 0.1,
      // The edit and the commit both run inside the callback, because a refused commit throws. The
      // study is replaced by id, so the edited copy takes its place.
      onCommit: (duration) => runMotionAction(() => commitMotionStudy(updateMotionStudy(study, { duration }))),
    },
    action("record", "Record key", recordMotionKey, {
      advanced: true,
      ariaLabel: "Record a key from the pose",
      disabled: !hasPose,
    }),
    action("newStudy", "New study", createNextMotionStudy, { advanced: true }),
    action("delete", "Delete study", () => runMotionAction(() => deleteMotionStudy(study)), {
      advanced: true,
      ariaLabel: "Delete this motion study",
    }),
    ...(problem === "" ? [] : [{ kind: "note", id: "problem", label: "", tone: "error", text: problem } as const]),
  ];
}

export function motionCardOptions(
  studies: readonly MotionStudy[],
  open: MotionStudy | undefined,
  player: Player,
  hasPose: boolean,
): readonly ToolOption[] {
  // Its value is empty while no study is open, for example when the player's id matches none.
  const choice: ToolOption = {
    kind: "choice",
    id: "study",
    label: "Study",
    ariaLabel: "Motion study",
    presentation: "menu",
    value: open?.id ?? "",
    options: studies.map(({ id, name }) => ({ value: id, label: name || id })),
    onChange: (id) => openMotionStudy(id),
  };
  // Without any study there is no menu, just the button for a new one. With studies but none open,
  // both are shown.
  return [
    ...(studies.length > 0 ? [choice] : []),
    ...(open
      ? studyOptions(open, player, hasPose)
      : [action("new", "New study", createNextMotionStudy, { primary: true })]),
  ];
}
