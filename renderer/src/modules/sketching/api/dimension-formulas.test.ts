/** Steps whose formulas read the dimensions of sketches, while those sketches change. */
import { expect, it } from "vitest";

import { sketchingAgent } from "#test/support/sketch/sketching-agent.ts";

/**
 * Its dimensions are d1 for cx, d2 for cy and d3 for the diameter, so `circle(12)` has d1 = 3 and
 * d3 = 24.
 */
const circle = (radius: number) => ({ kind: "circle", cx: 3, cy: 4, radius });

/** A spare sketch, a gauge whose circle is 24 wide, and a block of 5 × 2 as high as the formula says. */
async function openBlock(distanceExpression: string) {
  const { client, state } = await sketchingAgent([]);
  const call = async (method: string, params: object = {}) => Object(await client.call(method, params));
  const sketch = (profile: object) =>
    call("feature.create", { kind: "sketch", params: { plane: "XY", profiles: [profile] } });
  // The order matters: the spare becomes "Sketch 1" and the gauge "Sketch 2", which formulas write
  // without the space. The block's own rectangle is the third.
  const { featureId: spare } = await sketch(circle(1));
  const { featureId: gauge } = await sketch(circle(12));
  const { featureId } = await sketch({ kind: "rectangle", x: 1, y: 1, width: 5, height: 2 });
  const params = { profile: { kind: "sketch", featureId }, distanceExpression };
  const { featureId: block } = await call("feature.create", { kind: "extrude", params });
  return { call, sketch, spare, gauge, block, state };
}

/**
 * The base is 5 × 2, so a height of 6 means a volume of 60. The array has one entry, so the block
 * must also be the sole body.
 */
const ofHeight = (height: number) => [{ volume: expect.closeTo(10 * height) }];

it("gives no dimension the name of a parameter, which formulas of the sketch couldn't read then", async () => {
  const { client, state } = await sketchingAgent([]);
  state().loadDocument([], { parameters: [{ id: "p", name: "d5", unit: "mm", value: 20 }] });
  const params = { plane: "XY", profiles: [circle(1)] };
  const { featureId } = Object(await client.call("feature.create", { kind: "sketch", params }));
  await client.call("sketch.deleteItems", { featureId, ids: ["c1"] });
  await client.call("sketch.addProfile", { featureId, profile: { ...circle(2), cx: 9 } });
  const [sketch] = state().features;
  // The parameter holds d5, and the three dimensions of the new circle come after it.
  expect(sketch).toMatchObject({ dimensions: [{ name: "d6" }, { name: "d7" }, { name: "d8" }] });
  expect(sketch).not.toHaveProperty("reservedNames");
});

it("tells that a formula reads a dimension where a parameter has got the same name", async () => {
  const { client, state } = await sketchingAgent([]);
  const call = async (method: string, params: object) => Object(await client.call(method, params));
  const { featureId } = await call("feature.create", {
    kind: "sketch",
    params: { plane: "XY", profiles: [circle(1)] },
  });
  const { features } = state();
  // Loaded after the sketch, as a dimension made later would avoid the name.
  state().loadDocument(features, { parameters: [{ id: "p", name: "d1", unit: "mm", value: 20 }] });
  const set = (expression: string) => call("sketch.setDimension", { featureId, dimension: "d3", expression });
  // The dimension d1 is 3, giving 12; the parameter would have given 80. The plain 9 below reads
  // no name and so brings no note.
  expect(await set("d1 * 4")).toMatchObject({ value: 12, notes: [expect.stringMatching(/^"d1" is a dimension of/u)] });
  expect(await set("9")).not.toHaveProperty("notes");
});

it("gives no new sketch the name of another, or of one that is still read", async () => {
  const { call, sketch, spare, gauge, block } = await openBlock("Sketch2.d3 / 4");
  await call("feature.delete", { featureId: spare });
  const { featureId, name } = await sketch(circle(2));
  // Two sketches are left, but a name made from their number would be "Sketch 3", which the
  // block's rectangle has.
  expect(name).toBe("Sketch 4");
  // 28 / 4 = 7, so the formula still reads the gauge after the other changes.
  const wider = await call("sketch.setDimension", { featureId: gauge, dimension: "d3", value: 28 });
  expect(wider).toMatchObject({ bodies: ofHeight(7) });

  await call("feature.delete", { featureId });
  await call("feature.delete", { featureId: gauge });
  const warning =
    'The formula "Sketch2.d3 / 4" gives no distance (no sketch is named "Sketch2"); the last value is kept';
  // "Sketch 4" is free again because nothing reads it, while "Sketch2" is still in the formula.
  // Had the new circle taken that name, its diameter of 4 would have made the block 1 high instead
  // of leaving it at 7.
  expect(await sketch(circle(2))).toMatchObject({
    name: "Sketch 4",
    bodies: ofHeight(7),
    warnings: { [block]: warning },
  });
});

it("gives the name of a dimension that is read to no other, unless the user does", async () => {
  const { call, gauge: featureId, block, state } = await openBlock("Sketch2.d3 / 4");
  await call("sketch.deleteItems", { featureId, ids: ["c1"] });
  // The new diameter is 12 but is called d6, so the formula finds no d3 and the block keeps its
  // height of 24 / 4 = 6.
  expect(await call("sketch.addProfile", { featureId, profile: circle(6) })).toMatchObject({
    shape: { dimensions: { cx: "d4", diameter: "d6" } },
    bodies: ofHeight(6),
    warnings: { [block]: expect.stringContaining('"Sketch 2" has no dimension "d3"') },
  });
  expect(state().features[1]).not.toHaveProperty("reservedNames");
  // A rename by the user may take the name that is still read: d3 is now 12, the height becomes 3
  // and the block's warning goes.
  const mended = await call("sketch.renameDimension", { featureId, dimension: "d6", name: "d3" });
  expect([mended.bodies, mended.warnings]).toMatchObject([
    ofHeight(3),
    expect.not.objectContaining({ [block]: expect.anything() }),
  ]);
});

it("warns for as long as a formula gives a value that its field can't take", async () => {
  const { call, state } = await openBlock("Sketch2.d3 / 4");
  const { createdBodyIds } = await call("feature.create", {
    kind: "extrude",
    params: { profile: { kind: "sketch", featureId: state().features[1]?.id }, distance: 9 },
  });
  const edges = [{ bodyId: createdBodyIds[0], select: ">Z" }];
  // The spare circle has a diameter of 2, so the radius starts at 1.
  const params = { edges, radiusExpression: "Sketch1.d3 - 1" };
  const { featureId } = await call("feature.create", { kind: "fillet", params });
  // 0.5 - 1 gives -0.5, which no radius can be, so the fillet keeps 1 and the warning stays until
  // the undo brings the diameter back.
  await call("sketch.setDimension", { featureId: state().features[0]?.id, dimension: "d3", value: 0.5 });
  expect(state().features.at(-1)).toMatchObject({ radius: 1 });
  expect(state().evaluation.warnings).toEqual({ [featureId]: expect.stringContaining("(must be positive)") });
  await call("history.undo");
  expect(state().evaluation.warnings).toEqual({});
});

it("shows in a transaction what its commit will make", async () => {
  const { call, gauge: featureId, block, state } = await openBlock("Sketch2.d3 / Sketch2.d1");
  await call("transaction.begin");
  // The height is now 33 / 3 = 11, and the renames that follow must not change it.
  await call("sketch.setDimension", { featureId, dimension: "d3", value: 33 });
  // Two names change places, and the formula must do so once.
  await call("sketch.renameDimension", { featureId, dimension: "d1", name: "other" });
  await call("sketch.renameDimension", { featureId, dimension: "d3", name: "d1" });
  await call("sketch.renameDimension", { featureId, dimension: "other", name: "d3" });
  expect(await call("transaction.preview")).toMatchObject({ bodies: ofHeight(11) });
  expect(await call("transaction.commit")).toMatchObject({ bodies: ofHeight(11) });
  // The names have changed places along with the dimensions, so this is still 33 / 3. Swapping
  // them a second time would restore the old text, which would now mean 3 / 33.
  expect(state().features.at(-1)).toMatchObject({ distanceExpression: "Sketch2.d1 / Sketch2.d3" });

  await call("transaction.begin");
  // Warnings are keyed by feature, and inside the open transaction the deletion already names the
  // block, whose formula has lost its sketch.
  const { warnings } = await call("feature.delete", { featureId });
  expect(Object.keys(warnings)).toEqual([block]);
});
