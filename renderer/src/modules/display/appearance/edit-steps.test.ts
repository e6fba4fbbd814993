/*
 * Checks the pure functions that edit appearance steps in a feature list, without a store or a
 * kernel. Most cases start from one body that already has a colour, a material, an opacity and two
 * styled faces, then apply a change and compare the whole resulting step. The position decides the
 * outcome: right after the body's own step that step is changed in place, and past another feature
 * a new step is made that carries the earlier look along.
 */
import { expect, it } from "vitest";

import type { SetAppearanceFeature } from "#foundation/model/feature-kinds/document/appearance.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import { inColour, inMaterial, paintBodies, paintFaces, withOpacity, type FaceChange } from "./edit-steps.ts";

const RED = "#FF0000";
const BLUE = "#0000FF";

const faceRef = (key: string): FaceRef => ({
  bodyId: "lid",
  key,
  signature: { surface: "plane", normal: [0, 0, 1], centroid: [0, 0, 0], area: 1, adjacentFaces: 4 },
});
const [top, side] = [faceRef("top"), faceRef("side")];

const step = (fields: Partial<SetAppearanceFeature>): SetAppearanceFeature => ({
  id: "old",
  name: "Appearance 1",
  kind: "setAppearance",
  suppressed: false,
  bodyId: "lid",
  color: RED,
  ...fields,
});
const hole = { id: "hole", name: "Hole", kind: "hole", suppressed: false };
/**
 * The number starts at 2 because the existing step is already called "Appearance 1".
 */
const namer = (index: number) => ({ id: `new${index}`, name: `Appearance ${index + 2}` });
const lid = { bodyId: "lid", color: RED };

/**
 * The two faces differ on purpose: top has a colour and a material, side just a colour, so a
 * change that clears one of them shows which entries survive.
 */
const dressed = step({
  material: "petg",
  opacity: 0.5,
  faces: [
    { face: top, color: BLUE, material: "gold" },
    { face: side, color: BLUE },
  ],
});
/**
 * A material for the whole body takes the faces' own materials away but not their colours.
 */
const withoutMaterials = [
  { face: top, color: BLUE },
  { face: side, color: BLUE },
];

// A body colour clears the faces' colours, so side has nothing left and drops out while top keeps
// gold. Opacity has a floor, so 0.004 becomes 0.05, and 0.999 counts as full, which leaves the
// field out.
it.each<[string, Parameters<typeof paintBodies>[3], changed: object]>([
  [
    "a colour",
    inColour(BLUE),
    { color: BLUE, material: "petg", opacity: 0.5, faces: [{ face: top, material: "gold" }] },
  ],
  ["a material", inMaterial("metal"), { color: RED, material: "metal", opacity: 0.5, faces: withoutMaterials }],
  ["no material", inMaterial(null), { color: RED, opacity: 0.5, faces: withoutMaterials }],
  ["an opacity", withOpacity(0.004), { color: RED, material: "petg", opacity: 0.05, faces: dressed.faces }],
  ["full opacity", withOpacity(0.999), { color: RED, material: "petg", faces: dressed.faces }],
])("gives a body %s and leaves the rest of its look, in its last step or in a new one", (_, change, changed) => {
  const { id, name, kind, suppressed, bodyId } = dressed;
  // Position 1 comes straight after the appearance step, so it is rewritten and keeps its id and
  // name.
  expect(paintBodies([dressed, hole], 1, [lid], change, namer)).toEqual([
    { id, name, kind, suppressed, bodyId, ...changed },
    hole,
  ]);
  // With the hole in between, the old step must stay untouched and the new one goes behind the
  // hole.
  expect(paintBodies([dressed, hole], 2, [lid], change, namer)).toEqual([
    dressed,
    hole,
    { ...namer(0), kind, suppressed, bodyId, ...changed },
  ]);
});

it("makes a step for each of several bodies, and one where the last is suppressed", () => {
  const box = { bodyId: "box", color: BLUE };
  // Inserting steps shifts nothing behind them out of order: lid's step is untouched, both new
  // ones go in at position 1 and the hole still comes last.
  const both = paintBodies([dressed, hole], 1, [lid, box], inColour(BLUE), namer);
  expect(both.map(({ id }) => id)).toEqual(["old", "new0", "new1", "hole"]);
  // A suppressed step has no effect, so it is neither changed nor used as a start: the new step
  // doesn't take over its petg.
  const off = step({ suppressed: true, material: "petg" });
  expect(paintBodies([off], 1, [lid], inColour(BLUE), namer)).toEqual([off, { ...step({ color: BLUE }), ...namer(0) }]);
});

// Null removes a value and an absent key leaves it alone. Without its colour, side has nothing of
// its own and loses its entry, and with the material gone as well the list of faces disappears.
it.each<[FaceChange, faces: SetAppearanceFeature["faces"]]>([
  [
    { color: RED },
    [
      { face: top, color: RED, material: "gold" },
      { face: side, color: RED },
    ],
  ],
  [{ color: null }, [{ face: top, material: "gold" }]],
  [{ color: null, material: null }, undefined],
  [
    { material: "brass" },
    [
      { face: top, color: BLUE, material: "brass" },
      { face: side, color: BLUE, material: "brass" },
    ],
  ],
])("changes faces by %j, in the body's look so far", (change, faces) => {
  const painted = [top, side].map((face) => ({ face, body: lid }));
  // Both faces belong to one body and share one new step, the third in the list after the two that
  // are skipped here.
  const [, , changed] = paintFaces([dressed, hole], 2, painted, change, namer);
  expect(changed).toEqual({ ...step({ material: "petg", opacity: 0.5 }), ...namer(0), ...(faces && { faces }) });
});

it("keeps the colours that a copy has of its original when it gets its first step", () => {
  // The copy has no step yet, so its face colours come in with the body; the first step must write
  // them down or they would vanish.
  const copy = { ...lid, faces: [{ face: top, color: BLUE }] };
  expect(paintBodies([hole], 1, [copy], withOpacity(0.5), namer)).toMatchObject([
    {},
    { opacity: 0.5, faces: copy.faces },
  ]);
  const [, painted] = paintFaces([hole], 1, [{ face: side, body: copy }], { color: RED }, namer);
  expect(painted).toMatchObject({ faces: [...copy.faces, { face: side, color: RED }] });
});

// The copy's colour is passed in, but its material and opacity have to be found by following the
// component instance back to lid and its step.
it("leaves a copy the material and opacity of its original when one of its faces gets a colour", () => {
  const copying = { id: "linked", name: "", kind: "componentInstance", suppressed: false };
  const source = { kind: "bodies", bodyIds: ["lid"] };
  const steps = [dressed, { ...copying, source, placements: [{ translate: [9, 0, 0] }] }];
  const body = { bodyId: "body:linked:0", color: RED };
  // The face is the same as on the original but must point at the copy's body, or the change would
  // go to lid.
  const face = { ...top, bodyId: body.bodyId };
  expect(paintFaces(steps, 2, [{ face, body }], { color: BLUE }, namer)[2]).toMatchObject({
    ...body,
    material: "petg",
    opacity: 0.5,
    faces: [{ face, color: BLUE }],
  });
});
