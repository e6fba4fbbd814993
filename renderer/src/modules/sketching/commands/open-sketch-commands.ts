/*
 * Defines the commands for an open sketch: finishing, the tools, the constraints and actions on
 * the selection. inSketch wraps a command so that its availability and run receive the current
 * session, and refuses it when there is none. Drawing tools get a second layer,
 * alsoStartingSketch, which lets them open a sketch from the model as well. The changes themselves
 * are made by the session store's actions; the code here decides when they are offered.
 */
import { constraintPalette } from "#foundation/sketch-edit/constraint-palette.ts";
import { applyConstraintRules } from "#foundation/sketch-edit/constraint-rules.ts";
import { disconnectSketchPoints } from "#foundation/sketch-edit/copy/disconnect.ts";
import { ENABLED, type Availability, type Command } from "#store/commands/command.ts";

import type { SketchSession } from "../session/sketch-session.ts";
import { currentSketchSession, sketchSessionStore } from "../session/store.ts";
import { SKETCH_TOOL_NAMES, sketchToolKind, type SketchToolName } from "../tools/sketch-tools.ts";

import { isPlaneSelected } from "./selected-for-sketching.ts";
import { beginSketchOnSelection, findReusableSketch } from "./start-sketch.ts";

const OPEN_SKETCH_FIRST = "Open a sketch first (double-click a sketch, or start one with L, R or C).";

/**
 * Holds the getter, not a state, so each actions() call reaches the store's current state.
 */
const actions = sketchSessionStore.getState;

/**
 * A command written against the session instead of the document state. The group is left out
 * because inSketch sets it.
 */
interface SketchCommand extends Omit<Command, "group" | "availability" | "run"> {
  readonly availability: (session: SketchSession) => Availability;
  readonly run: (session: SketchSession) => unknown;
}

const inSketch = ({ availability, run, ...command }: SketchCommand): Command => ({
  ...command,
  group: "sketch",
  availability() {
    const session = currentSketchSession();
    return session ? availability(session) : { enabled: false, reason: OPEN_SKETCH_FIRST };
  },
  run() {
    // Looked up again at the time of running, since the session may have ended after availability
    // was asked; then nothing is done.
    const session = currentSketchSession();
    if (session) run(session);
  },
});

/**
 * Callers pass a condition joined to a message with &&, which yields false when nothing stands in
 * the way. False therefore means enabled and recommended.
 */
const suggestedUnless = (reason: string | false, priority: number): Availability =>
  reason ? { enabled: false, reason } : { enabled: true, recommended: true, priority };

/**
 * Answers a list of one command, or an empty one for a tool that has none, so that flatMap leaves
 * such tools out.
 */
function toolCommand(name: SketchToolName): readonly Command[] {
  const { label: toolLabel, command } = sketchToolKind(name);
  if (!command) return [];
  const { id, label = toolLabel, shortcut, keywords, draws } = command;
  const choose = inSketch({
    id,
    label,
    shortcut,
    keywords: draws ? ["sketch", "draw", ...keywords] : ["sketch", ...keywords],
    availability: ({ tool }) => ({ enabled: true, recommended: tool.kind === name }),
    run: () => actions().setTool(name),
  });
  // A drawing tool keeps its shortcut without a scope, so L also works in the model. The other
  // tools are limited to an open sketch.
  return [draws ? alsoStartingSketch(choose, name) : { ...choose, shortcutScope: "sketch" }];
}

/**
 * Takes the command made by inSketch and replaces its two functions. With a session open both pass
 * through to the original; without one the command is always enabled, and its priority is 30 if a
 * plane is selected, otherwise 0.
 */
const alsoStartingSketch = (choose: Command, tool: SketchToolName): Command => ({
  ...choose,
  availability: (state) =>
    currentSketchSession() ? choose.availability(state) : { enabled: true, priority: isPlaneSelected(state) ? 30 : 0 },
  run(state) {
    if (currentSketchSession()) return choose.run(state);
    // A stored sketch that can be continued comes first; only without one is a new sketch begun on
    // the selection. Either way the chosen tool is passed along.
    const featureId = findReusableSketch(state);
    if (featureId) actions().begin({ featureId, tool });
    else beginSketchOnSelection(state, tool);
  },
});

const constraintCommand = ({ kind, label, shortcut }: (typeof constraintPalette)[number]): Command =>
  inSketch({
    id: `sketch.constrain.${kind}`,
    label,
    shortcut,
    shortcutScope: "sketch",
    keywords: ["constraint", "sketch", kind],
    availability({ sketch, selection }) {
      // The rules are tried on the current selection just to learn whether they accept it. The
      // answer is not kept; applying the constraint is left to run.
      const answer = applyConstraintRules(sketch, kind, selection);
      return suggestedUnless(!answer.ok && answer.reason, 40);
    },
    run: () => actions().applyConstraint(kind),
  });

/**
 * Searches in the order of the sketch, so with several dimensions selected the first one in the
 * sketch is used, not the first one picked.
 */
const selectedDimension = ({ sketch, selection }: SketchSession): string | undefined =>
  sketch.dimensions.find(({ id }) => selection.includes(id))?.id;

/**
 * Selection ids can belong to other kinds of entity, so the kind is checked as well; the first
 * selected text in sketch order is used.
 */
const selectedText = ({ sketch, selection }: SketchSession): string | undefined =>
  sketch.entities.find(({ id, kind }) => kind === "text" && selection.includes(id))?.id;

/** What is done in an open sketch; the tools that draw also open one. */
export const OPEN_SKETCH_COMMANDS: readonly Command[] = [
  inSketch({
    id: "sketch.finish",
    label: "Finish Sketch",
    keywords: ["sketch", "done", "close", "exit"],
    availability: () => ({ enabled: true, recommended: true, priority: 10 }),
    run: () => actions().finish(),
  }),
  ...SKETCH_TOOL_NAMES.flatMap(toolCommand),
  inSketch({
    id: "sketch.construction",
    label: "Construction",
    shortcut: "Q",
    keywords: ["sketch", "reference", "helper", "dashed"],
    // Recommended here reflects that construction mode is switched on, as it marks the active tool
    // among the tool commands.
    availability: ({ construction }) => ({ enabled: true, recommended: construction }),
    run: () => actions().toggleConstructionOfSelection(),
  }),
  ...constraintPalette.map(constraintCommand),
  inSketch({
    id: "sketch.disconnect",
    label: "Disconnect",
    keywords: ["sketch", "split point", "detach", "unjoin", "coincident", "separate"],
    availability({ sketch, selection }) {
      // The edit is computed only for its possible refusal and then dropped; the session makes the
      // actual change when the command runs.
      const edit = disconnectSketchPoints(sketch, selection);
      return suggestedUnless("reason" in edit && edit.reason, 35);
    },
    run: () => actions().disconnectSelection(),
  }),
  inSketch({
    id: "sketch.toggleReference",
    label: "Reference Dimension",
    keywords: ["sketch", "driven", "reference", "dimension", "measure only"],
    availability: (session) => suggestedUnless(!selectedDimension(session) && "Select a dimension.", 35),
    run: (session) => actions().toggleReference(selectedDimension(session) ?? ""),
  }),
  inSketch({
    id: "sketch.editText",
    label: "Edit Text",
    keywords: ["sketch", "text", "lettering", "change"],
    availability: (session) => suggestedUnless(!selectedText(session) && "Select a text.", 45),
    run: (session) => actions().editText(selectedText(session) ?? ""),
  }),
  inSketch({
    id: "sketch.deleteSelection",
    label: "Delete Sketch Selection",
    keywords: ["sketch", "remove", "erase"],
    availability: ({ selection }) =>
      selection.length > 0 ? ENABLED : { enabled: false, reason: "Nothing selected in the sketch." },
    run: () => actions().deleteSelection(),
  }),
];
