/*
 * Checks planar offsets on a bored wedge with leaning sides, where a moved face changes width as
 * its neighbours are extended or trimmed. Each case goes through `offset`, which checks names and
 * soundness before it gives back a volume, or null where the offset was refused.
 */
import { expect, it } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { offsetFacesWithHistory } from "./offset-faces-with-history.ts";

const model = emptyModel();
const { context } = model;
const make = solidMaker(context.oc);
const { volumeOf, isSolidValid, nameResult, topologyOf } = context;

/** 20 deep; 40 wide at the front (y = 0) and 20 at the back, so that the sides lean inwards. */
const wedge = make.prism(
  [
    [0, 0],
    [40, 0],
    [30, 20],
    [10, 20],
  ],
  10,
);
/** With a bore through the middle. */
const bored = make.cut(wedge, make.cylinder(3, 10, [20, 10, 0]));

/** Offsets by where the faces look. */
function offset(solid: TopoDS_Shape, distances: Readonly<Record<string, number>>) {
  const { faces } = addBlock(model, solid);
  const offsets = faces.flatMap(({ key }, index) => {
    const [face, distance] = [topologyOf(solid).faces[index], distances[key]];
    return face && distance !== undefined ? [{ face, distance }] : [];
  });
  // A key that matches no face would otherwise be dropped silently.
  expect(offsets).toHaveLength(Object.keys(distances).length);
  const moved = offsetFacesWithHistory(context, solid, offsets);
  if (!moved) return null;
  const names = nameResult(moved.shape, moved.history, [{ shape: solid, faces }], new Map(), () => "new");
  // No face may be lost, split or left with the fallback name.
  expect(names.map(({ key }) => key).toSorted()).toEqual(faces.map(({ key }) => key).toSorted());
  expect(isSolidValid(moved.shape)).toBe(true);
  // Divided by the wedge's height, the volume is the area of its outline.
  return rounded(volumeOf(moved.shape) / 10);
}

// Each side leans by 0.5 per unit of depth, so 5 more at the front makes it 45 wide and 25 deep:
// (45 + 20) / 2 * 25, less the bore. Raising the top by 10 doubles the height, hence the factor 2.
it.each<[string, Readonly<Record<string, number>>, area: number | null]>([
  ["extends its neighbours", { front: 5 }, (45 + 20) * 12.5 - 9 * Math.PI],
  ["trims its neighbours", { back: -2 }, (40 + 22) * 9 - 9 * Math.PI],
  ["moves together with others", { front: 5, back: -2, top: 10 }, 2 * ((45 + 22) * 11.5 - 9 * Math.PI)],
  ["moves by next to nothing", { front: 1e-4 }, 600.004 - 9 * Math.PI],
  ["stays where it is when it would pass the opposite one", { front: -20 }, null],
  ["stays where it is when it is round", { round: 1 }, null],
])("a face %s", (_case, distances, area) => {
  expect(offset(bored, distances)).toEqual(rounded(area));
});
