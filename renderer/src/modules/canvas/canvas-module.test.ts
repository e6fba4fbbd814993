/*
 * Tests the canvas module from outside: through the agent API, the file importers and the project
 * file, against a real model kernel. The modules are installed once, while each test starts with
 * an empty image store and a document that holds only a cylinder named rod. Most checks look at
 * two places that must agree, the steps in the document and the pictures in the image store.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { projectFileActions } from "#interface/project-file/project-file-actions.ts";
import { documentStore } from "#store/document/document-store.ts";
import { fileImporterFor } from "#store/imports/file-importers.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { greyPng } from "#test/support/files/grey-png.ts";
import { jpegStream } from "#test/support/files/jpeg-stream.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { shapeSteps } from "#test/support/kernel/shape-steps.ts";
import { ApiClient } from "#test/support/program/api-client.ts";

import { canvasModule } from "./canvas-module.ts";
import { imageStore } from "./pictures/image-store.ts";

const kernel = await openModelKernel();
const client = new ApiClient({ store: documentStore, kernel });
/**
 * Object() lets the tests read fields from an answer of unknown type. A refusal arrives the same
 * way, as an answer with a message.
 */
const ask = async (method: string, params: object) => Object(await client.ask(method, params));
const state = () => documentStore.getState();

const photo = jpegStream({ width: 4000, height: 3000 });
const data = bytesToBase64(photo);
const face = { bodyId: "rod", select: "%CYLINDER" };

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule, canvasModule]);
  state().attachKernel(kernel);
});
// The image store lives outside the document, so loading a document is not relied on to empty it.
// Waiting for the kernel gives the decal test a cylinder whose face can be found.
beforeEach(async () => {
  imageStore.setState({ images: new Map() });
  state().loadDocument(shapeSteps({ rod: ({ cylinder }) => cylinder(15, 30) }));
  await state().whenSettled();
});

it("inserts a picture as an image and as a decal, and stores it once", async () => {
  const image = await ask("image.insert", { data, fileName: "photo.jpg" });
  const decal = await ask("decal.insert", { data, face });
  // The height follows the pixels: 100 × 3000 / 4000 = 75.
  expect(image).toMatchObject({ pixelWidth: 4000, width: 100, height: 75 });
  // The same ratio gives 18 × 0.75 = 13.5. The decal shares the image's id because the bytes are
  // the same.
  expect(decal).toMatchObject({ imageId: image.imageId, width: 18, height: 13.5, projection: "cylindrical" });
  // The first step is the rod.
  expect(state().features.slice(1)).toMatchObject([
    { name: "Image 1", fileName: "photo.jpg", plane: { plane: "XY" }, center: [0, 0], opacity: 0.6 },
    { name: "Decal 1", fileName: "decal.png", opacity: 1, wrap: false },
  ]);
  expect(imageStore.getState().images.size).toBe(1);

  // The points are 50 apart and should be 100 apart, so the width doubles from 100 to 200.
  const points = { a: [0, 0, 0], b: [50, 0, 0], distance: 100 };
  expect(await ask("image.calibrate", { featureId: image.featureId, ...points })).toMatchObject({ width: 200 });
});

it.each([
  ["image.insert", { data: bytesToBase64(Buffer.from("hello")) }, /^Not a picture the canvas takes/u],
  ["image.insert", { data, fileName: "a.pdf", plane: { kind: "face", face } }, "plane.face: expected a planar face"],
  ["image.insert", { data, plane: { kind: "construction", featureId: "x" } }, 'No construction plane "x"'],
  ["image.insert", { data, plane: { kind: "plane", plane: "ZX" } }, 'plane.plane: expected "XY", "XZ" or "YZ"'],
  ["image.calibrate", { featureId: "rod", a: [0, 0], b: [1, 0], distance: 1 }, '"rod" is a testShape, not an image'],
])("refuses %s with %j", async (method, params, message) => {
  // A refused call must leave no trace: neither a step in the document nor a picture in the store.
  const before = state().features;
  expect((await ask(method, params)).message).toMatch(message);
  expect([state().features, imageStore.getState().images.size]).toEqual([before, 0]);
});

it("saves the pictures that steps use, and opens them again", async () => {
  projectFileActions.newProject("Pictures");
  // The extension in capitals must still find the importer.
  await fileImporterFor("logo.PNG")?.importFile({ name: "logo.PNG", bytes: new Uint8Array(greyPng(2, 2, () => 9)) });
  await ask("image.insert", { data });
  // Two pictures are in the store by now. Deleting the first step leaves its picture without a
  // user, while the suppressed second step still counts as using its own, so only that one is
  // saved.
  const [unused, used] = state().features;
  state().setSuppressed(used?.id ?? "", true);
  state().deleteFeature(unused?.id ?? "");
  const text = await projectFileActions.text();
  expect(JSON.parse(text).images).toEqual([{ id: used?.["imageId"], mime: "image/jpeg", data }]);

  // Empties the store, so that the pictures found after opening can only come from the saved text.
  projectFileActions.newProject("Other");
  expect(imageStore.getState().images.size).toBe(0);
  await projectFileActions.open(text);
  expect([...imageStore.getState().images.values()]).toMatchObject([{ width: 4000, bytes: photo }]);
});

it("ends a running tool for a picture that the user drops on the window", async () => {
  state().resumeTool({ kind: "shell", phase: "collectingReferences" });
  expect(state().activeTool).not.toBeNull();
  // The importer answers undefined on success and a message when it inserts nothing.
  expect(await fileImporterFor("photo.jpg")?.importFile({ name: "photo.jpg", bytes: photo })).toBeUndefined();
  expect(state()).toMatchObject({ activeTool: null, features: [{}, { name: "Image 1" }] });
});

it("inserts nothing into a project that was opened while the picture was converted", async () => {
  // Deliberately not awaited: the project has to change while the import is still under way.
  const inserting = fileImporterFor("photo.jpg")?.importFile({ name: "photo.jpg", bytes: photo });
  projectFileActions.newProject("Other");
  expect(await inserting).toBe("Another project was opened meanwhile.");
  // The late picture must not stay in the image store either, where no step would use it.
  expect([state().features, imageStore.getState().images.size]).toEqual([[], 0]);
});
