/*
 * Checks which bodies count as the place of work while a tool collects its references. Two made-up
 * tools differ only in whether they pick meshes, and both see the same single mesh.
 */
import { expect, it } from "vitest";

import { boxCorners } from "#foundation/model/evaluation/visible-bounds.ts";
import { createDocumentStore } from "#store/document/document-store.ts";
import type { ActiveTool } from "#store/tools/active-tool.ts";
import { defineDraftTool, registerDraftTool } from "#store/tools/draft-tools.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { documentSceneReader } from "#view/scene/document-scene.ts";

import { placeOfWork } from "./use-room-below-card.ts";

for (const kind of ["onMeshes", "onBodies"]) {
  registerDraftTool(
    defineDraftTool({
      module: "test",
      kinds: [kind],
      createDraft: () => ({ ok: true, draft: { kind } }),
      acceptPick: (draft) => draft,
      toFeature: () => null,
      meta: () => ({ label: "", shortcut: "", prompt: "" }),
      // The one difference between the two kinds, so the results can differ only through it.
      picksMeshes: () => kind === "onMeshes",
    }),
  );
}

const mesh = boxBody("mesh:scan", [0, 0, 0], [9, 9, 9]);

it.each([
  ["onMeshes", [boxCorners(mesh)]],
  ["onBodies", []],
])("counts meshes as the place of work of tools that take clicks on them: %s", (kind, held) => {
  const activeTool: ActiveTool = { kind: "feature", phase: "collectingReferences", draft: { kind } };
  // A copy of a new store's state with the tool put in, so nothing is left behind for other tests.
  const state = { ...createDocumentStore().getState(), activeTool };
  const session = {
    scene: () => documentSceneReader()(state, { hoveredHandle: null, hidesGizmo: false }),
    visibleBodies: () => [mesh],
  };
  // The mesh is held by the corners of its box, and otherwise leaves no trace.
  expect(placeOfWork(session, state, [])).toEqual({ values: [], handles: [], held, changed: [] });
});
