/*
 * Defines the command that makes the selection's source the provenance target in the interop
 * store; it is enabled exactly when `selectedProvenanceTarget` finds one, and looks it up afresh
 * when run.
 */
import type { Command } from "#store/commands/command.ts";

import { interopStore } from "../interop-store.ts";

import { selectedProvenanceTarget } from "./sources.ts";

export const SOURCE_AND_LICENCE: Command = {
  id: "tools.provenance",
  label: "Source and Licence…",
  group: "tools",
  keywords: ["source", "licence", "license", "author", "designer", "attribution", "remix", "url"],
  availability: (state) =>
    selectedProvenanceTarget(state)
      ? { enabled: true, priority: 5 }
      : { enabled: false, reason: "Select a reference mesh, or a body made by Import or Mesh to Solid." },
  run: (state) => interopStore.setState({ provenanceTarget: selectedProvenanceTarget(state) }),
};
