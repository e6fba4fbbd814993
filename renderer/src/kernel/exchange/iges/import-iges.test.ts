/*
 * Writes shapes to IGES, reads them back and compares volumes, validity, names and warnings. The
 * table runs once for each set of writing options; the tests after it deal with assemblies, loose
 * surfaces and the looks of parts. One empty model serves for all.
 */
import { describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, facesOf } from "#kernel/library/shapes.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { thickSolidWithHistory } from "#kernel/operations/thick-solid.ts";
import type { IgesExportOptions } from "#kernel/protocol/export-options.ts";
import { blended } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { importIges } from "./import-iges.ts";
import { writeIges } from "./write-iges.ts";

const model = emptyModel();
const { context } = model;
const { oc } = context;
const { PI } = Math;

const box = (corner: Vec3, size: number) =>
  new oc.BRepPrimAPI_MakeBox(new oc.gp_Pnt(...corner), size, size, size).Shape();
/**
 * A cube of 10 with a closed cavity of 6 in it: 1000 - 216 = 784.
 */
const hollow = () => booleanWithHistory(oc, "cut", box([0, 0, 0], 10), box([2, 2, 2], 6)).shape;

/** A tray, whose inner corners are told by their distance from the outer ones. */
function tray(): TopoDS_Shape {
  // The four points lie on the upright edges, which are rounded by 7. The point [10, 0, 0] then
  // lies on the lower rim, which is rounded by 3.8.
  const corners = [0, 20].flatMap((x) => [0, 20].map((y): Vec3 => [x, y, 5]));
  const block = blended("fillet", blended("fillet", box([0, 0, 0], 20), 7, ...corners), 3.8, [10, 0, 0]);
  // Only the top face has its centre at height 20; it is handed over as the side to leave open.
  const top = facesOf(oc, block).filter((face) => context.describeFace(face).centroid[2] > 19.9);
  return thickSolidWithHistory(oc, block, top, 1.6).shape;
}

/**
 * The file name matters: parts without a name of their own are called after it.
 */
async function roundTrip(shapes: readonly TopoDS_Shape[], options: IgesExportOptions = {}) {
  const { parts, warnings } = await importIges(context, await writeIges(model, shapes, options), "bracket.IGS");
  return { parts, warnings, volumes: parts.map(({ shape }) => context.volumeOf(shape)) };
}

// Volumes follow from the usual formulas: the cylinder has 3² × 10 × π = 90π, the ring 2π² × 10 ×
// 2² = 80π². The block from 1 to 4 crosses the cavity's wall at 2, so it must stay a body of 27
// and not become a cavity.
describe.each<IgesExportOptions>([{}, { mode: "brep", unit: "in" }, { unit: "m" }])("written with %o", (options) => {
  it.each<[string, () => readonly TopoDS_Shape[], readonly number[]]>([
    ["a cylinder", () => [new oc.BRepPrimAPI_MakeCylinder(3, 10).Shape()], [90 * PI]],
    ["a ball", () => [new oc.BRepPrimAPI_MakeSphere(3).Shape()], [36 * PI]],
    ["a ring", () => [new oc.BRepPrimAPI_MakeTorus(10, 2).Shape()], [80 * PI * PI]],
    [
      "a ball in a ring",
      () => [new oc.BRepPrimAPI_MakeSphere(3).Shape(), new oc.BRepPrimAPI_MakeTorus(10, 2).Shape()],
      options.mode === "brep" ? [36 * PI, 80 * PI * PI] : [80 * PI * PI, 36 * PI],
    ],
    ["a cavity with an island in it", () => [hollow(), box([4, 4, 4], 2)], [784, 8]],
    ["a tray", () => [tray()], [context.volumeOf(tray())]],
    ["blocks that touch", () => [box([0, 0, 0], 10), box([10, 0, 0], 10)], [1000, 1000]],
    ["a block that reaches through a wall into a cavity", () => [hollow(), box([1, 1, 1], 3)], [784, 27]],
  ])("brings back %s", async (_what, make, expected) => {
    const { parts, warnings, volumes } = await roundTrip(make(), options);
    // Ratios make the tolerance relative, so small and large bodies are held to the same 0.00005.
    // A missing or an extra body fails as well, because the lists then differ.
    expect(volumes.map((volume, index) => volume / (expected[index] ?? 0))).toEqual(
      expected.map(() => expect.closeTo(1, 4)),
    );
    expect([warnings, parts.every(({ shape }) => context.isSolidValid(shape))]).toEqual([[], true]);
  });
});

it("keeps the touching bodies of an assembly apart", async () => {
  // Both small blocks stand on the large one and touch each other along an edge. Sewing all
  // surfaces together would join what belongs to separate bodies.
  const table = compoundOf(oc, [box([0, 0, 0], 20), box([0, 0, 20], 10), box([10, 10, 20], 10)]);
  const { warnings, volumes } = await roundTrip([table, box([90, 0, 0], 7)]);
  // The order isn't that of writing: the lone block of 7³ = 343 comes before the two small ones of
  // the assembly.
  expect(volumes.map(Math.round)).toEqual([8000, 343, 1000, 1000]);
  expect(warnings).toEqual([]);
});

it("sews surfaces that the file doesn't hold together, and says what stays open", async () => {
  // Five of the six faces can't close. The six loose faces of the other box can, and must become a
  // solid of 1000.
  const open = compoundOf(oc, facesOf(oc, box([50, 0, 0], 5)).slice(1));
  const { parts, warnings, volumes } = await roundTrip([...facesOf(oc, box([0, 0, 0], 10)), open]);
  // Numbers follow the order of the result, in which the open body comes first although it was
  // written last.
  expect(parts.map(({ name, shape }) => [name, shape.ShapeType()])).toEqual([
    ["bracket 1", "TopAbs_SHELL"],
    ["bracket 2", "TopAbs_SOLID"],
  ]);
  expect(volumes[1]).toBeCloseTo(1000, 6);
  expect(warnings).toEqual(["1 open surface body: the IGES surfaces do not close into a solid"]);
});

it("gives each part the name and colour of its own entry", async () => {
  const written = await writeIges(model, [box([0, 0, 0], 5), box([9, 0, 0], 5), box([18, 0, 0], 5)], { mode: "brep" });
  // A colour number and a label for each solid, in the order in which they stand in the file; 0
  // and an empty label mean that it has neither.
  const looks = [
    ["2", "Plate"],
    ["0", ""],
    ["4", "Plate"],
  ];
  // The second directory line of each solid.
  const labelled = new TextDecoder()
    .decode(written)
    .replaceAll(/(?<=^ {5}186.*D.{7}\n {5}186.{8}).{8}(.{32}).{8}/gmu, (_, between) => {
      const [colour = "", label = ""] = looks.shift() ?? [];
      // The columns of an IGES file are fixed, so both values are padded to 8 characters; a
      // shorter text would shift the rest of the line.
      return `${colour.padStart(8)}${between}${label.padStart(8)}`;
    });
  const { parts } = await importIges(context, new TextEncoder().encode(labelled), "set.iges");
  // The part without a label takes the file's name and has no colour. The second "Plate" gets a
  // number, so names stay distinct.
  expect(parts.map(({ name, color }) => [name, color])).toEqual([
    ["Plate", "#FF0000"],
    ["set", undefined],
    ["Plate (2)", "#0000FF"],
  ]);
});
