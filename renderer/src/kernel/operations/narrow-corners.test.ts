/*
 * Checks that holes drilled near corners with too wide a tolerance really remove their material.
 * The first case gets its body from a fillet, the second writes a wide tolerance into a box by
 * hand and mends it with narrowCorners; both compare volumes before and after drilling.
 */
import { expect, it } from "vitest";

import { quickVolumeOf } from "#kernel/library/geometry/quick-volume.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { booleanWithHistory } from "./boolean.ts";
import { filletOrChamferWithHistory } from "./fillet-chamfer.ts";
import { narrowCorners } from "./narrow-corners.ts";

it("lets a cut beside a rounded hole through that touches the walls of its recess", async () => {
  const oc = await loadKernelLibrary();
  const { box, cut, cylinder } = solidMaker(oc);
  // The recess spans y from -8 to 8 and its floor is at z = 1, so a hole of radius 8 just touches
  // two of its walls.
  const recessed = cut(box([40, 32, 3], [-20, -16, 0]), box([22, 16, 2], [-11, -8, 1]));
  // The walls keep the lines in which the hole touches them, as on bodies with slanted cones.
  const { shape: plate } = booleanWithHistory(oc, "cut", recessed, cylinder(8, 3), { simplify: false });
  const rim = edgesOf(oc, plate).filter((edge) => {
    const curve = new oc.BRepAdaptor_Curve(edge);
    return curve.GetType() === "GeomAbs_Circle" && Math.abs(curve.Value(curve.FirstParameter()).Z() - 1) < 1e-6;
  });
  const { shape } = filletOrChamferWithHistory(oc, "fillet", plate, rim, 0.5);
  const drilled = cut(shape, cylinder(1.5, 3, [0, -12, 0]));
  // The drill spans y from -13.5 to -10.5, outside the recess, so it passes through the full
  // thickness of 3.
  expect(quickVolumeOf(oc, shape) - quickVolumeOf(oc, drilled)).toBeCloseTo(Math.PI * 1.5 ** 2 * 3, 2);
});

it("lets a box be drilled whose corner reaches over it", async () => {
  const oc = await loadKernelLibrary();
  const { box, cut, cylinder } = solidMaker(oc);
  const text = oc.BRepToolsWrapper.Write(box([20, 20, 20]));
  // The tolerance of the first corner.
  const shape = oc.BRepToolsWrapper.Read(text.replace(/(?<=^Ve\n)\S+$/mu, "10.9"));
  const drilled = (solid: TopoDS_Shape): number =>
    quickVolumeOf(oc, solid) - quickVolumeOf(oc, cut(solid, cylinder(2, 20, [10, 5, 0])));
  const history = { modified: () => [], generated: () => [], isDeleted: () => false, free() {} };
  const mended = narrowCorners(oc, { shape, history });
  // The wall of the hole comes within 9.18 of the nearest upright edges, less than the 10.9 set
  // above. Without mending, the cut removes nothing, which proves that the case needs
  // narrowCorners.
  expect(drilled(shape)).toBe(0);
  expect(drilled(mended.shape)).toBeCloseTo(Math.PI * 2 ** 2 * 20, 2);
});
