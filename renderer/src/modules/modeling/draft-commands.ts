/*
 * Declares the commands that start the modeling tools for shaping, detailing and moving bodies.
 * Each list holds plain specs, which commandsOf turns into commands when the module loads. Where a
 * spec has a recommend or listFor function, it reads the current selection and returns false if
 * that doesn't suit the tool, or else a fixed number. The small helpers above the lists answer the
 * questions about the selection that several specs share.
 */
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import {
  isTwoFacesOfTwoBodies,
  isTwoOfTwoBodies,
  selectedOfKind,
  selectedProfileSketchIds,
  selectionKindCount as count,
} from "#store/tools/selected-references.ts";
import { toolCommandFromSpec, type ToolCommandSpec } from "#store/tools/tool-command.ts";

/**
 * An edge and a world axis both serve as an axis, and they are added up: one of each makes 2 and
 * fails, since it would be unclear which is meant.
 */
const hasOneAxis = (state: DocumentState): boolean => count(state, "edge") + count(state, "worldAxis") === 1;

/**
 * One curved face among several is enough. A face that the evaluation no longer holds doesn't
 * count as curved, so a false result doesn't prove that the faces are flat.
 */
const hasCurvedFace = (state: DocumentState): boolean =>
  selectedOfKind(state, "face").some(({ bodyId, faceKey }) => {
    const body = findBody(state.evaluation, bodyId);
    const face = body && findFace(body, faceKey);
    return face !== undefined && face.surface !== "plane";
  });

/**
 * The selected item names a feature only by its id, so its kind has to be looked up among the
 * features of the document.
 */
const hasImage = (state: DocumentState): boolean =>
  selectedOfKind(state, "feature").some(({ featureId }) =>
    state.features.some(({ id, kind }) => id === featureId && kind === "referenceImage"),
  );

const hasSketch = (state: DocumentState): boolean => count(state, "sketchProfile") + count(state, "sketchCurve") > 0;

const commandsOf = (specs: readonly ToolCommandSpec[]): readonly Command[] => specs.map(toolCommandFromSpec);

export const SHAPE_COMMANDS = commandsOf([
  {
    id: "tools.revolve",
    label: "Revolve",
    group: "tools",
    kind: "revolve",
    shortcut: "V",
    keywords: ["lathe", "rotate profile", "turn", "axis"],
    // No selected profile is fine too, so an axis alone already brings up this command. Profiles
    // from two sketches rule it out.
    recommend: (state) => hasOneAxis(state) && selectedProfileSketchIds(state).length <= 1 && 110,
  },
  {
    id: "tools.sweep",
    label: "Sweep",
    group: "tools",
    kind: "sweep",
    shortcut: "W",
    keywords: ["path", "pipe", "spine", "tube"],
    // Takes two or more edges. A single edge counts as an axis instead, which is what Revolve
    // looks for.
    recommend: (state) => count(state, "edge") > 1 && 105,
  },
  {
    id: "tools.loft",
    label: "Loft",
    group: "tools",
    kind: "loft",
    keywords: ["blend profiles", "transition", "sections"],
    recommend: (state) => count(state, "sketchProfile") >= 2 && 105,
  },
]);

export const DETAIL_COMMANDS = commandsOf([
  {
    id: "tools.split",
    label: "Split Body",
    group: "tools",
    kind: "split",
    keywords: ["cut in two", "divide", "plane"],
    // Exactly one body, plus something to divide it with: one face, a sketch curve or a reference
    // image. A body with two faces and nothing else gives false.
    recommend: (state) =>
      count(state, "body") === 1 &&
      (count(state, "face") === 1 || count(state, "sketchCurve") > 0 || hasImage(state)) &&
      85,
  },
  {
    id: "tools.hole",
    label: "Hole",
    group: "tools",
    kind: "hole",
    keywords: ["drill", "screw", "bolt", "counterbore", "countersink", "clearance", "tap", "thread", "press fit", "M3"],
    // The face must be the whole selection, so an additional body or edge withdraws the
    // recommendation.
    recommend: (state) => state.selection.length === 1 && count(state, "face") === 1 && !hasCurvedFace(state) && 70,
  },
  {
    id: "tools.emboss",
    label: "Emboss",
    group: "tools",
    kind: "emboss",
    keywords: ["engrave", "wrap", "text", "logo", "label", "deboss", "raise"],
    recommend: (state) => count(state, "sketchProfile") >= 1 && count(state, "face") === 1 && 108,
  },
  {
    id: "tools.projectEdges",
    label: "Project onto Face",
    group: "tools",
    kind: "projectEdges",
    keywords: ["project", "imprint", "split face", "edges", "wrap", "curved face", "divide face"],
    // One profile with one curved face suits Emboss as well: that answers 108 and this 107. With
    // two faces only this one remains, as long as one of them is curved.
    recommend: (state) => hasSketch(state) && hasCurvedFace(state) && 107,
  },
  {
    id: "tools.draft",
    label: "Draft",
    group: "tools",
    kind: "draft",
    keywords: ["taper", "mold", "mould", "angle faces", "neutral plane", "pull direction"],
  },
  {
    id: "tools.rib",
    label: "Rib",
    group: "tools",
    kind: "rib",
    keywords: ["web", "gusset", "stiffener", "brace", "strut"],
  },
  {
    id: "tools.thicken",
    label: "Thicken",
    group: "tools",
    kind: "thicken",
    keywords: ["surface to solid", "offset solid", "skin", "sleeve", "wall"],
  },
  {
    id: "transform.mirror",
    label: "Mirror",
    group: "transform",
    kind: "mirror",
    keywords: ["reflect", "symmetry", "flip copy"],
    recommend: (state) => count(state, "face") === 1 && count(state, "body") >= 1 && 88,
    listFor: (state) => count(state, "worldAxis") === 1 && 65,
  },
  {
    id: "transform.pattern",
    label: "Pattern",
    group: "transform",
    kind: "pattern",
    keywords: ["pattern 3d", "array", "repeat", "copies", "circular", "linear"],
    // A lone world axis lists this with 70 and Mirror with 65.
    listFor: (state) => count(state, "worldAxis") === 1 && 70,
  },
  {
    id: "transform.rotateAxis",
    label: "Rotate Around Axis",
    group: "transform",
    kind: "rotateAxis",
    keywords: ["rotate", "axis", "hinge", "pivot", "turn body", "spin", "swing"],
    // One edge and one body give 112 here and also 110 for Revolve, because both accept a single
    // axis.
    recommend: (state) => hasOneAxis(state) && count(state, "face") + count(state, "body") >= 1 && 112,
    when: { selectionKinds: ["body", "face", "edge", "sketchProfile", "sketchCurve", "datum", "worldAxis", "feature"] },
  },
  {
    id: "transform.align",
    label: "Align",
    group: "transform",
    kind: "align",
    keywords: ["mate", "snap faces", "place", "coplanar"],
    // Two faces or two edges qualify only if they belong to two different bodies.
    recommend: (state) => (isTwoFacesOfTwoBodies(state) || isTwoOfTwoBodies(state, "edge")) && 115,
    when: { selectionKinds: ["body", "face", "edge", "sketchProfile", "sketchCurve", "datum", "worldAxis"] },
  },
]);

export const TRANSLATE_AND_SCALE_COMMANDS = commandsOf([
  {
    id: "transform.translate",
    label: "Translate",
    group: "transform",
    kind: "translate",
    keywords: ["move point to point", "snap", "from to", "vertex to vertex", "copy", "sketch"],
    listFor: (state) => (count(state, "body") > 0 || hasSketch(state)) && 55,
  },
  {
    id: "transform.scale",
    label: "Scale",
    group: "transform",
    kind: "scale",
    keywords: ["resize", "size", "factor", "fit test", "shrink", "grow", "non-uniform"],
  },
]);
