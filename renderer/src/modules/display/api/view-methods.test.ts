/*
 * Sends `view.render` and `view.inspect` requests to the installed display module and checks the
 * answers. The tests share one document with two blocks and two reference meshes, opened once, so
 * their expected numbers all come from that setup. There is no open 3D view here: pictures come
 * from the software renderer, and requests that need the GPU are refused.
 */
import { beforeAll, expect, it, onTestFinished } from "vitest";

import { registerBodyTransformSource } from "#foundation/model/body-transforms/body-transforms.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { blockStep } from "#test/support/kernel/shown-model.ts";
import { ask, openSteps, state } from "#test/support/program/measured-document.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { displayModule } from "../display-module.ts";

const [A, B] = ["body:a", "body:b"];

/**
 * A box 5 wide that starts at `x`, so its right side, which the framing tests look at, is at `x +
 * 5`.
 */
function importMesh(id: string, x: number, hidden: boolean): void {
  const { mesh, min, max } = boxBody(id, [x, 0, 0], [x + 5, 5, 5]);
  const plain = { name: id, fileName: "", transform: { dx: 0, dy: 0, dz: 0 } };
  state().importReferenceMesh({ ...mesh, ...plain, id, min, max, hidden });
}

beforeAll(async () => {
  installModules([displayModule]);
  // The excess of 1e-12 must not reach the answer: the bounds are rounded, and the tests below
  // expect exactly 25.
  await openSteps([blockStep("a", [0, 0, 0], [10, 10, 10]), blockStep("b", [20, 0, 0], [25 + 1e-12, 10, 30])]);
  importMesh("scan", 40, false);
  importMesh("spare", 60, true);
});

const SMALL = { width: 96, height: 64 };

// The columns are the request, the drawn bodies, the drawn meshes and the largest x of the bounds.
// Block a ends at 10, b at 25, the visible mesh at 45 and the hidden one at 65. Isolating bodies
// leaves meshes out unless they are asked for, and naming a hidden mesh draws it. One mesh named
// twice, with and without its prefix, is listed once.
it.each([
  [{}, [A, B], ["scan"], 45],
  [{ bodyIds: [A] }, [A], undefined, 10],
  [{ bodyIds: [A], includeReferenceMeshes: true }, [A], ["scan"], 45],
  [{ bodyIds: [A], meshIds: ["spare", "mesh:spare"] }, [A], ["spare"], 65],
  [{ includeReferenceMeshes: false }, [A, B], undefined, 25],
])("draws and frames with %j", async (params, bodyIds, meshIds, right) => {
  const { bodies, referenceMeshes, bounds, notes } = await ask("view.render", { ...SMALL, ...params });
  expect(bodies.map(({ id }: { id: string }) => id)).toEqual(bodyIds);
  // Without meshes the field is missing, so `undefined` is expected, not an empty list.
  expect(referenceMeshes?.map(({ meshId }: { meshId: string }) => meshId)).toEqual(meshIds);
  expect([bounds.max[0], notes]).toEqual([right, []]);
});

// Both planes miss the model: x = 500 lies beyond it and z = -1 below it. That gives a picture
// with a note, not an error.
it.each([
  [{ section: { axis: "X", offset: 500 } }, "The section cuts nothing"],
  [{ section: { origin: [0, 0, -1], normal: [0, 0, 2] } }, "The section cuts nothing"],
  [{ highlight: { featureIds: ["gone"] } }, 'face of the step "gone"'],
])("says when %j shows nothing", async (params, note) => {
  expect(await ask("view.render", { ...SMALL, ...params })).toMatchObject({ notes: [expect.stringContaining(note)] });
});

// Without a size the defaults apply. Body b gets number 1 because it covers more of the picture:
// it is 30 high, a just 10. The visible mesh is drawn too but not numbered, so the count is 2.
it("tells from where a picture was taken, and what is in it", async () => {
  expect(await ask("view.render", { view: { azimuth: 30, elevation: 20 }, annotate: "bodies" })).toMatchObject({
    mediaType: "image/png",
    width: 768,
    height: 576,
    renderer: "software",
    view: { azimuth: 30, elevation: 20, projection: "orthographic" },
    annotations: {
      kind: "bodies",
      count: 2,
      items: [
        { label: "1", bodyId: B, name: "b" },
        { label: "2", bodyId: A },
      ],
    },
  });
  // The focus spans 1800 across, so in a picture 64 pixels high the block of 10 is smaller than
  // one pixel and no face can take a label.
  const tiny = { ...SMALL, annotate: "faces", bodyIds: [A], focus: { center: [0, 0, 0], radius: 900 } };
  expect(await ask("view.render", tiny)).toMatchObject({
    annotations: { count: 0, items: [] },
    notes: ["No faces large enough to label in this view."],
  });
});

it("calls bodies what the user calls them", async () => {
  itemsStore.getState().renameBody(A, "Lid");
  // Runs even when an expectation fails, so the new name doesn't leak into other tests of the
  // shared document.
  onTestFinished(() => itemsStore.getState().renameBody(A));
  expect(await ask("view.render", { ...SMALL, bodyIds: [A], annotate: "bodies" })).toMatchObject({
    bodies: [{ id: A, name: "Lid" }],
    annotations: { items: [{ bodyId: A, name: "Lid" }] },
  });
});

/**
 * Returns the PNG as base64, so equal strings mean equal pictures. An undefined `flip` stands for
 * leaving it out.
 */
const pictureOf = async (view: string, flip?: boolean): Promise<string> =>
  (await ask("view.render", { ...SMALL, view, bodyIds: [A], section: { axis: "x", offset: 3, flip } })).data;

// From the right the camera is on the positive side of x = 3, so the default matches `flip:
// false`, which removes that side. From the left it is on the negative side and the default
// matches `flip: true`.
it("takes away the side of a section that is towards the camera, unless it is told which", async () => {
  const [right, left] = [await pictureOf("right"), await pictureOf("left")];
  expect([right === (await pictureOf("right", false)), left === (await pictureOf("left", true))]).toEqual([true, true]);
  expect([right === (await pictureOf("right", true)), left === (await pictureOf("left", false))]).toEqual([
    false,
    false,
  ]);
});

it("says when a pose names a joint that there isn't", async () => {
  // Needed first, because a kind without a provider is refused, as motion is below. This one moves
  // nothing, which leaves the note about the unknown joint to be tested.
  registerBodyTransformSource({ kind: "pose", module: "test", provide: () => ({ transforms: new Map() }) });
  expect(await ask("view.render", { ...SMALL, pose: { "joint-9": 30 } })).toMatchObject({
    posed: { movedBodies: 0 },
    notes: [expect.stringContaining("joint-9 (assembly.get")],
  });
});

// Unknown ids give `notFound`, unknown face or edge keys `referenceNotFound`. An empty `pose`
// still counts as given, so it clashes with `motion`.
it.each<readonly [object, string, string]>([
  [{ bodyIds: [A, "body:x"] }, "notFound", 'No body "body:x"'],
  [{ meshIds: ["mesh:x"] }, "notFound", 'No reference mesh "mesh:x"'],
  [{ tint: [{ bodyId: "x", color: "red" }] }, "notFound", 'No body "x"'],
  [{ highlight: { faces: [{ bodyId: A, key: "x" }] } }, "referenceNotFound", 'No face "x" on body:a'],
  [{ highlight: { edges: [{ bodyId: A, key: "x" }] } }, "referenceNotFound", 'No edge "x" on body:a'],
  [
    { section: { origin: [0, 0, 0], normal: [0, 0, 0] } },
    "invalidParams",
    "section.normal: must not be the zero vector",
  ],
  [{ pose: {}, motion: { study: "s", t: 0 } }, "invalidParams", "Give either pose or motion, not both"],
  [{ motion: { study: "s", t: 0 } }, "unsupported", "This build cannot draw motion (no motion provider)"],
  [{ overlay: ["printFindings"] }, "unsupported", "Printability analysis is not available"],
  [{ renderer: "gpu" }, "unsupported", "The GPU renderer needs the app with its 3D view open"],
  [{ userView: true }, "unsupported", "userView needs the app with its 3D view open"],
])("refuses %j", async (params, code, message) => {
  // A refusal comes back as an object with a code and a message, so there is no exception to
  // catch.
  expect(await ask("view.render", params)).toMatchObject({ code, message });
});

it("shows a part from all sides, within a budget of pixels", async () => {
  const views = ["front", { azimuth: 10, elevation: 10 }, "iso"];
  const { images, manifest } = await ask("view.inspect", { views, size: 64, bodyIds: [B], overlay: ["checks"] });
  expect(images.map(({ view }: { view: { projection: string } }) => view.projection)).toEqual([
    "orthographic",
    "orthographic",
    "perspective",
  ]);
  // Just b is asked for: 5 × 10 × 30 = 1500. Having no stored checks gives an empty report and a
  // note.
  expect(manifest).toMatchObject({
    bodies: [{ id: B, bbox: { size: [5, 10, 30] } }],
    totals: { bodies: 1, volume: 1500 },
    checks: { total: 0, listed: [] },
    notes: ["The document has no stored checks (checks.add adds one)."],
  });
  expect(await ask("view.inspect", { views: ["iso", "top", "front", "left", "right"], size: 1024 })).toMatchObject({
    code: "invalidParams",
    message: "5 views of 1024 px exceed the bundle budget of 4194304 pixels",
  });
});
