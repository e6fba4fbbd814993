/*
 * Runs fillets with even bends, set back corners and chord widths on small solids and checks the
 * finished bodies by the keys, areas, volumes and normals of their faces. Most cases compare a
 * refined fillet with a plain one on the same edges; the others measure a strip's width or the
 * bend of a corner patch, or expect a failure with its exact message.
 */
import { expect, it } from "vitest";

import { vecAdd, vecCross, vecDistance, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { faceNormalAt } from "#kernel/library/geometry/face-normals.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { blendBlock, box, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

/**
 * The three edges that meet in one corner of the block, so that rounding them leaves a corner face
 * between three strips.
 */
const CORNER = ["front|top", "right|top", "front|right"];
const ROUNDED = [0, 1, 2].map((position) => `f:round:${position}`);

/** A slab that a leaning tower stands on, so that the angle between them changes all the way. */
const tower: MakeSolid = (make) =>
  make.cut(
    make.fuse(make.box([40, 40, 10]), make.cylinder(6, 30, [20, 20, 5], [0, 0.5, 1])),
    make.box([40, 60, 60], [20, -10, -10]),
  );

/** One end of its front leans, the other one is hollow. */
const wedge: MakeSolid = (make) => {
  // The right side leans outwards by 6 over 20, so the front meets it at about 107°. The cylinder
  // takes away the corner at the origin, so the front edge starts on a hollow wall at x = 3.
  const outline = [
    [0, 0],
    [20, 0],
    [26, 20],
    [0, 20],
  ] as const;
  return make.cut(make.prism(outline, 10), make.cylinder(3, 20, [0, 0, -5]));
};

it.each<[string, BlendFields]>([
  ["with a round section", { kind: "fillet", sizeMode: "chord" }],
  ["that bends evenly", { kind: "fillet", sizeMode: "chord", continuity: "g2" }],
])("a fillet %s has the same width wherever it runs", async (_case, fields) => {
  // The model is made here rather than inside blendBlock, because the test needs its context
  // afterwards to look into the body.
  const model = emptyModel();
  const { body } = await blendBlock(tower, ["round|top#1"], fields, model);
  const { oc, edgeKeysOf, topologyOf } = model.context;
  // Keys and edges share one order, so the position of a key is the index of its edge. A missing
  // key gives -1 and so no edge, and the error then lists the keys there are.
  const keys = edgeKeysOf(body);
  const [onSlab, onTower] = ["f:round:0|top#1", "f:round:0|round"].map(
    (key) => topologyOf(body.shape).edges[keys.indexOf(key)],
  );
  if (!onSlab || !onTower) throw new Error(keys.join(" "));
  const widths = sampleEdges(oc, [onSlab]).map((point) => pointToShapeDistance(oc, point, onTower));
  // The shortest way is a little shorter than the way square to the edge.
  expect(Math.min(...widths)).toBeGreaterThan(1.93);
  // The upper bound leaves room for rounding errors only, whereas the lower one allows for the
  // slant.
  expect(Math.max(...widths)).toBeLessThan(2.0001);
});

it.each<[string, MakeSolid, readonly string[], BlendFields, blended: readonly string[]]>([
  ["bends evenly at a corner", box, CORNER, { kind: "fillet", continuity: "g2" }, ["f:new", ...ROUNDED]],
  ["stops before a corner", box, CORNER, { kind: "fillet", corner: "setback" }, ["f:new", ...ROUNDED]],
  ["has no corner to stop before", box, ["front|top"], { kind: "fillet", corner: "setback" }, ["f:round:0"]],
  [
    "bends evenly where two meet",
    box,
    ["front|top", "right|top"],
    { kind: "fillet", continuity: "g2" },
    ["f:round:0", "f:round:1"],
  ],
  [
    "bends evenly round a whole rim",
    (make) => make.cylinder(8, 10),
    ["round|top"],
    { kind: "fillet", continuity: "g2" },
    ["f:round:0"],
  ],
  [
    "bends evenly from a slanted end to a round one",
    wedge,
    ["front|top"],
    { kind: "fillet", continuity: "g2" },
    ["f:round:0"],
  ],
  [
    "bends evenly on a hollow body in two parts",
    (make) => make.cut(box(make), make.box([20, 2, 10], [0, 20, 0]), make.ball(3, [10, 10, 5])),
    ["front#1|top#1"],
    { kind: "fillet", continuity: "g2" },
    ["f:round:0"],
  ],
])("a fillet %s", async (_case, make, edges, fields, blended) => {
  // Keys with the prefix of the feature are the faces it made: one for each strip, and f:new for a
  // corner patch where there is one.
  const refined = await blendBlock(make, edges, fields);
  expect(refined.keys.filter((key) => key.startsWith("f:"))).toEqual(blended);
  // The borders stay where the plain fillet has them, and what lies between changes little.
  const plain = await blendBlock(make, edges, { kind: "fillet" });
  // The count makes sure that no face outside the fillet is new or renamed; otherwise the filter
  // would quietly drop it from the comparison.
  const untouched = refined.keys.filter((key) => !key.startsWith("f:") && plain.areaOf(key) !== undefined);
  expect(untouched).toHaveLength(refined.keys.length - blended.length);
  // A precision of -0.5 allows a difference of about 1.58 in area, half of 10 to the power 0.5.
  // Comparing pairs makes a failure name its face.
  for (const key of untouched)
    expect([key, refined.areaOf(key)]).toEqual([key, expect.closeTo(plain.areaOf(key) ?? 0, -0.5)]);
  // A refined fillet may take off up to a fifth less than the plain one, but practically no more.
  expect(refined.removed / plain.removed).toBeGreaterThan(0.8);
  expect(refined.removed / plain.removed).toBeLessThan(1.0001);
});

it.each<[string, readonly string[], BlendFields, message: string]>([
  [
    "a corner that takes up the whole edge",
    CORNER,
    { kind: "fillet", corner: "setback", setback: 9 },
    "Setback corners: the setback is longer than the rounded edge",
  ],
  [
    "corners that leave no edge between them",
    [],
    { kind: "fillet", corner: "setback", rules: [{ kind: "convex", bodyId: "body:block" }] },
    "Setback corners: the setback is longer than the fillet beside the corner",
  ],
])("refuses %s", async (_case, edges, fields, message) => {
  // The failure has to point at the body as a whole, without naming an edge.
  const refs = { bodyId: "body:block", edgeKeys: [] };
  await expect(blendBlock(box, edges, fields)).rejects.toThrow(expect.objectContaining({ message, refs }));
});

const EVEN_SETBACK = { kind: "fillet", corner: "setback", continuity: "g2" } as const;

/**
 * The front and the right side meet at about 66° here, sharper than in the square case.
 */
const slanted: MakeSolid = (make) =>
  make.prism(
    [
      [0, 0],
      [30, 0],
      [21, 20],
      [0, 20],
    ],
    15,
  );

// A patch that only leaves the face smoothly bends there by 0.1 / mm and more.
it.each<[string, MakeSolid, mostBend: number]>([
  ["square", box, 0.01],
  ["slanted", slanted, 0.04],
])(
  "a set back %s corner leaves a flat face unbent, as its fillets do",
  async (_case, make, mostBend) => {
    const model = emptyModel();
    const { oc, topologyOf, edgeKeysOf } = model.context;
    const { body, keys } = await blendBlock(make, CORNER, EVEN_SETBACK, model);
    expect(keys.filter((key) => key.startsWith("f:"))).toEqual(["f:new", ...ROUNDED]);
    const { faces, edgeGeoms } = topologyOf(body.shape);
    const patch = faces[body.faces.findIndex(({ key }) => key === "f:new")];
    // The patch meets the top in two straight borders, one towards each of the strips beside it.
    const borders = edgeGeoms.filter((_, edge) => edgeKeysOf(body)[edge]?.startsWith("f:new|top"));
    expect(borders.map(({ length }) => length)).toEqual([expect.closeTo(3, 3), expect.closeTo(3, 3)]);
    for (const { midpoint, direction } of borders) {
      // The step lies in the plane of the top, square to the border, and leads 0.05 to either side
      // of it. The zero vector only stands in until the check below throws for a border without a
      // direction.
      const step = vecScale(vecCross(direction ?? [0, 0, 0], [0, 0, 1]), 0.05);
      const [here, there] = [vecAdd(midpoint, step), vecSub(midpoint, step)].map(
        (point) => patch && faceNormalAt(oc, patch, point),
      );
      if (!direction || !here || !there) throw new Error("No normals beside a straight border");
      // The two points are 0.1 apart, so the change of the unit normal over that distance
      // approximates the bend per millimetre. At a limit of 0.01 the normals may differ by less
      // than 0.001.
      expect(vecDistance(here, there) / 0.1).toBeLessThan(mostBend);
    }
  },
  60_000,
);

// A small radius with a long setback makes both ways of patching miss the limits. The message
// carries the figures of the last attempt, and the pattern accepts only a patch that was built but
// missed, not one that did not converge.
it("refuses an even corner whose patch would show a crease", async () => {
  await expect(
    blendBlock((make) => make.box([30, 30, 30]), CORNER, { ...EVEN_SETBACK, radius: 1, setback: 8 }),
  ).rejects.toThrow(
    /^Fillet failed: the G2 corner patch does not meet its fillets \(\d\.\de-\d mm, \d+\.\d\d°\); try a larger setback$/u,
  );
}, 60_000);
