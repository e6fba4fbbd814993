/*
 * Runs the export methods through an API client against a real model kernel and checks the
 * answers, the bytes and the structure of the files. One document with two solids and two imported
 * meshes is opened once and shared by nearly all tests, so each must leave its bodies as it found
 * them. Failures come back from the client as plain answers with a `code`, which is why they are
 * matched like successes. Only the size limit is tested on `deliver` directly, and the STL files
 * are also measured by admesh where it can be used.
 */
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeAll, expect, it } from "vitest";

import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";
import { readStepProductStructure, type StepProductNode } from "#foundation/formats/step/product-structure.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { EMPTY_ITEMS_META } from "#foundation/model/items/items-meta.ts";
import { writeStep } from "#kernel/exchange/step/write-step.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";
import { plateSteps } from "#test/support/kernel/machined-plate.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { extrudeStep, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument, OUTSIDE_AGENT, type TestDocument } from "#test/support/program/api-client.ts";
import { scannedTriangle } from "#test/support/values/scanned-triangle.ts";

import { agentApiModule } from "../agent-api-module.ts";

import { deliver } from "./deliver.ts";

/**
 * A 4 by 4 square pulled up by 2 has a volume of 32, which the admesh test at the end counts on.
 * It must not touch the plate, as that test also expects two separate parts.
 */
const lid = [sketchStep("square", rectangle([0, 0], 4, 4), onXY(40)), extrudeStep("lid", "square", { distance: 2 })];

let document: TestDocument;
let client: ApiClient;
/**
 * `Object` makes the unknown answer usable without casts, and turns a missing one into an empty
 * object, so that a match fails instead of the access.
 */
const call = async (method: string, params: object = {}) => Object(await client.call(method, params));

beforeAll(async () => {
  installModules([agentApiModule]);
  document = await openDocument([...plateSteps, ...lid], await openModelKernel({ operations: { writeStep } }));
  document.store.getState().importReferenceMesh(scannedTriangle);
  // The same triangle under another id, but hidden: it appears in an export only when it is asked
  // for by its id.
  document.store.getState().importReferenceMesh({ ...scannedTriangle, id: "secret", hidden: true });
  client = new ApiClient(document);
});
// The document and the items store outlive each test, so names, folders and hidden bodies are put
// back here. Without this, hiding both solids in one test would leave later ones nothing visible.
afterEach(() => {
  itemsStore.getState().setItemsMeta(EMPTY_ITEMS_META);
  document.store.getState().showAllBodies();
});

// Each row gives only the part of the answer that matters to it. In the row with 13 triangles, the
// lid is a box of 6 faces with 2 triangles each, which makes 12, and the scanned mesh adds 1. Its
// ids are given in the wrong order on purpose, to show that the model decides the order.
it.each<[what: string, method: string, params: object, answer: object]>([
  ["every body", "export.stl", {}, { mediaType: "model/stl", bodyIds: ["body:plate", "body:lid"] }],
  ["meshes too", "export.stl", { includeMeshes: true }, { bodyIds: ["body:plate", "body:lid", "mesh:scan"] }],
  ["a mesh with holes, and says so", "export.stl", { includeMeshes: true }, { openBodyIds: ["mesh:scan"] }],
  [
    "the named ones, in the order of the model",
    "export.stl",
    { bodyIds: ["mesh:secret", "body:lid"] },
    { bodyIds: ["body:lid", "mesh:secret"], triangles: 13 },
  ],
  ["a file for each", "export.stl", { perItem: true }, { mediaType: "application/zip" }],
  ["exact solids", "export.step", { bodyIds: ["body:lid"] }, { mediaType: "model/step", bodyIds: ["body:lid"] }],
  ["a file for each solid", "export.step", { perItem: true }, { mediaType: "application/zip" }],
  ["no solids of meshes", "export.step", { bodyIds: ["mesh:scan"] }, { code: "invalidParams" }],
  [
    "no unknown mesh",
    "export.stl",
    { bodyIds: ["mesh:gone"] },
    { code: "notFound", message: 'No mesh body "mesh:gone"' },
  ],
  ["no unknown body", "export.stl", { bodyIds: ["body:gone"] }, { code: "notFound", message: 'No body "body:gone"' }],
  ["scenes", "export.glb", {}, { mediaType: "model/gltf-binary", bodyIds: ["body:plate", "body:lid"] }],
  ["no IGES", "export.iges", {}, { code: "unsupported" }],
])("exports %s", async (_what, method, params, answer) => {
  // A refusal has neither `data` nor `byteLength`, so the last check then compares undefined with
  // undefined and holds. For a file it proves that the told length is that of the decoded bytes.
  const { data, byteLength, ...told } = await call(method, params);
  expect(told).toMatchObject(answer);
  expect(data && base64ToBytes(data).length).toBe(byteLength);
});

it("leaves out what is hidden", async () => {
  const state = document.store.getState();
  state.hideBodies(["body:lid"]);
  expect(await call("export.stl", { visibleOnly: true })).toMatchObject({ bodyIds: ["body:plate"] });
  // This adds to what is hidden already: the lid stays hidden, so nothing is left and the export
  // is refused instead of giving an empty file.
  state.hideBodies(["body:plate"]);
  expect(await call("export.stl", { visibleOnly: true })).toMatchObject({ message: "There are no bodies to export" });
});

/**
 * Writes a product tree as one line, so that a whole structure can be compared as text: a leaf is
 * its name, and a parent is its name with its children in brackets.
 */
const outline = ({ name, children }: StepProductNode): string =>
  children.length === 0 ? name : `${name}[${children.map(({ node }) => outline(node)).join(", ")}]`;

const itemsFolder = (id: string) => ({ id, name: id, collapsed: false });

const structureOf = async (params: object) => {
  const { data } = await call("export.step", params);
  return readStepProductStructure(new TextDecoder().decode(base64ToBytes(data))).roots.map(outline);
};

it("writes the user's names and folders to STEP files", async () => {
  // The lid lies in Inner, and Inner in Outer. The plate has no name or folder of its own, so it
  // appears as "Body 1" directly under the project. The folder Empty holds nothing and must not
  // show up in the file.
  itemsStore.getState().setItemsMeta({
    names: { "body:lid": "Deckel" },
    folders: ["Empty", "Outer", "Inner"].map(itemsFolder),
    parent: { [bodyItemKey("body:lid")]: "Inner", "folder:Inner": "Outer" },
  });
  document.store.getState().setProjectName("Box");
  expect(await structureOf({})).toEqual(["Body 1", "Deckel"]);
  expect(await structureOf({ structure: "folders" })).toEqual(["Box[Outer[Inner[Deckel]], Body 1]"]);
});

it("exports what waits in the transaction, unless asked for the document", async () => {
  // Deleting the lid's step inside the transaction leaves only the plate for exports, while the
  // scope "committed" still sees both.
  await call("transaction.begin");
  await call("feature.delete", { featureId: "lid" });
  expect(await call("export.step")).toMatchObject({ bodyIds: ["body:plate"] });
  expect(await call("export.stl", { resolution: "coarse" })).toMatchObject({ bodyIds: ["body:plate"] });
  expect(await call("export.step", { scope: "committed" })).toMatchObject({ bodyIds: ["body:plate", "body:lid"] });
  // The tests after this one use the same document and need the lid back.
  await call("transaction.cancel");
});

it("needs every step to work for anything but the shown meshes", async () => {
  // The step extrudes a sketch that does not exist, so it fails while the lid before it still
  // works.
  const broken = extrudeStep("broken", "gone", { name: "Rib" });
  const { kernel } = document;
  const other = new ApiClient(await openDocument([...lid, broken], kernel));
  // Without a resolution the STL comes from the meshes already shown, so the lid is written and
  // the failing step is told beside it. A finer resolution or a STEP file needs a new run of the
  // steps, which is refused while one of them fails.
  expect(await other.call("export.stl", {})).toMatchObject({
    bodyIds: ["body:lid"],
    errors: { broken: expect.any(String) },
  });
  const refusal = { code: "featureFailed", details: { featureError: expect.stringContaining('"Rib" fails') } };
  expect(await other.call("export.stl", { resolution: "fine" })).toMatchObject(refusal);
  expect(await other.call("export.step", {})).toMatchObject(refusal);
});

it("writes files where it may, and sends them back up to a limit", async () => {
  const written: unknown[] = [];
  const host = {
    ...OUTSIDE_AGENT,
    capabilities: new Set([...OUTSIDE_AGENT.capabilities, "filesystem.write" as const]),
    async writeFile(path: string, bytes: Uint8Array) {
      // Path and length are pushed one after the other, so `written[1]` is the length of the first
      // file.
      written.push(path, bytes.length);
      return `/home/${path}`;
    },
  };
  expect(await new ApiClient(document, host).call("export.stl", { path: "a.stl" })).toMatchObject({
    path: "/home/a.stl",
    byteLength: written[1],
  });
  // The usual client lacks the capability to write files, so the same request is refused.
  expect(await call("export.stl", { path: "a.stl" })).toMatchObject({ code: "permissionDenied" });

  // This is 64 × 1024 × 1024 bytes. Exactly this many still go inline, and one more is refused. No
  // path is given, so the limit holds even for a host that could write files.
  const limit = 67_108_864;
  expect(await deliver(host, new Uint8Array(limit), "model/stl")).toMatchObject({ byteLength: limit });
  await expect(deliver(host, new Uint8Array(limit + 1), "model/stl")).rejects.toThrow("too large inline");
});

// The centimetre row has the same bodies as the first: 17,554.875 cubic millimetres divided by
// 1000 are 17.554875 cubic centimetres.
it.skipIf(lacksJudge("admesh")).each<[params: object, parts: number, volume: number]>([
  [{}, 2, 17_554.875],
  [{ resolution: "fine", unit: "cm" }, 2, 17.554_875],
  [{ format: "ascii", bodyIds: ["body:lid"] }, 1, 32],
])("writes STL files that admesh finds in order: %j", async (params, parts, volume) => {
  const folder = mkdtempSync(join(tmpdir(), "korvath-stl-"));
  const file = join(folder, "model.stl");
  writeFileSync(file, base64ToBytes((await call("export.stl", params)).data));
  const report = execFileSync("admesh", [file], { encoding: "utf8" });
  rmSync(folder, { recursive: true });
  // Takes the number after a label and its colon in the report. A label that is not found gives
  // NaN, which equals none of the expected values, so a changed report fails the test instead of
  // passing unseen.
  const valueOf = (label: string): number => Number(new RegExp(`${label} *: *(\\S+)`, "u").exec(report)?.[1]);
  const faults = ["Total disconnected facets", "Degenerate facets", "Facets reversed", "Backwards edges"].map(valueOf);
  expect([faults, valueOf("Number of parts")]).toEqual([[0, 0, 0, 0], parts]);
  // Comparing the ratio with 1 makes the tolerance relative: 0.00005 of the volume, which is about
  // 0.0016 for the lid's 32.
  expect(valueOf("Volume") / volume).toBeCloseTo(1, 4);
});
