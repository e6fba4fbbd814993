/*
 * Runs modelling steps on a block of 20 by 10 by 4 and compares the bounding boxes of the
 * resulting bodies with boxes worked out by hand. Before each test a new project is opened and the
 * block is made again, and its id goes into the shared bodyId. Steps are made through part, while
 * lists are mostly read through client; both talk to the same program, so what one changes the
 * other sees.
 */
import { beforeEach, expect, test } from "vitest";

import { headlessForTests } from "../support/program/headless-for-tests.ts";
import { near } from "../support/values/near.ts";
/** The steps that place, copy and divide whole bodies, as an agent makes them: by selectors, and with the defaults. */
import { NO_ENTRIES } from "../support/values/no-entries.ts";

import { Modeller, onFace, XY } from "./parts/part.ts";

const { client } = headlessForTests();
const part = new Modeller(client);

/** From −10, −5, 0 to 10, 5, 4. */
let bodyId: string;

beforeEach(async () => {
  await client.ask("project.new");
  ({ bodyId } = await part.step("primitive", "Block", { shape: "box", width: 20, depth: 10, height: 4 }));
}, 120_000);

const Z = { kind: "world", axis: "Z" };
const face = (select: string) => ({ bodyId, select });
/**
 * Each body's box as six numbers, the least x, y and z and then the greatest.
 */
const boxes = async (): Promise<readonly (readonly number[])[]> => {
  const bodies: readonly { readonly bbox: Readonly<Record<"min" | "max", readonly number[]>> }[] = Object(
    await client.ask("bodies.list"),
  );
  return bodies.map(({ bbox }) => bbox.min.concat(bbox.max));
};

// The parameters are functions because this table is built before beforeEach has set bodyId. Each
// box is that of the last body in the list, so a step that copies or divides shows its newest
// part. Three in a row 5 apart put the last at z 10 to 14; a cut at z 3 leaves 3 to 4; a draft of
// −45° from the bottom moves the top edge out by the height, from x 10 to 14.
test.each<[kind: string, params: () => object, lastBox: readonly number[]]>([
  ["transform", () => ({ bodyId, bodyIds: [], rz: 90, dz: 1 }), [-5, -10, 1, 5, 10, 5]],
  ["rotateAxis", () => ({ bodyIds: [bodyId], axis: Z, angle: 90, copy: true }), [-5, -10, 0, 5, 10, 4]],
  ["translate", () => ({ bodyIds: [bodyId], from: [0, 0, 0], to: [10, 5, 0] }), [0, 0, 0, 20, 10, 4]],
  ["scale", () => ({ bodyIds: [bodyId], factorExpression: "1 / 2" }), [-5, -2.5, 0, 5, 2.5, 2]],
  ["scale", () => ({ bodyIds: [bodyId], factors: [1, 2, 3] }), [-10, -10, 0, 10, 10, 12]],
  ["mirror", () => ({ bodyIds: [bodyId], plane: onFace(bodyId, "+X") }), [10, -5, 0, 30, 5, 4]],
  [
    "pattern",
    () => ({ bodyIds: [bodyId], pattern: { kind: "linear", direction: Z, count: 3, spacing: 5 } }),
    [-10, -5, 10, 10, 5, 14],
  ],
  ["split", () => ({ bodyId, elements: [{ kind: "plane", plane: { ...XY, offset: 3 } }] }), [-10, -5, 3, 10, 5, 4]],
  ["align", () => ({ face: face("+Z"), to: { kind: "plane", plane: XY }, flip: true }), [-10, -5, -4, 10, 5, 0]],
  [
    "draft",
    () => ({ faces: [face("+X")], neutral: onFace(bodyId, "-Z"), angleExpression: "-45" }),
    [-10, -5, 0, 14, 5, 4],
  ],
  [
    "componentInstance",
    () => ({ source: { kind: "bodies", bodyIds: [bodyId] }, placements: [{ translate: [0, 0, 9] }] }),
    [-10, -5, 9, 10, 5, 13],
  ],
])("makes a %s, which can be edited", { timeout: 120_000 }, async (kind, params, lastBox) => {
  const { featureId } = await part.step(kind, "Step", params());
  expect((await boxes()).at(-1)).toEqual(near(lastBox, 3));
  // The edit gives a new name and no parameters, so those that the step already has must still be
  // accepted.
  expect(await part.ask("feature.edit", { featureId, params: {}, name: "Other" })).toMatchObject({
    errors: NO_ENTRIES,
  });
});

test("edits a step that aligns a sketch, projects that and replaces the body", async () => {
  const profile = await part.sketch(
    "Disc",
    { kind: "plane", plane: "YZ" },
    { kind: "circle", cx: 0, cy: 0, radius: 2 },
  );
  const { featureId } = await part.step("align", "Align", { from: profile, target: face("+Z") });
  // The block's top is at z 4, so with this offset the disc lies at z 7. The pin extruded from it
  // then reaches from 7 to 8.
  await part.ask("feature.edit", { featureId, params: { offset: 3 } });
  await part.step("projectEdges", "Project", { source: profile, faces: [face("+Z")] });
  // The projected circle divides the top face in two, which makes seven faces of the block's six.
  expect(await client.ask("faces.list", { bodyId })).toHaveLength(7);
  const pin = await part.step("extrude", "Pin", { profile, distance: 1 });
  await part.step("replaceBody", "Replace", { bodyId, withBodyId: pin.bodyId });
  // A single box is left: the pin has taken the block's place and is no longer listed as a body of
  // its own.
  expect(await boxes()).toEqual([near([-2, -2, 7, 2, 2, 8], 2)]);
});

test("lists construction planes and axes, also those that have no place", async () => {
  const definition = { kind: "offset", base: onFace(bodyId, "+Y"), distance: 2 };
  const { featureId } = await part.step("constructionPlane", "Beside", { definition });
  // The plane lies 2 beyond the face at y 5, so it meets XY in a line along x at y 7.
  const planes = { kind: "planes", a: { kind: "construction", featureId }, b: XY };
  const axis = await part.step("constructionAxis", "Corner", { definition: planes });
  expect(await client.ask("datums.list")).toMatchObject([
    { featureId, name: "Beside", kind: "plane", center: near([0, 7, 2]) },
    { kind: "axis", frame: { normal: near([1, 0, 0]), origin: near([0, 7, 0]) } },
  ]);
  // A suppressed axis stays in the list under its name, but with null for its frame, centre and
  // size. The empty object before it matches the plane whatever it holds and only keeps the order.
  await part.ask("feature.suppress", { featureId: axis.featureId, suppressed: true });
  expect(await client.ask("datums.list")).toMatchObject([
    {},
    { name: "Corner", frame: null, center: null, size: null },
  ]);
});

test("keeps turned sketches in their places when the History is merged", async () => {
  // The rectangle is away from the origin and wider than high, so a sketch put back with another
  // origin or with swapped axes would move or change the extruded box.
  const outline = { kind: "rectangle", center: [30, 3], width: 4, height: 2 };
  const onSide = await part.sketch("On a side", onFace(bodyId, "-Y"), outline);
  const turned = await part.sketch("Turned", { kind: "plane", plane: "XZ" }, outline);
  // The direction is (3, −3, 6) and the line misses the origin, so the turn is about no world axis
  // and also shifts the sketch.
  const slanted = {
    kind: "twoPoints",
    a: { kind: "point", point: [1, 2, 3] },
    b: { kind: "point", point: [4, -1, 9] },
  };
  const axis = {
    kind: "construction",
    featureId: (await part.step("constructionAxis", "Axis", { definition: slanted })).featureId,
  };
  await part.step("rotateAxis", "Turn", { bodyIds: [], sketchIds: [turned.featureId], axis, angle: 50 });
  // Extrudes the same two sketches on each call and returns only the boxes of the two new bodies.
  // Called before and after the merge, it shows whether the sketches have moved.
  const extrudeBoth = async () => {
    await part.step("extrude", "First", { profile: onSide, distance: 5 });
    await part.step("extrude", "Second", { profile: turned, distance: 5 });
    return (await boxes()).slice(-2);
  };
  const before = await extrudeBoth();
  await part.ask("history.merge", {});
  expect(await extrudeBoth()).toEqual(before.map((box) => near(box, 3)));
  // The test makes neither a construction plane nor a translate step, so these come from the
  // merge, which has to put them around the turn in this order.
  expect(JSON.stringify(await client.ask("features.list"))).toMatch(/constructionPlane.*rotateAxis.*translate/su);
});
