/*
 * Registers the blend tool and the commands that start it. Some commands work on picked edges and
 * others on rules that describe edges; `onEdges` and `byRules` supply the parts that each group
 * shares. In both, `availability` judges the selection and `run` reads it again to build the tool
 * for `beginTool`. From then on the preview and the committed step come from the same function, so
 * they have the same fields.
 */
import type { EdgeRule } from "#foundation/model/feature-kinds/document/blends.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Availability, Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import {
  isAllOfOneBody,
  selectedEdgeRefs,
  selectedFaceRefs,
  selectedWholeBodyIds,
} from "#store/tools/selected-references.ts";
import { defineTool } from "#store/tools/tool-registry.ts";

import { beginTool } from "../active-tools/change-tool.ts";
import { commitAsStep } from "../active-tools/commit-as-step.ts";

import { BLEND_LABELS, edgeBlendPreviewFeature, startBlend, startFilletByRules, type BlendTool } from "./state.ts";

export const edgeBlendTool = defineTool<BlendTool>({
  kind: "edgeBlend",
  module: "modeling",
  provisional: edgeBlendPreviewFeature,
  // The feature is built with the preview's id and name, so the plain label is handed over
  // separately.
  commit: (tool, context) => commitAsStep(edgeBlendPreviewFeature(tool), BLEND_LABELS[tool.blend], context),
  emptyClickFinishes: true,
});

const onEdges = (blend: BlendTool["blend"], priority: number): Pick<Command, "group" | "availability" | "run"> => ({
  group: "tools",
  // A kernel that is unavailable takes precedence, whatever is selected; only when that check has
  // nothing to report does the selection count.
  availability: (state) =>
    kernelUnavailable(state) ??
    (isAllOfOneBody(state, "edge")
      ? { enabled: true, recommended: true, priority }
      : { enabled: false, reason: "Select one or more edges of one body." }),
  run: (state) => beginTool(startBlend(blend, selectedEdgeRefs(state))),
});

/**
 * Both commands start the same tool and differ in the kind it begins with, which the card can
 * still switch.
 */
export const BLEND_COMMANDS: readonly Command[] = [
  {
    id: "tools.filletChamfer",
    label: "Fillet/Chamfer",
    shortcut: "F",
    keywords: ["round", "bevel", "edge"],
    ...onEdges("fillet", 100),
  },
  { id: "tools.chamfer", label: "Chamfer", keywords: ["bevel", "edge", "fillet"], ...onEdges("chamfer", 90) },
];

/**
 * An empty list means that the selection does not suit the rule.
 */
type RulesOf = (state: DocumentState) => readonly EdgeRule[];

/**
 * `rulesOf` serves both the test and the start, so an enabled command has at least one rule and
 * `startFilletByRules` does not return null for it.
 */
const byRules = (
  rulesOf: RulesOf,
  offer: Pick<Availability, "recommended" | "priority">,
  reason: string,
): Pick<Command, "group" | "availability" | "run"> => ({
  group: "tools",
  availability: (state) =>
    kernelUnavailable(state) ?? (rulesOf(state).length > 0 ? { enabled: true, ...offer } : { enabled: false, reason }),
  run: (state) => beginTool(startFilletByRules(rulesOf(state))),
});

/**
 * One rule for each face: three selected faces of one body give three rules.
 */
const edgesOfFaces: RulesOf = (state) =>
  isAllOfOneBody(state, "face") ? selectedFaceRefs(state).map((face) => ({ kind: "faceEdges", face })) : [];

/**
 * Exactly one item may be selected, so a body together with a face gives no rules.
 */
const edgesOfBody =
  (kind: "concave" | "convex"): RulesOf =>
  (state) =>
    state.selection.length === 1 ? selectedWholeBodyIds(state).map((bodyId) => ({ kind, bodyId })) : [];

export const BLEND_RULE_COMMANDS: readonly Command[] = [
  {
    id: "tools.filletFaceEdges",
    label: "Fillet Face Edges",
    keywords: ["round all edges", "fillet face", "rule", "outline"],
    ...byRules(
      edgesOfFaces,
      { recommended: true, priority: 45 },
      "Select faces of one body; all their edges are rounded.",
    ),
  },
  {
    id: "tools.filletConcave",
    label: "Fillet Inside Edges",
    keywords: ["concave", "valley", "inner corners", "stress relief", "rule"],
    ...byRules(
      edgesOfBody("concave"),
      { recommended: true, priority: 42 },
      "Select one body; all its concave edges are rounded.",
    ),
  },
  {
    id: "tools.filletConvex",
    label: "Fillet Outside Edges",
    keywords: ["convex", "ridge", "outer edges", "round over", "rule"],
    ...byRules(edgesOfBody("convex"), { priority: 41 }, "Select one body; all its convex edges are rounded."),
  },
];
