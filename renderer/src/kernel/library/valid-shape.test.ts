/*
 * Builds a plate pierced by a hundred holes and a block with inner cavities, and checks what
 * isValidShape says of them when sound and when spoilt. With so many outlines a face is checked in
 * groups of holes, so the faults are placed where a check of single faces or groups could miss
 * them.
 */
import { expect, it } from "vitest";

import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import type { TopoDS_Shape } from "./oc.ts";
import { explore, facesOf } from "./shapes.ts";
import { isValidShape } from "./valid-shape.ts";

const oc = await loadKernelLibrary();

type Circle = readonly [x: number, y: number, radius: number];

/**
 * Centres run from 10 to 100 both ways, so n = 37 gives [80, 40, 3], and neighbouring holes are 4
 * mm apart.
 */
const GRID = Array.from({ length: 100 }, (_, n): Circle => [10 + 10 * (n % 10), 10 + 10 * Math.floor(n / 10), 3]);

/** A square of 110 mm with round holes, which nobody has looked at. */
function perforated(holes: readonly Circle[]): TopoDS_Shape {
  const plane = new oc.gp_Pln(new oc.gp_Pnt(0, 0, 0), new oc.gp_Dir(0, 0, 1));
  const face = new oc.BRepBuilderAPI_MakeFace(plane, 0, 110, 0, 110).Face();
  const builder = new oc.TopoDS_Builder();
  for (const [x, y, radius] of holes) {
    // The axis points down, against the plane's normal, so that a hole runs the opposite way to
    // the outer border.
    const circle = new oc.gp_Circ(new oc.gp_Ax2(new oc.gp_Pnt(x, y, 0), new oc.gp_Dir(0, 0, -1)), radius);
    builder.Add(face, new oc.BRepBuilderAPI_MakeWire(new oc.BRepBuilderAPI_MakeEdge(circle).Edge()).Wire());
  }
  return face;
}

// The second hole lies 4.243 from the centre at [10, 10] while the radii add up to 4.2: the boxes
// overlap, but the circles don't touch.
it.each<readonly [what: string, Circle, boolean]>([
  ["apart from all others", [15, 15, 1], true],
  ["close to another", [13, 13, 1.2], true],
  ["across another", [13, 10, 3], false],
  ["inside another", [50, 50, 1], false],
  ["across the rim", [0, 55, 1], false],
  ["outside the rim", [150, 55, 1], false],
])("checks a plate with a hundred holes and one %s", (_what, hole, isValid) => {
  const face = perforated([...GRID, hole]);
  expect(isValidShape(oc, face)).toBe(isValid);
  const solid = new oc.BRepPrimAPI_MakePrism(face, new oc.gp_Vec(0, 0, 5), false, true).Shape();
  expect(isValidShape(oc, solid)).toBe(isValid);
  // The answer found in parts must agree with the library's own for the whole solid.
  expect(isValidShape(oc, solid)).toBe(new oc.BRepCheck_Analyzer(solid, true, false, false).IsValid());
});

it("sees that a face is missing, or turned inside out, beside hundreds of holes", () => {
  const solid = new oc.BRepPrimAPI_MakePrism(perforated(GRID), new oc.gp_Vec(0, 0, 5), false, true).Shape();
  // Faces that are handed back unchanged still share their edges, so only the changed one breaks
  // the skin.
  const rebuilt = (change: (face: TopoDS_Shape, index: number) => readonly TopoDS_Shape[]): TopoDS_Shape => {
    const [builder, shell, whole] = [new oc.TopoDS_Builder(), new oc.TopoDS_Shell(), new oc.TopoDS_Solid()];
    builder.MakeShell(shell);
    for (const [index, face] of facesOf(oc, solid).entries())
      for (const part of change(face, index)) builder.Add(shell, part);
    shell.Closed(true);
    builder.MakeSolid(whole);
    builder.Add(whole, shell);
    return whole;
  };
  expect(
    isValidShape(
      oc,
      rebuilt((face) => [face]),
    ),
  ).toBe(true);
  expect(
    isValidShape(
      oc,
      rebuilt((face, index) => (index === 1 ? [] : [face])),
    ),
  ).toBe(false);
  // The reversed face runs along its edges in the same sense as its neighbours, though no edge
  // lacks a face.
  expect(
    isValidShape(
      oc,
      rebuilt((face, index) => [index === 1 ? face.Reversed() : face]),
    ),
  ).toBe(false);
});

it("passes a block with two round cavities, of which one was drawn from above", () => {
  const { box, cut, cylinder } = solidMaker(oc);
  const cavities = [cylinder(1.75, 0.8, [-10, 6, 1.6]), cylinder(1.75, 0.8, [10, 21, 2.4], [0, 0, -1])];
  const block = cut(box([60, 40, 4], [-30, 0, 0]), ...cavities);
  expect(isValidShape(oc, block)).toBe(true);
  const [builder, outside] = [new oc.TopoDS_Builder(), new oc.TopoDS_Solid()];
  builder.MakeSolid(outside);
  for (const [index, shell] of [...explore(oc, block, "TopAbs_SHELL")].entries()) {
    const step = new oc.gp_Trsf();
    // The first shell stays, and the others move by 100 mm, more than the block's length of 60, so
    // the cavities end up outside it.
    step.SetTranslation(new oc.gp_Vec(index === 0 ? 0 : 100, 0, 0));
    builder.Add(outside, shell.Moved(new oc.TopLoc_Location(step), false));
  }
  expect(isValidShape(oc, outside)).toBe(false);
});
