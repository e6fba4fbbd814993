/*
 * Checks the snapping targets that buildSnapIndex finds along a drag axis, using boxes and a
 * cylinder whose levels can be worked out by hand. Most cases go through one helper that lays
 * overrides over an upward axis and turns the targets into short texts, so value, label and order
 * are compared together. The later tests cover dragged faces, moving bodies, exactness and which
 * body a target names.
 */
import { expect, it } from "vitest";

import { boxBody } from "#test/support/view/box-body.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { buildSnapIndex, SNAP_TO_ALL, type DragAxis, type DragSnapSwitches } from "./snap-index.ts";

/**
 * With the zero point at the origin and z as direction, a target's value is simply its height. The
 * start is off, so no target at 0 comes from it.
 */
const UP: DragAxis = { zero: [0, 0, 0], dir: [0, 0, 1], start: false };
const plate = boxBody("plate", [0, 0, 0], [40, 40, 10]);
const tower = boxBody("tower", [50, 0, 0], [60, 10, 25]);
const pin = cylinderBody("pin", [100, 0, 2], { radius: 5, height: 9, sides: 24, rows: 1 });

/**
 * Rounding to four decimals keeps floating-point noise out of the compared texts.
 */
const found = (axis: Partial<DragAxis>, bodies = [plate, tower], switches: Partial<DragSnapSwitches> = {}) =>
  buildSnapIndex(bodies, { ...UP, ...axis }, { ...SNAP_TO_ALL, ...switches }).targets.map(
    ({ value, label }) => `${Number(value.toFixed(4))} ${label}`,
  );

// The calls in the rows run while the file loads, so one that throws stops the whole file, not
// just its row. The tower's top at 25 becomes 25 / -0.5 = -50 with the unit of -0.5, and 25 - 3 =
// 22 with the zero point at height 3.
it.each<[string, readonly string[], readonly string[]]>([
  [
    "faces across the axis",
    found({}),
    ["0 Against face", "5 To midpoint", "10 Flush with face", "12.5 To midpoint", "25 Flush with face"],
  ],
  [
    "… seen from a face that looks down",
    found({ facing: [0, 0, -1] }, [tower]),
    ["0 Flush with face", "12.5 To midpoint", "25 Against face"],
  ],
  ["values within the limits", found({ min: 1, max: 11 }), ["5 To midpoint", "10 Flush with face"]],
  [
    "values of a unit of its own",
    found({ perUnit: -0.5 }, [tower], { midpoints: false }),
    ["-50 Flush with face", "0 Against face"],
  ],
  [
    "the start, unless something more important is there",
    found({ start: true, zero: [0, 0, 3] }, [tower], { midpoints: false }),
    ["-3 Against face", "0 Start", "22 Flush with face"],
  ],
  ["nothing but what the tool proposes", found({ bodies: false, values: [{ value: 7, label: "Half" }] }), ["7 Half"]],
  ["points alone", found({}, [tower], { geometry: false, midpoints: false }), ["0 To vertex", "25 To vertex"]],
  [
    "a cylinder's axis and the planes that touch it",
    found({ dir: [1, 0, 0] }, [pin]).filter((text) => !text.includes("midpoint")),
    ["95 To cylinder edge", "100 To centre", "105 To cylinder edge"],
  ],
  [
    "nothing where a round face meets itself unseen",
    found({}, [{ ...tower, edges: tower.edges.map((edge) => ({ ...edge, faceIndices: [0] })) }]),
    ["0 Against face", "25 Flush with face"],
  ],
])("offers %s", (_case, targets, expected) => expect(targets).toEqual(expected));

it("never offers the face that is dragged, nor what hangs on it", () => {
  const movingFaces = { bodyId: "tower", faceKeys: ["+z"] };
  // Of the upright edges only the far ends stay where they are.
  expect(found({ movingFaces }, [tower])).toEqual(["0 Against face"]);
  // With faces switched off, the lower corners at 0 show. Before, the bottom face hid them, since
  // it ranks higher at the same level.
  expect(found({ movingFaces }, [tower], { geometry: false })).toEqual(["0 To vertex"]);
});

it("brings each end of a moving body to each target", () => {
  // The plate's ends at 0 and 10 each meet the tower's at 0 and 25: 0 - 10 = -10, 0 - 0 = 0, 25 -
  // 10 = 15 and 25 - 0 = 25.
  const targets = found({ zero: [0, 0, 0], movingBodyIds: ["plate"] }, [plate, tower], { midpoints: false });
  expect(targets).toEqual(["-10 Against face", "0 Against face", "15 Flush with face", "25 Flush with face"]);
});

it("brings flat ends of a moving body to the very plane of others, not as far as its mesh says", () => {
  const bodies = [boxBody("bar", [0, 0, 0], [10, 10, 150.1]), boxBody("wall", [20, 0, 0], [30, 10, 200.2])];
  const { targets } = buildSnapIndex(bodies, { ...UP, movingBodyIds: ["bar"] });
  // The wide window only picks the target where the two tops meet, 200.2 - 150.1; the check to
  // eight digits is the real test.
  expect(targets.find(({ value }) => Math.abs(value - 50.1) < 0.01)?.value).toBeCloseTo(50.1, 8);
});

it("names the first of two bodies that offer the same", () => {
  // Both bodies tie in rank at each level, and only a higher rank displaces what was found first.
  const twin = { ...tower, id: "twin" };
  const { targets } = buildSnapIndex([tower, twin], UP);
  expect(new Set(targets.map(({ ref }) => ref?.bodyId))).toEqual(new Set(["tower"]));
});
