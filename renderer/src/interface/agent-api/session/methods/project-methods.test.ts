/*
 * Tests saving, opening and replacing projects through the client API, together with how input
 * files are read. Each test gets a fresh document with a sketch and an extrude on it, and a client
 * whose host keeps its files in a map. A scripted kernel lets tests decide when and how a
 * computation ends. The cases mostly guard against loss: files overwritten by another kind,
 * unsaved work discarded, or old bodies reported for a new project.
 */
import { beforeAll, beforeEach, expect, it, test } from "vitest";

import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { KernelTimeoutError } from "#kernel/client/kernel-timeout-error.ts";
import { itemsStore } from "#store/items-store.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { everybodyReacted, type ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument, OUTSIDE_AGENT, type TestDocument } from "#test/support/program/api-client.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import { agentApiModule } from "../../agent-api-module.ts";
import { readInputFile } from "../host-files.ts";
import type { ApiSessionHost } from "../session-host.ts";

/**
 * The extrude refers to this sketch by its id, so the sketch has to come first in the document.
 */
const outline = sketchStep("feature-sketch-1", rectangle([0, 0], 20, 10));
const plate = extrudeStep("feature-extrude-2", outline.id, { distance: 3 });

/**
 * Shared by all tests and not emptied between them, so each test writes the files that it relies
 * on.
 */
const disk = new Map<string, Uint8Array>();
const headless: ApiSessionHost = {
  ...OUTSIDE_AGENT,
  server: "headless",
  capabilities: new Set([...OUTSIDE_AGENT.capabilities, "filesystem.read", "filesystem.write"]),
  // A path that was never written reads as an empty file instead of failing.
  readFile: (path) => Promise.resolve(disk.get(path) ?? new Uint8Array()),
  // Stores under the path as given but answers with a folder before it, so a test can tell the
  // host's answer from an echo of the request.
  writeFile(path, bytes) {
    disk.set(path, bytes);
    return Promise.resolve(`/parts/${path}`);
  },
};

let document: TestDocument;
let client: ApiClient;

// Registration is needed once for the whole run, while the document and the client are made anew
// for each test.
beforeAll(() => {
  registerDocumentModel();
  installModules([commandsModule, agentApiModule]);
});
beforeEach(async () => {
  document = await openDocument([outline, plate]);
  client = new ApiClient(document, headless);
});

// "board.3MF" also checks that endings are compared without regard to case.
it.each([
  ["export.stl", "board.orvk", ".stl"],
  ["export.stl", "board.3MF", ".stl"],
  ["project.save", "board.step", ".orvk"],
])("%s writes nothing to %s", async (method, path, ending) => {
  // The three bytes stand for a file that is there already; finding them again at the end shows
  // that it wasn't replaced.
  disk.set(path, new Uint8Array(3));
  expect(await client.call(method, { path })).toMatchObject({
    code: "invalidParams",
    hint: `End the path in "${ending}".`,
  });
  expect(disk.get(path)).toHaveLength(3);
});

it("writes the project, begins a new one and opens the file again", async () => {
  // Names of bodies live in a store of their own, outside the steps, so the round trip has to
  // cover them separately.
  itemsStore.getState().renameBody("body:feature-extrude-2", "Board");
  const saved = await client.call("project.save", { path: "board.orvk", name: "Brüstung" });
  const { length } = disk.get("board.orvk") ?? [];
  expect(saved).toEqual({ path: "/parts/board.orvk", byteLength: length, revision: 0 });
  // Without a path the project comes back as text, with the same `byteLength` as the file.
  expect(await client.call("project.save", { name: "Brüstung" })).toMatchObject({
    text: expect.stringContaining('"projectName": "Brüstung"'),
    byteLength: length,
  });

  expect(await client.call("project.new")).toMatchObject({ projectName: "Untitled", revision: expect.any(Number) });
  // Both stores must be empty here, or the checks after opening could pass on what was left over.
  expect([document.store.getState().features, itemsStore.getState().names]).toEqual([[], {}]);
  const opened = await client.call("project.open", { path: "board.orvk" });
  expect(opened).toMatchObject({
    projectName: "Brüstung",
    featureCount: 2,
    errors: NO_ENTRIES,
    bodies: [{ volume: 6000 }],
  });
  // The steps are back, and opening can't be undone into the project before it.
  expect(document.store.getState()).toMatchObject({ features: [outline, plate], history: { canUndo: false } });
  expect(itemsStore.getState().names).toEqual({ "body:feature-extrude-2": "Board" });
});

// Each case has a way to end the kernel's work and the refusal that must follow. The functions
// read `document` only when called, because it isn't set yet when this table is built.
test.each<[string, (kernel: ScriptedKernel) => unknown, object]>([
  ["fails", (kernel) => kernel.finish(new Error("Out of memory")), { code: "internal" }],
  ["takes too long", (kernel) => kernel.finish(new KernelTimeoutError("it", 5)), { code: "kernelTimeout" }],
  ["is cancelled", () => document.store.getState().cancelKernelWork(), { code: "cancelled" }],
])("never passes old bodies off as those of a project whose computation %s", async (_case, end, refusal) => {
  const { kernel } = document;
  // Taken before the rename, so the project that is opened differs from the document in the
  // plate's name.
  const { text } = Object(await client.call("project.save"));
  document.store.getState().renameFeature(plate.id, "Lid");
  await kernel.finishAll();

  // Not awaited yet: the answer depends on the computation that `end` brings to its close two
  // lines on.
  const opened = client.ask("project.open", { text });
  await everybodyReacted();
  await end(kernel);
  // `committed: true` tells the client that the project did replace the document, although its
  // bodies couldn't be computed.
  expect(await opened).toMatchObject({ ...refusal, details: { committed: true } });
  kernel.becomeReady();
  // Reading the bodies has to fail in the same way, instead of giving those of the document
  // before.
  expect(await client.call("bodies.list")).toMatchObject(refusal);
  // Whoever knows which step is to blame can still take it out.
  const mended = await client.call("feature.suppress", { featureId: plate.id, suppressed: true });
  // With the plate suppressed only the sketch is left, which makes no body, so an empty list is
  // the right answer and no longer a refusal.
  expect(mended).toMatchObject({ committed: true, bodies: [] });
  expect(await client.call("bodies.list")).toEqual([]);
});

it("blames the file for a damaged mesh", async () => {
  // `Object` lets `text` be read from an answer whose type is not known.
  const project = JSON.parse(Object(await client.call("project.save")).text);
  const place = { min: [0, 0, 0], max: [1, 1, 1], transform: { dx: 0, dy: 0, dz: 0 }, hidden: false };
  const referenceMeshes = [{ id: "scan", name: "Scan", fileName: "scan.stl", data: "AAAAAAAA", ...place }];
  expect(await client.call("project.open", { text: JSON.stringify({ ...project, referenceMeshes }) })).toMatchObject({
    code: "invalidParams",
    message: expect.stringContaining("Reference mesh data is corrupt"),
  });
});

it("never discards the user's unsaved changes", async () => {
  const { features } = document.store.getState();
  const { text } = Object(await client.call("project.save"));
  const guarded = new ApiClient(document, { ...OUTSIDE_AGENT, hasUnsavedChanges: () => true });
  // The first text isn't valid JSON and is refused as such, even with unsaved changes; the valid
  // text and the new project get as far as the question of confirmation.
  const refusals = [
    await guarded.call("project.open", { text: "{" }),
    await guarded.call("project.open", { text }),
    await guarded.call("project.new"),
  ];
  expect(refusals).toMatchObject([
    { code: "invalidParams" },
    { code: "confirmationRequired", message: "Opening a project would discard unsaved changes in the app" },
    { code: "confirmationRequired" },
  ]);
  // `toBe` asks for the same array, not just an equal one, so even a reload of the same steps
  // would fail.
  expect(document.store.getState().features).toBe(features);
});

it("takes the bytes that a client sends, or those of a file", async () => {
  const data = bytesToBase64(new Uint8Array([1, 2]));
  // The backslash checks that a Windows path is cut down to its file name too.
  disk.set("in\\part.step", new Uint8Array([3]));
  expect(await readInputFile(headless, { data }, "import.step")).toEqual({
    bytes: new Uint8Array([1, 2]),
    fileName: "import.step",
  });
  expect(await readInputFile(headless, { path: "in\\part.step" }, "import.step")).toEqual({
    bytes: new Uint8Array([3]),
    fileName: "part.step",
  });
  // Data that can't be decoded is the client's mistake. The second host lacks the capability to
  // read, which is checked before any file is asked for.
  await expect(readInputFile(headless, { data: "?" }, "")).rejects.toMatchObject({ code: "invalidParams" });
  await expect(readInputFile(OUTSIDE_AGENT, { path: "x" }, "")).rejects.toMatchObject({ code: "permissionDenied" });
});
