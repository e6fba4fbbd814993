/*
 * Defines the sketch commands offered while no sketch is open: starting one, editing a selected
 * one, changing its curves in place and offsetting body edges. Their availability goes through
 * unlessSketching, so an open session refuses them before the selection is looked at. Commands
 * that depend on a selection work out their target once for availability and again when they run.
 * Edits that answer with a message have it shown as a warning.
 */
import { ENABLED, type Availability, type Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { notify } from "#store/notices.ts";

import { currentSketchSession, sketchSessionStore } from "../session/store.ts";

import { editSketchCurves, type CURVE_EDITS } from "./closed-sketch-edits.ts";
import { edgesForOffsetSketch, startOffsetEdgeSketch } from "./offset-edges.ts";
import { isPlaneSelected, selectedSketchCurves, selectedSketchId } from "./selected-for-sketching.ts";
import { beginSketchOnSelection, editSketch } from "./start-sketch.ts";

const FINISH_FIRST = "Finish the current sketch first.";

/**
 * Builds an availability function from a refusal and a fallback. The session is looked up on each
 * call; the command list is built only once, so a check made at that point would go stale.
 */
const unlessSketching =
  (reason: string, otherwise: (state: DocumentState) => Availability) =>
  (state: DocumentState): Availability =>
    currentSketchSession() ? { enabled: false, reason } : otherwise(state);

/**
 * Lets the command return at once while the edit goes on. Null means success and shows nothing;
 * any other answer becomes a warning.
 */
const warnOf = (outcome: Promise<string | null>): void =>
  void outcome.then((message) => message !== null && notify(message, "warning"));

const sketchCurveCommand = (
  id: string,
  label: string,
  mode: keyof typeof CURVE_EDITS,
  keywords: readonly string[],
  priority: number,
): Command => ({
  id,
  label,
  group: "sketch",
  keywords: ["sketch", "curve", "line", ...keywords],
  availability: unlessSketching("Use the sketch tools while a sketch is open.", (state) =>
    selectedSketchCurves(state)
      ? { enabled: true, recommended: true, priority }
      : { enabled: false, reason: "Select curves of one sketch (click a sketch line or curve)." },
  ),
  run(state) {
    // Taken from the state passed to run, not remembered from the availability check. Without
    // curves of a single sketch, nothing happens.
    const curves = selectedSketchCurves(state);
    if (curves) warnOf(editSketchCurves(curves.featureId, curves.entityIds, mode));
  },
});

/** What is done with sketches while none is open. */
export const MODEL_COMMANDS: readonly Command[] = [
  {
    id: "sketch.new",
    label: "New Sketch",
    group: "sketch",
    keywords: ["sketch", "plane", "face", "profile"],
    availability: unlessSketching(FINISH_FIRST, (state) => ({
      enabled: true,
      recommended: isPlaneSelected(state),
      priority: 60,
    })),
    run: (state) => void beginSketchOnSelection(state, "line"),
  },
  ...(["XY", "XZ", "YZ"] as const).map((plane): Command => ({
    id: `sketch.new${plane}`,
    label: `New Sketch on ${plane}`,
    group: "sketch",
    keywords: ["sketch", "plane", plane.toLowerCase()],
    availability: unlessSketching(FINISH_FIRST, () => ENABLED),
    run: () => void sketchSessionStore.getState().begin({ plane, tool: "line" }),
  })),
  {
    id: "sketch.edit",
    label: "Edit Sketch",
    group: "sketch",
    keywords: ["sketch", "modify", "open"],
    availability: unlessSketching("A sketch is already open.", (state) =>
      selectedSketchId(state)
        ? { enabled: true, recommended: true, priority: 80 }
        : { enabled: false, reason: "Select a sketch." },
    ),
    run(state) {
      const featureId = selectedSketchId(state);
      // Selected curves are passed on so that the sketch opens with them selected. If the sketch
      // was found without such curves, the second argument is undefined.
      if (featureId) editSketch(featureId, selectedSketchCurves(state)?.entityIds);
    },
  },
  sketchCurveCommand("sketch.deleteCurves", "Delete from Sketch", "delete", ["remove", "erase"], 50),
  sketchCurveCommand(
    "sketch.curvesConstruction",
    "Toggle Construction",
    "construction",
    ["reference", "helper", "dashed"],
    45,
  ),
  {
    id: "sketch.offsetEdges",
    label: "Offset Edge",
    group: "sketch",
    keywords: ["offset edge 3d", "offset body edge", "inset", "outline", "parallel curve", "lip"],
    availability: unlessSketching("Use Offset (O) while a sketch is open.", (state) => {
      const target = edgesForOffsetSketch(state);
      return "reason" in target ? { enabled: false, reason: target.reason } : ENABLED;
    }),
    run(state) {
      // The same check that gave the reason for a refusal now supplies the target, so what is
      // offered and what is run cannot follow different rules.
      const target = edgesForOffsetSketch(state);
      if (!("reason" in target)) warnOf(startOffsetEdgeSketch(target));
    },
  },
];
