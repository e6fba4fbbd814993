/*
 * Offers the construction tools as commands: one for each listed way to define a plane or an axis,
 * and one that puts the section view at a construction plane. A shared factory gives the datum
 * commands their keywords, availability and start, while each command may judge the selection and
 * raise its own priority. The selected construction plane is looked up in the evaluation, both for
 * a recommendation and for the section.
 */
import type { Datum } from "#foundation/model/evaluation/datum.ts";
import type { SelectionKind } from "#foundation/model/selection/selection-item.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { selectionKindCount } from "#store/tools/selected-references.ts";

import { axisTool } from "./axes/tool.ts";
import type { DatumDraft, DatumTool } from "./datum-tool.ts";
import { planeTool } from "./planes/tool.ts";

interface DatumCommandSpec<Mode> extends Pick<Command, "id" | "label"> {
  readonly mode: Mode;
  readonly keywords: readonly string[];
  /** Its priority when the selection suits it. */
  readonly recommend?: (state: DocumentState) => number | false;
}

/**
 * Lower than every priority that a `recommend` here returns, the lowest of which is 19.
 */
const LISTED_PRIORITY = 15;

/**
 * Takes the tool and noun first, once for planes and once for axes, which also limits `mode` to
 * the modes of that tool's draft. The mode's own label is added to the keywords, so that a search
 * for the name shown in the tool finds the command too.
 */
const commandsOf =
  <Draft extends DatumDraft>(tool: DatumTool<Draft>, noun: string) =>
  ({ id, label, mode, keywords, recommend }: DatumCommandSpec<Draft["mode"]>): Command => ({
    id,
    label,
    group: "construct",
    keywords: [`construction ${noun}`, noun, "datum", ...keywords, tool.labelOf(mode)],
    availability(state) {
      // Tested before the running tool, so its reason is the one given when both apply.
      const unavailable = kernelUnavailable(state);
      if (unavailable) return unavailable;
      if (state.activeTool) return { enabled: false, reason: "Finish the running tool first." };
      // A missing `recommend` gives undefined and an unsuitable selection false; both lead to the
      // plain listing. A priority of 0 would do so too.
      const priority = recommend?.(state);
      return priority ? { enabled: true, recommended: true, priority } : { enabled: true, priority: LISTED_PRIORITY };
    },
    // The state goes to `start` as well, not just the mode, so the tool can begin from what the
    // document holds now.
    run: (state) => state.beginFeatureTool(tool.start(mode, state)),
  });

const planeCommand = commandsOf(planeTool, "plane");
const axisCommand = commandsOf(axisTool, "axis");

/**
 * Both counts are needed: two faces and an edge contain two faces, but with a length of 3 they
 * aren't just two faces.
 */
const holdsJust = (state: DocumentState, count: number, kind: SelectionKind): boolean =>
  state.selection.length === count && selectionKindCount(state, kind) === count;

/** The construction plane that is selected alone, itself or through its step. */
function selectedPlane({ selection, evaluation }: DocumentState): Datum | undefined {
  const [item] = selection;
  // A selected step may be of any kind and a selected datum may be an axis; the search below sorts
  // those out.
  if (selection.length !== 1 || (item?.kind !== "datum" && item?.kind !== "feature")) return undefined;
  // Gives undefined also when the evaluation has no datums, or when the step produced none.
  return evaluation.datums?.find(({ featureId, kind }) => featureId === item.featureId && kind === "plane");
}

export const planeCommands: readonly Command[] = [
  planeCommand({
    id: "construct.planeOffset",
    label: "Offset Plane",
    mode: "offset",
    keywords: ["offset", "parallel", "work plane"],
    // Without a selected plane this is false, not 50, so the command is listed with 15.
    recommend: (state) => selectedPlane(state) !== undefined && 50,
  }),
  planeCommand({
    id: "construct.planeAngle",
    label: "Plane at Angle",
    mode: "angle",
    keywords: ["angle", "tilted", "through edge"],
    // Counts only faces and edges: one of each still suits the command if, say, a body is selected
    // too. `holdsJust` tests a single kind and can't express this pair.
    recommend: (state) => selectionKindCount(state, "face") === 1 && selectionKindCount(state, "edge") === 1 && 45,
  }),
  planeCommand({
    id: "construct.planeThreePoints",
    label: "Plane Through Three Points",
    mode: "threePoints",
    keywords: ["three points", "3 points", "vertices"],
    recommend: (state) => holdsJust(state, 3, "edge") && 45,
  }),
  planeCommand({
    id: "construct.midplane",
    label: "Midplane",
    mode: "midplane",
    keywords: ["mid plane", "middle", "symmetry plane"],
    recommend: (state) => holdsJust(state, 2, "face") && 40,
  }),
  planeCommand({
    id: "construct.planeTangent",
    label: "Tangent Plane",
    mode: "tangent",
    keywords: ["tangent", "cylinder", "touching"],
  }),
  planeCommand({
    id: "construct.planeMeshFacet",
    label: "Plane on Mesh",
    mode: "meshFacet",
    keywords: ["mesh", "stl", "obj", "3mf", "scan", "facet"],
    // A mesh selected alone recommends this with 20 and the mesh hole axis with 19, so the two
    // never tie.
    recommend: (state) => holdsJust(state, 1, "mesh") && 20,
  }),
];

export const axisCommands: readonly Command[] = [
  axisCommand({
    id: "construct.axisMeshCylinder",
    label: "Axis of Mesh Hole",
    mode: "meshCylinder",
    keywords: ["mesh", "stl", "hole", "shaft", "cylinder"],
    recommend: (state) => holdsJust(state, 1, "mesh") && 19,
  }),
  axisCommand({ id: "construct.axisEdge", label: "Axis Along Edge", mode: "edge", keywords: ["edge", "line"] }),
  axisCommand({
    id: "construct.axisTwoPoints",
    label: "Axis Through Two Points",
    mode: "twoPoints",
    keywords: ["two points", "2 points"],
  }),
  axisCommand({
    id: "construct.axisCylinder",
    label: "Cylinder Axis",
    mode: "cylinder",
    keywords: ["hole axis", "shaft", "center line"],
  }),
  axisCommand({
    id: "construct.axisPlanes",
    label: "Axis at Plane Intersection",
    mode: "planes",
    keywords: ["intersection", "two planes"],
  }),
];

export const sectionAtPlane: Command = {
  id: "construct.sectionAtPlane",
  label: "Section at Plane",
  group: "construct",
  keywords: ["section view", "cut", "construction plane", "clip"],
  // Depends on the selection alone; unlike for the datum commands, neither the kernel nor a
  // running tool is asked.
  availability: (state) =>
    selectedPlane(state)
      ? { enabled: true, recommended: true, priority: 40 }
      : { enabled: false, reason: "Select a construction plane." },
  run(state) {
    // Looked up again from the state given to `run`, since `availability` hands nothing over.
    const plane = selectedPlane(state);
    if (!plane) return;
    // The step's name labels the section, with "Plane" as the fallback if no step has that id.
    const label = state.features.find(({ id }) => id === plane.featureId)?.name ?? "Plane";
    // A section that is already on stays on and merely gets the new plane.
    if (!state.viewState.sectionEnabled) state.setSectionEnabled(true);
    // The origin is the datum's centre, not the origin of its frame.
    state.setSectionPlane({ normal: plane.frame.normal, origin: plane.center, label });
  },
};
