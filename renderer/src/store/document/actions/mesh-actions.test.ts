/*
 * Runs the reference mesh actions on a real store, created anew in each test. The first test
 * follows two meshes through import, renaming, moving and removal, and watches identity as well as
 * content, since an unchanged list must stay the same object. The second covers the size limit and
 * the notice given with a refusal.
 */
import { expect, it } from "vitest";

import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { setNotifier } from "#store/notices.ts";
import { scannedTriangle } from "#test/support/values/scanned-triangle.ts";

import { createDocumentStore } from "../document-store.ts";

const mesh = (id: string): ReferenceMesh => ({ ...scannedTriangle, id, name: id, fileName: `${id}.stl` });

it("changes one reference mesh at a time, and removes it from the selection with it", () => {
  const store = createDocumentStore();
  const { getState } = store;
  const [scan, part] = [mesh("scan"), mesh("part")];
  getState().importReferenceMesh(scan);
  getState().importReferenceMesh(part);
  expect(getState().selection).toEqual([{ kind: "mesh", meshId: "part" }]);

  const { referenceMeshes } = getState();
  // Three calls without effect: a blank name, an id that no mesh has, and taking away a provenance
  // that is not there.
  getState().renameReferenceMesh("part", "  ");
  getState().setReferenceMeshHidden("nobody", true);
  getState().setReferenceMeshProvenance("part", null);
  // The same list: the project has no unsaved changes.
  expect(getState().referenceMeshes).toBe(referenceMeshes);

  getState().renameReferenceMesh("part", " Lid ");
  getState().moveReferenceMesh("part", { dx: 1, dy: 0, dz: 0 });
  expect(getState().referenceMeshes).toEqual([scan, { ...part, name: "Lid", transform: { dx: 1, dy: 0, dz: 0 } }]);
  // The mesh that was not meant keeps its identity.
  expect(getState().referenceMeshes[0]).toBe(scan);

  // The listener sees every set. Removing the mesh and its selection in two steps would show it a
  // state in between and fail here.
  store.subscribe(({ referenceMeshes: meshes, selection }) => expect([meshes, selection]).toEqual([[scan], []]));
  getState().removeReferenceMesh("part");
  expect([getState().referenceMeshes, getState().history.canUndo]).toEqual([[scan], false]);
});

it("refuses a mesh with which the project would not open again, unless a step makes it anew", () => {
  const notices: string[] = [];
  setNotifier((text) => notices.push(text));
  const { getState } = createDocumentStore();
  // 13 * 2^20 indices of 4 bytes are 52 MiB, just above the limit.
  const huge = { ...mesh("scan"), indices: new Uint32Array(13 * 2 ** 20) };
  expect(getState().importReferenceMesh(huge)).toBe(false);
  expect(getState().referenceMeshes).toEqual([]);
  expect(notices).toEqual([expect.stringContaining("the limit is 50 MB")]);
  expect(getState().importReferenceMesh({ ...huge, derivedFrom: "relief" })).toBe(true);
  // The notifier outlives the store, so it is taken away again.
  setNotifier(null);
});
