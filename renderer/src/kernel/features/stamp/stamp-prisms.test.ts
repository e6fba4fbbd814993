/*
 * Holds `stampPrisms` against the library's boolean. Cases in the first table must give the same
 * volume, validity, face keys, centroids and areas by both routes; those in the second must give
 * undefined. All cases add their blocks to one shared model.
 */
import { expect, it } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { stampPrisms } from "./stamp-prisms.ts";

const model = emptyModel();
const { context } = model;
const { oc } = context;
const solids = solidMaker(oc);
const { box, cylinder, cut } = solids;

/** Two plates with a gap of 15 mm between them, joined by a wall along x. */
const bracket = () =>
  solids.prism(
    [
      [0, 0],
      [30, 0],
      [30, 5],
      [5, 5],
      [5, 20],
      [30, 20],
      [30, 25],
      [0, 25],
    ],
    40,
  );
/**
 * The rod runs from -1 to 11 and so passes both faces of the plate, which is 10 thick.
 */
const drilled = () => cut(box([40, 30, 10]), cylinder(5, 12, [10, 10, -1]));

/** The rod leaves a bow in each flat face that is neither straight nor round. */
const notched = () => cut(box([40, 30, 10]), cylinder(6, 40, [0, 15, -10], [0.3, 0, 1]));

/** Aslant in space, where no box fits tightly. */
function aslant(shape: TopoDS_Shape): TopoDS_Shape {
  const turn = new oc.gp_Trsf();
  turn.SetRotation(new oc.gp_Ax1(new oc.gp_Pnt(3, -7, 11), new oc.gp_Dir(1, 2, 3)), 0.7);
  return new oc.BRepBuilderAPI_Transform(shape, turn, false, false).Shape();
}

type Case = readonly [what: string, body: () => TopoDS_Shape, tool: () => TopoDS_Shape, operation: "cut" | "join"];

function compare([, body, tool, operation]: Case) {
  // Body and tool get the same turn, so they keep their places relative to each other.
  const target = addBlock(model, aslant(body()));
  const piece = addBlock(model, aslant(tool()), "body:tool");
  const describe = ({ shape, history }: OperationResult) => {
    // The prefix keeps the tool's keys apart from the body's, so a face named after the wrong
    // source shows up as a difference.
    const sources = [
      target,
      {
        ...piece,
        faces: piece.faces.map((face) => ({ ...face, key: `x ${face.key}` })),
        reversed: operation === "cut",
      },
    ];
    const faces = context.nameResult(shape, history, sources, new Map(), () => "unknown");
    // Rounding absorbs differences in the last digits, and sorting makes the order in which a
    // route lists its faces irrelevant.
    return {
      volume: rounded(context.volumeOf(shape)),
      valid: context.isSolidValid(shape),
      faces: faces.map(({ key, centroid, area }) => JSON.stringify(rounded([key, centroid, area]))).toSorted(),
    };
  };
  const stamped = stampPrisms(context, target, piece, operation);
  const plain = booleanWithHistory(oc, operation === "cut" ? "cut" : "fuse", target.shape, piece.shape);
  // An undefined result is passed on rather than described, so a case that `stampPrisms` declines
  // fails the comparison.
  return { stamped: stamped && describe(stamped), plain: describe(plain) };
}

// The pillar runs from y = 2 to y = 23, so both its ends are buried in the plates, and only the
// inner faces at 5 and 20 get openings.
it.each<Case>([
  ["a hole", drilled, () => cylinder(4, 20, [30, 15, -5]), "cut"],
  ["a hole beside a free-form border", notched, () => cylinder(3, 20, [33, 15, -5]), "cut"],
  ["a hole from face to face", drilled, () => cylinder(4, 10, [30, 15, 0]), "cut"],
  ["a pocket", drilled, () => box([8, 6, 20], [24, 12, 4]), "cut"],
  [
    "several at once",
    drilled,
    () => compoundOf(oc, [cylinder(2, 20, [30, 20, -5]), cylinder(2, 20, [30, 8, 6])]),
    "cut",
  ],
  ["a hole through both plates", bracket, () => cylinder(3, 40, [20, -5, 20], [0, 1, 0]), "cut"],
  ["a pillar between the plates", bracket, () => cylinder(3, 21, [20, 2, 20], [0, 1, 0]), "join"],
  ["a boss", drilled, () => box([8, 6, 20], [24, 12, 10]), "join"],
  ["a cut that only touches", drilled, () => cylinder(4, 20, [30, 15, 10]), "cut"],
])("makes %s like a boolean", (...input) => {
  const { stamped, plain } = compare(input);
  expect(stamped).toEqual(plain);
  // Equality alone would also accept two invalid solids.
  expect(stamped?.valid).toBe(true);
});

// Near misses by their numbers: a hole at x = 37 with radius 4 reaches 41, past the edge at 40;
// the holes at x = 18 and x = 10 are 8 apart while their radii add up to 9; the sliver would be
// 0.0005 thick, less than `CLEARANCE`.
it.each<Case>([
  ["an edge", drilled, () => cylinder(4, 20, [37, 15, -5]), "cut"],
  ["a free-form border", notched, () => cylinder(2, 20, [9.5, 15, -5]), "cut"],
  ["another hole", drilled, () => cylinder(4, 20, [18, 10, -5]), "cut"],
  ["a wall inside the body", bracket, () => cylinder(3, 3, [4, 12, -1]), "cut"],
  ["a sliver", drilled, () => cylinder(4, 9.9995, [30, 15, 0]), "cut"],
])("leaves what comes near %s to the library", (...input) => {
  // The shapes are not turned here, so the coordinates in the table apply as written.
  expect(
    stampPrisms(context, addBlock(model, input[1]()), addBlock(model, input[2](), "body:tool"), input[3]),
  ).toBeUndefined();
});
