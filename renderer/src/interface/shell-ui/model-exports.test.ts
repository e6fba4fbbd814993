/*
 * Checks exports from the command and the functions beneath it down to the bytes and file name
 * handed to the host. A scripted kernel decides when evaluation ends, and a simple writer makes
 * the file's content readable. The stores are shared, so the test's changes are undone at the end.
 */
import { afterAll, beforeAll, expect, it, vi } from "vitest";

import type { ReferenceMesh } from "#foundation/reference-mesh/reference-mesh.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";
import { ScriptedKernel } from "#test/scripted-kernel.ts";

import { getHost } from "../host/get-host.ts";

import { shellUiCoreModule } from "./core-module.ts";
import { exportBody, exportModel, setModelWriter } from "./model-exports.ts";

const scan: ReferenceMesh = {
  id: "scan",
  name: "Scan",
  fileName: "",
  positions: new Float32Array(9),
  normals: new Float32Array(9),
  indices: Uint32Array.of(0, 1, 2),
  min: [0, 0, 0],
  max: [0, 0, 0],
  transform: { dx: 0, dy: 0, dz: 0 },
  hidden: false,
};
const model = () => documentStore.getState();
const exportBinary = vi.spyOn(getHost().files, "exportBinary");

beforeAll(() => {
  installModules([commandsModule, shellUiCoreModule]);
  // Writes the names of the bodies as text, so that the file shows which ones were exported.
  setModelWriter("stl", async (bodies) => new TextEncoder().encode(bodies.map(({ name }) => name).join()));
});
afterAll(() => {
  exportBinary.mockRestore();
  setNotifier(null);
  itemsStore.getState().renameBody("body:a", "");
  model().loadDocument([]);
});

it("exports the latest model, with what is shown beside it, under the names that the user gave", async () => {
  const exportAll = findCommand("file.exportStlAll");
  expect(exportAll?.availability(model()).reason).toBe("No bodies to export.");
  const kernel = new ScriptedKernel();
  model().attachKernel(kernel);
  const features = [{ id: "a", name: "Plate", kind: "testStep", suppressed: false }];
  model().loadDocument(features, { projectName: " Box: 1/2 ", referenceMeshes: [scan, { ...scan, hidden: true }] });
  itemsStore.getState().renameBody("body:a", "Lid");
  exportBinary.mockResolvedValue({ path: "/x.stl" });

  // The export begins before "Rib" is added and before the kernel has finished; "Rib" in the file
  // proves that it waited for the latest model.
  const exported = exportModel("stl");
  model().addFeature({ id: "b", name: "Rib", kind: "testStep", suppressed: false });
  await kernel.finishAll();
  expect([await exported, await exportBody("stl", "body:a"), await exportBody("stl", "body:gone")]).toEqual([
    true,
    true,
    false,
  ]);
  const files = exportBinary.mock.calls.map(([bytes, ...rest]) => [new TextDecoder().decode(bytes), ...rest]);
  const stl = [[{ name: "STL", extensions: ["stl"] }], "model/stl"];
  // The hidden scan is left out. In the file name the outer spaces go, and ":" and "/" become "_".
  // The unknown body gave false and wrote no file, hence two entries.
  expect(files).toEqual([
    ["Lid,Rib,Scan", "Box_ 1_2.stl", ...stl],
    ["Lid", "Lid.stl", ...stl],
  ]);

  const notices: string[] = [];
  setNotifier((text) => void notices.push(text));
  exportBinary.mockRejectedValue(new Error("The disk is full"));
  exportAll?.run(model());
  // `run` is not awaited, so the notice has to be waited for.
  await vi.waitFor(() => expect(notices).toEqual(["Could not export the model: The disk is full"]));
});
