/*
 * Lists the commands that start the direct edits of faces. Two of them carry a recommend function,
 * which gives a number when the selection fits and false when it doesn't.
 */
import type { Command } from "#store/commands/command.ts";
import { isAllFaces, isTwoFacesOfTwoBodies } from "#store/tools/selected-references.ts";
import { toolCommandFromSpec } from "#store/tools/tool-command.ts";

/** Move Face and Move Edge have none of their own: Move/Rotate starts them. */
export const directEditCommands: readonly Command[] = [
  toolCommandFromSpec({
    id: "tools.offsetFace",
    label: "Offset Face",
    group: "tools",
    kind: "offsetFace",
    keywords: ["push", "pull", "hole size", "enlarge", "thicken", "direct edit"],
    // Two faces of two bodies are left to Replace Face: they give false here and 114 there. Other
    // selections that pass isAllFaces give 120.
    recommend: (state) => isAllFaces(state) && !isTwoFacesOfTwoBodies(state) && 120,
  }),
  toolCommandFromSpec({
    id: "tools.deleteFace",
    label: "Delete Face",
    group: "tools",
    kind: "deleteFace",
    keywords: ["remove fillet", "fill hole", "heal", "defeature", "direct edit"],
  }),
  toolCommandFromSpec({
    id: "tools.replaceFace",
    label: "Replace Face",
    group: "tools",
    kind: "replaceFace",
    keywords: ["flush", "extend to face", "trim to face", "match face", "up to face", "direct edit"],
    when: { selectionKinds: ["face"] },
    recommend: (state) => isTwoFacesOfTwoBodies(state) && 114,
  }),
];
