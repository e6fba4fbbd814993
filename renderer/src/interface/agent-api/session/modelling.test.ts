/*
 * Plays an API client that builds and edits parts, and checks the answers and the resulting
 * geometry with a real model kernel. Each test opens its own document, while the kernel, the
 * registered model and the sketch solver are shared. Expected volumes and positions are worked out
 * by hand from the sizes in the test. The later tests check that references and places mean what
 * the client saw, even when the History is rolled back or bodies move afterwards.
 */
import { beforeAll, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument } from "#test/support/program/api-client.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { near } from "#test/support/values/near.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import { agentApiModule } from "../agent-api-module.ts";

/**
 * Opened once while the module loads, so the tests below can use it as they start.
 */
const kernel = await openModelKernel();

// The document model, the API module and the solver have to be in place before a test opens its
// document.
beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule]);
  setSketchSolverFactory(() => sketchSolver);
});

it("models a part from nothing", async () => {
  const { store } = await openDocument([], kernel);
  const client = new ApiClient({ store, kernel });
  // The answer is unknown to the type checker; Object() lets its fields be read.
  const create = async (kind: string, params: object): Promise<Readonly<Record<string, unknown>>> =>
    Object(await client.call("feature.create", { kind, params }));
  const volume = (): number | undefined => store.getState().evaluation.bodies[0]?.volume;

  const outline = await create("sketch", {
    plane: "XY",
    profiles: [{ kind: "rectangle", center: [0, 0], width: 40, height: 20 }],
  });
  // A rectangle given by centre and size leaves no degree of freedom, and a sketch alone makes no
  // body.
  expect(outline).toMatchObject({ name: "Sketch 1", dof: 0, shapes: [{ kind: "rectangle" }], createdBodyIds: [] });
  expect(store.getState().selection).toEqual([{ kind: "sketchProfile", featureId: outline.featureId }]);
  // 40 × 20 × 5 gives the volume of 4000.
  const plate = await create("extrude", { profile: { kind: "sketch", featureId: outline.featureId }, distance: 5 });
  // Flattening takes the first id out of a value whose type is unknown here.
  const [bodyId] = [plate.createdBodyIds].flat();
  expect(plate).toMatchObject({ errors: NO_ENTRIES, createdBodyIds: [bodyId], bodies: [{ volume: 4000 }] });

  // One selector stands for all four edges parallel to Z.
  const upright = { bodyId, select: "|Z" };
  const rounded = await create("fillet", { edges: [upright], radius: 3 });
  // Each rounded corner loses r² − πr²/4. Four corners of radius 3 lose 36 − 9π, about 7.73, over
  // a height of 5, which leaves about 3961.4.
  expect(volume()).toBeCloseTo(4000 - 5 * (36 - 9 * Math.PI));
  const tooRound = {
    code: "featureFailed",
    details: { failures: [{ featureId: rounded.featureId }], committed: false },
  };
  // Two roundings of 15 would need 30 along a side of 20, so the edit fails and is not committed.
  expect(await client.call("feature.edit", { featureId: rounded.featureId, params: { radius: 15 } })).toMatchObject(
    tooRound,
  );

  const wider = { profiles: [{ kind: "rectangle", center: [0, 0], width: 60, height: 20 }] };
  expect(
    await client.call("feature.edit", { featureId: outline.featureId, params: wider, name: " Outline " }),
  ).toMatchObject({ dof: 0, errors: NO_ENTRIES });
  // The fillet follows the wider outline: 60 × 20 × 5 is 6000, less the same four corners.
  expect(volume()).toBeCloseTo(6000 - 5 * (36 - 9 * Math.PI));
  expect(await client.call("feature.get", { featureId: outline.featureId })).toMatchObject({ name: "Outline" });
  // One undo takes back the widening, so the refused edit left no step in the history.
  await client.call("history.undo");
  expect(volume()).toBeCloseTo(4000 - 5 * (36 - 9 * Math.PI));
  // A blank name gives the feature its numbered name, not an empty one.
  await client.call("feature.rename", { featureId: outline.featureId, name: " " });
  expect(await client.call("feature.get", { featureId: outline.featureId })).toMatchObject({ name: "Sketch 1" });
});

it("tells how to leave a hole open that a whole sketch fills", async () => {
  // The circle of radius 5 lies wholly inside the 40 × 30 rectangle, so the sketch has two
  // regions: the plate around the hole and the disc.
  const [plateOutline, hole] = [rectangle([0, 0], 40, 30), circles([10, 10, 5])];
  const points = { ...plateOutline.points, ...hole.points };
  const drawing = sketchStep("s", { points, curves: { ...plateOutline.curves, ...hole.curves } });
  const client = new ApiClient(await openDocument([drawing], kernel));
  const extruded = async (profile: object): Promise<Readonly<Record<string, unknown>>> => {
    const params = { profile: { kind: "sketch", featureId: "s", ...profile }, distance: 2 };
    return Object(await client.call("feature.create", { kind: "extrude", params }));
  };
  // Without regions the whole sketch is extruded, hole included, and the notes say which regions
  // would leave it open.
  const { notes } = await extruded({});
  // Takes the JSON out of the note's wording. If the note is missing, the empty string makes
  // JSON.parse throw and the test fails.
  const [, regions = ""] = /"profile\.regions" to (.*)\.$/u.exec(String(notes)) ?? [];
  const plate = await extruded({ regions: JSON.parse(regions) });
  // The first body is 40 × 30 × 2 = 2400; the second lacks the hole, π × 5² × 2 = 50π.
  expect(plate).toMatchObject({
    bodies: [{ volume: expect.closeTo(2400) }, { volume: expect.closeTo(2400 - 50 * Math.PI) }],
  });
  expect(plate).not.toHaveProperty("notes");
});

const edges = (select: string) => [{ bodyId: "body:e", select }];

it("reads the selectors of an edited step in the model that the step sees", async () => {
  const document = await openDocument([sketchStep("s", rectangle([0, 0], 24, 14)), extrudeStep("e", "s")], kernel);
  const client = new ApiClient(document);
  const params = { edges: edges("|Z and <X"), radius: 2 };
  const { featureId } = Object(await client.call("feature.create", { kind: "fillet", params }));
  const expectRounded = async (select: string, radius: number, corners: number): Promise<void> => {
    // The block is 24 × 14 × 10 = 3360. Two corners of radius 3 take away 10 × 2 × (1 − π/4) × 9,
    // about 38.6.
    const volume = expect.closeTo(10 * (24 * 14 - corners * (1 - Math.PI / 4) * radius ** 2));
    const answer = await client.call("feature.edit", { featureId, params: { edges: edges(select), radius } });
    expect(answer).toMatchObject({ bodies: [{ volume }] });
  };
  await expectRounded("|Z and <X", 3, 2);
  // The fillet has already used up two of these four edges, so they can be found only in the model
  // before it.
  await expectRounded("|Z", 4, 4);
  await expectRounded("|Z and >X and >Y", 5, 1);
  // The block before the fillet has straight edges only. The arcs that the fillet itself makes
  // must not be found.
  const nothing = await client.call("feature.edit", { featureId, params: { edges: edges("%CIRCLE") } });
  expect(nothing).toMatchObject({ code: "referenceNotFound" });
});

const joined = (id: string, ...toolBodyIds: readonly string[]) =>
  stepOf("boolean", id, { operation: "union", targetBodyId: "body:e", toolBodyIds });
/**
 * Top faces looking straight up, the highest first and, at equal height, the one furthest along X.
 */
const highest = (faces: readonly ResultFace[]) =>
  faces
    .filter(({ normal }) => normal?.[2] === 1)
    .toSorted((a, b) => b.centroid[2] - a.centroid[2] || b.centroid[0] - a.centroid[0])[0];

// A plate carries posts of height 15 at X 0 and 30; the step "third" adds one at X -30. The client
// picks the post at 30 while "third" is rolled back, yet its change counts for the whole History
// with three equal tops.
it("takes a numbered face for the one that the client saw where the user had rolled the History back to", async () => {
  const row = { kind: "linear", direction: { kind: "world", axis: "X" }, count: 2 };
  const document = await openDocument(
    [
      sketchStep("s", rectangle([-40, -10], 80, 20)),
      extrudeStep("e", "s", { distance: 5 }),
      sketchStep("c", circles([0, 0, 3])),
      extrudeStep("post", "c", { distance: 15 }),
      stepOf("pattern", "right", { bodyIds: ["body:post"], pattern: { ...row, spacing: 30 } }),
      stepOf("pattern", "left", { bodyIds: ["body:post"], pattern: { ...row, spacing: -30 } }),
      joined("two", "body:post", "body:right:1"),
      joined("third", "body:left:1"),
    ],
    kernel,
  );
  const { getState } = document.store;
  const client = new ApiClient(document);
  getState().setRollback("third");
  // Listing the faces shows the client this model and waits for it, so the key read next belongs
  // to the rolled-back state.
  await client.call("faces.list", { bodyId: "body:e" });
  const key = highest(getState().evaluation.bodies[0]?.faces ?? [])?.key;
  await client.call("feature.create", {
    kind: "moveFace",
    params: { face: { bodyId: "body:e", key }, vector: [0, 0, 5] },
  });
  // The top at X 30 rises from 15 to 20. Had the key been taken for another post, X would differ.
  expect(highest(getState().evaluation.bodies[0]?.faces ?? [])?.centroid).toEqual(near([30, 0, 20]));
});

it("puts parts where the client saw their face, also when later steps move that", async () => {
  const away = { bodyId: "body:e", dx: 100, dy: 0, dz: 0, rx: 0, ry: 0, rz: 90, pivot: [0, 0, 0], copy: false };
  const document = await openDocument(
    [
      sketchStep("s", rectangle([0, 0], 40, 20)),
      extrudeStep("e", "s", { distance: 5 }),
      stepOf("transform", "a", away),
    ],
    kernel,
  );
  const { getState } = document.store;
  const client = new ApiClient(document);
  // The client sees the plate before step "a" moves and turns it.
  getState().setRollback("a");
  await client.call("faces.list", { bodyId: "body:e" });
  const { key } = highest(getState().evaluation.bodies[0]?.faces ?? []) ?? {};
  await client.call("feature.create", {
    kind: "primitive",
    params: {
      shape: "cylinder",
      plane: { kind: "face", face: { bodyId: "body:e", key } },
      center: [30, 5, 5],
      radius: 2,
      height: 5,
      operation: "new",
    },
  });
  // The centre (30, 5) turned by 90° about the origin is (-5, 30), and shifted by 100 it is (95,
  // 30). Less the radius of 2, the lowest corner is (93, 28), at the plate's top of 5.
  expect(getState().evaluation.bodies[1]?.min).toEqual(near([93, 28, 5]));
});

it("tells clients where holes are that have gone along with a copy, and drills others where they say", async () => {
  const copied = { bodyId: "body:e", dx: 100, dy: 0, dz: 0, rx: 0, ry: 0, rz: 0, pivot: [0, 0, 0], copy: true };
  const document = await openDocument(
    [
      sketchStep("s", rectangle([0, 0], 40, 20)),
      extrudeStep("e", "s", { distance: 5 }),
      stepOf("transform", "copy", copied),
    ],
    kernel,
  );
  const client = new ApiClient(document);
  await client.call("feature.create", {
    kind: "hole",
    params: {
      face: { bodyId: "body:copy", key: "e:end:0" },
      placements: [{ kind: "point", u: 110, v: 5 }],
      diameter: 3,
    },
  });
  // The new hole is the last feature of the document.
  const holeId = document.store.getState().features.at(-1)?.id;
  await client.call("feature.edit", { featureId: "copy", params: { dx: 120, rz: 90 } });
  // The plates have flat faces only, so each cylinder is a hole; X and Y of its centroid tell
  // where.
  const placesOfHoles = () =>
    document.store
      .getState()
      .evaluation.bodies.flatMap(({ faces }) => faces)
      .flatMap(({ surface, centroid }) => (surface === "cylinder" ? [centroid.slice(0, 2)] : []));
  // The hole at (110, 5) on the copy is (10, 5) on the original. Turned by 90° that is (-5, 10),
  // and shifted by 120 it is (115, 10).
  expect(placesOfHoles()).toEqual([near([115, 10])]);
  const place = { u: expect.closeTo(115), v: expect.closeTo(10) };
  expect(await client.call("feature.get", { featureId: holeId })).toMatchObject({ params: { placements: [place] } });
  const placements = [
    { kind: "point", u: 115, v: 10 },
    { kind: "point", u: 105, v: 30 },
  ];
  // The place just read goes back unchanged and must stay put, not be moved a second time, while
  // the new one lands exactly where the client says.
  await client.call("feature.edit", { featureId: holeId, params: { placements } });
  expect(placesOfHoles()).toEqual([near([115, 10]), near([105, 30])]);
});
