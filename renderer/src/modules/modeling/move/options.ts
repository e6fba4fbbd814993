/*
 * Builds the card of the move tool from its present state: the wording, the rows of choices and
 * the notes at the end. The handlers change the tool that changeTool passes to them, not the one
 * the card was built from, so a choice made on an older card doesn't bring back old values. The
 * rows for bodies are left out while a sketch moves, which matches withCopy, withLinked and
 * withAxes, since these return a sketch's tool unchanged.
 */
import { problemNote } from "#interface/tool-card/problem-note.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";
import type { ToolCardContent } from "#interface/ui-modules/tool-panels.ts";

import { changeTool } from "../active-tools/change-tool.ts";
import { choiceRow } from "../active-tools/choice-row.ts";

import { anglesOf, isAlongWorldAxes, isMoveTool, withAxes, withCopy, withLinked, type MoveTool } from "./state.ts";

function wordsOf({ sketch }: MoveTool): Pick<ToolCardContent, "label" | "prompt"> {
  if (!sketch) {
    return {
      label: "Move/Rotate",
      prompt:
        "Drag an arrow, a plane tile or a ring, or type a value. Rings snap to 15° (Shift: free); drag the centre to move the pivot.",
    };
  }
  return sketch.regionKey === undefined
    ? {
        label: "Move Sketch",
        prompt: "Drag an arrow or the plane tile, or type a value: in its plane, or off it along the normal arrow.",
      }
    : {
        label: "Move Profile",
        prompt: "Drag an arrow or the plane tile to move the profile in its sketch plane, or type a value.",
      };
}

function bodyRows(tool: MoveTool): readonly ToolOption[] {
  // Only an explicit false reads as unlinked. A tool without the field shows "Linked", and the
  // commit treats it the same way.
  const link = choiceRow({
    id: "linked",
    label: "Copy",
    ariaLabel: "Link to history",
    labels: { linked: "Linked", unlinked: "Unlinked" },
    value: tool.linked === false ? "unlinked" : "linked",
    onChange: (value) => changeTool(isMoveTool, (now) => withLinked(now, value === "linked")),
  });
  // The row is disabled under the very condition in which withAxes would ignore the change: a
  // rotation of 0, 0, 15 blocks it, 0, 0, 0 does not.
  const worldAxes: ToolOption = {
    kind: "action",
    id: "worldAxes",
    label: "",
    ariaLabel: "Align the gizmo with the world axes",
    text: "World axes",
    icon: "reset",
    // The angles count about the present axes.
    disabled: anglesOf(tool).some((degrees) => degrees !== 0),
    // Without axes of its own the tool falls back to the world directions, so isAlongWorldAxes
    // then holds and this row disappears.
    onRun: () => changeTool(isMoveTool, (now) => withAxes(now, undefined)),
  };
  return [
    choiceRow({
      id: "copy",
      label: "Result",
      ariaLabel: "Move or copy",
      labels: { move: "Move", copy: "Copy" },
      value: tool.copy ? "copy" : "move",
      onChange: (value) => changeTool(isMoveTool, (now) => withCopy(now, value === "copy")),
    }),
    ...(tool.copy ? [link] : []),
    choiceRow({
      id: "autoOrient",
      label: "Gizmo",
      ariaLabel: "Auto-orientation",
      labels: { on: "Auto-orient", off: "Fixed" },
      value: tool.autoOrient === false ? "off" : "on",
      onChange: (value) => changeTool(isMoveTool, (now) => ({ ...now, autoOrient: value === "on" })),
    }),
    ...(isAlongWorldAxes(tool) ? [] : [worldAxes]),
  ];
}

const UNLINKING: ToolOption = {
  kind: "note",
  id: "unlinking",
  label: "",
  text: "Writing the unlinked copy…",
  busy: true,
};

export const moveCard = (tool: MoveTool): ToolCardContent => ({
  cardId: "move",
  shortcut: "M",
  ...wordsOf(tool),
  options: [
    ...(tool.sketch ? [] : bodyRows(tool)),
    ...(tool.unlinking ? [UNLINKING] : []),
    ...problemNote(tool.problem),
  ],
});
