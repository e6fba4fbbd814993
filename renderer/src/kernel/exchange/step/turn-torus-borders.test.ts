/*
 * Checks on written files that the faces beside an edge run along it in opposite ways. A solid
 * goes through writeStep to text, and edgesIn reads the steps of each face border back from it.
 * The second test spoils one step by hand and expects turnTorusBorders to restore the text
 * exactly.
 */
import { expect, it } from "vitest";

import { scanStepFile } from "#foundation/formats/step/scan-step-file.ts";
import { isTrue, recordsOfType, refOf, refsOf, valuesIn } from "#foundation/formats/step/step-record.ts";
import { withArena } from "#kernel/library/arena.ts";
import { make, model, rounded } from "#test/support/kernel/hollowed-solids.ts";

import { turnTorusBorders } from "./turn-torus-borders.ts";
import { writeStep } from "./write-step.ts";

/**
 * The limit of 5 lets in the foot circle of radius 4, but not the disc's rim of radius 20, which
 * is also at z 5.
 */
const boss = rounded(
  make.fuse(make.cylinder(20, 5), make.cylinder(4, 20, [0, 0, 5])),
  3,
  ({ curve, midpoint: [x, , z] }) => curve === "circle" && z === 5 && Math.abs(x) < 5,
);
/**
 * The wall at x 5 cuts the rounding, which reaches out to 4 + 3 = 7, but misses its upper circle
 * of radius 4, so that stays a ring.
 */
const besideSlot = make.cut(boss, make.box([20, 40, 4], [5, -20, 4]));

const textOf = (shape: typeof boss): string =>
  new TextDecoder().decode(withArena(() => writeStep(model, [{ id: "a", name: "", color: "", shape }], {})));

function edgesIn(text: string) {
  const wanted = ["FACE_BOUND", "FACE_OUTER_BOUND", "EDGE_LOOP", "ORIENTED_EDGE", "EDGE_CURVE"];
  const { records } = scanStepFile(text, new Set(wanted));
  const valuesOf = valuesIn(records);
  return [...recordsOfType(records.values(), ["FACE_BOUND", "FACE_OUTER_BOUND"])].flatMap(({ values }) => {
    const steps = refsOf(valuesOf(refOf(values[1]), ["EDGE_LOOP"])?.[1]);
    return steps.map((id) => {
      const [, , , edge, isForward] = valuesOf(id, ["ORIENTED_EDGE"]) ?? [];
      const [, start, end] = valuesOf(refOf(edge), ["EDGE_CURVE"]) ?? [];
      // Two reversals cancel out: a .F. step in a .F. border counts as forward.
      const way = isTrue(isForward) === isTrue(values[2]);
      return { id, edge: refOf(edge), way, isRing: refOf(start) === refOf(end), ofBorder: steps.length };
    });
  });
}

it("has faces run along each edge once each way at the rounded foot of a boss", () => {
  const sides = edgesIn(textOf(boss)).map(({ edge, way }) => `#${edge} ${way}`);
  expect(new Set(sides).size).toBe(sides.length);
});

it("turns a ring that runs the wrong way within a longer border", () => {
  const text = textOf(besideSlot);
  // Uncut, the border has four steps: two rings, and the seam twice.
  const ring = edgesIn(text).find(({ isRing, ofBorder }) => isRing && ofBorder > 4);
  const wrong = text.replace(new RegExp(`(?<=^#${ring?.id} = ORIENTED_EDGE.*)\\.[TF]\\.`, "mu"), (way) =>
    way === ".T." ? ".F." : ".T.",
  );
  // Had no ring been found, nothing would be spoiled and the next check would prove nothing.
  expect(wrong).not.toBe(text);
  expect(turnTorusBorders(wrong)).toBe(text);
});
