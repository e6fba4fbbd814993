/*
 * Checks repairImportedParts on real shapes: which parts it replaces, how often it calls the
 * library, and what repairReportLines says about it. A box turned inside out by Reversed stands
 * for a part that can be healed, a solid without one face for one that can't. All tests share one
 * context, so whatever they replace in it has to be put back.
 */
import { expect, it, vi } from "vitest";

import { FullLibrary } from "#kernel/full-library/client.ts";
import { compoundOf, facesOf } from "#kernel/library/shapes.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { repairImportedParts, repairReportLines } from "./repair-parts.ts";

const { context } = emptyModel();
const { oc } = context;

const box = () => new oc.BRepPrimAPI_MakeBox(1, 2, 3).Shape();

/** A solid that lacks a face. */
function openSolid() {
  const [shell, builder] = [new oc.TopoDS_Shell(), new oc.TopoDS_Builder()];
  builder.MakeShell(shell);
  for (const face of facesOf(oc, box()).slice(0, 5)) builder.Add(shell, face.Reversed());
  const maker = new oc.BRepBuilderAPI_MakeSolid();
  maker.Add(shell);
  return maker.Solid();
}

// The second sound part is five faces without a solid, which passes as a surface body. A reversed
// box measures a negative volume, so +6 shows that it was turned back. Of six names the report
// quotes four and counts the other two.
it("heals what it can, and leaves sound solids and surface bodies as they are", async () => {
  const sound = [box(), compoundOf(oc, facesOf(oc, box()).slice(1))].map((shape) => ({ shape, name: "Sound" }));
  const insideOut = ["A", "B", "C", "D", "E", "F"].map((name) => ({ shape: box().Reversed(), name }));
  const { parts, report } = await repairImportedParts(context, [...sound, ...insideOut]);

  expect(sound.map((part, index) => part === parts[index])).toEqual([true, true]);
  expect(parts.slice(2).map(({ shape }) => context.volumeOf(shape))).toEqual(insideOut.map(() => expect.closeTo(6)));
  expect(repairReportLines(report)).toEqual([
    'Repaired 6 imported parts with ShapeFix ("A", "B", "C", "D" and 2 more): they were not a valid B-rep as read',
  ]);
});

// The same object must come back: a result without a solid is refused when the part as read had
// one.
it("doesn't call a solid repaired that has become a surface body", async () => {
  const part = { shape: openSolid(), name: "Open" };
  const { parts, report } = await repairImportedParts(context, [part]);
  expect([parts[0] === part, ...repairReportLines(report)]).toEqual([
    true,
    '1 imported part is still not a valid B-rep after ShapeFix ("Open"); it may not boolean, export or print correctly',
  ]);
});

// The second screw is the healed first one, moved by the motion between the two as read, so the
// library runs once for both.
it("heals a part once, however often and wherever an assembly uses it", async () => {
  const attempts = vi.spyOn(context.fullLibrary, "run");
  const quarterTurn = new oc.gp_Trsf();
  quarterTurn.SetRotation(new oc.gp_Ax1(new oc.gp_Pnt(10, 5, 0), new oc.gp_Dir(0, 0, 1)), Math.PI / 2);
  const place = new oc.TopLoc_Location(quarterTurn);
  const shape = box().Reversed().Moved(place, false);
  const screws = [shape, shape.Moved(place, false)].map((used) => ({ shape: used, name: "Screw" }));
  const { parts, report } = await repairImportedParts(context, screws);
  expect([attempts.mock.calls.length, report.repaired]).toEqual([1, ["Screw", "Screw"]]);
  expect(parts.map((part) => context.volumeOf(part.shape))).toEqual([expect.closeTo(6), expect.closeTo(6)]);
  // The turn about (10, 5) takes (x, y) to (15 - y, x - 5). The box from (0, 0) to (1, 2) thus
  // lands on 13 to 15 by -5 to -4, and the second turn takes that to 19 to 20 by 8 to 10.
  const places = parts.map((part) => context.boundsOf(part.shape).map(([x, y]) => [Math.round(x), Math.round(y)]));
  expect(places).toEqual([
    [
      [13, -5],
      [15, -4],
    ],
    [
      [19, 8],
      [20, 10],
    ],
  ]);
  attempts.mockRestore();
});

// Each look at the clock finds 30 s gone by, yet the third part is still healed: the limit counts
// calls of the library, not time.
it("heals a part on a busy machine, however long others took that can't be healed", async () => {
  let now = 0;
  const clock = vi.spyOn(performance, "now").mockImplementation(() => (now += 30_000));
  const parts = [openSolid(), openSolid(), box().Reversed()].map((shape, index) => ({ shape, name: `${index}` }));
  const { report } = await repairImportedParts(context, parts);
  clock.mockRestore();
  expect(report).toMatchObject({ repaired: ["2"], invalid: ["0", "1"] });
});

// Even a crashed attempt is charged just a quarter of the limit, so the limit would allow a second
// one. It is the list of shapes beyond repair that prevents it.
it("tries a part that can't be healed only once, however often it is used", async () => {
  const fullLibrary = new FullLibrary(() => {
    throw new Error("no thread");
  });
  const attempts = vi.spyOn(fullLibrary, "run");
  const shape = box().Reversed();
  const bolts = ["A", "B"].map((name) => ({ shape, name }));
  const { report } = await repairImportedParts({ ...context, fullLibrary }, bolts);
  expect([attempts.mock.calls.length, report.invalid]).toEqual([1, ["A", "B"]]);
});

// Without a library no attempt is made, so the line must not say "still" or "after ShapeFix".
it("says so when there is nothing to repair with", async () => {
  const plain = { ...context, fullLibrary: new FullLibrary() };
  const { report } = await repairImportedParts(plain, [{ shape: box().Reversed(), name: "A" }]);
  expect(repairReportLines(report)).toEqual([
    '1 imported part is not a valid B-rep ("A"); this CAD kernel build has no ShapeFix to repair it',
  ]);
});
