/*
 * Checks how a recorded key and signature lead back to a face or an edge once the body has other
 * names or another shape. The tables run against one grooved block with keys and aliases of their
 * own, and `outcome` puts the answer or the failure's text into one list with the warnings, so a
 * missing or extra warning fails a case too. Further tests build solids in the same context, or
 * hand records of the block straight to `rebindFaceByGeometry`. The block is made once, while the
 * module loads, and is shared, so a test has to copy what it wants to change.
 */
import { describe, expect, it, vi } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { addBlock, answerOrMessage, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { rebindFaceByGeometry } from "./rebind-by-geometry.ts";
import { resolveFace } from "./resolve-face.ts";

const model = emptyModel();
const { context } = model;
const { box, cut, cylinder } = solidMaker(context.oc);

/**
 * Looked up by the keys that `addBlock` gave. Two faces look left, the outer side at x = 0 and the
 * groove's wall at x = 15; `left#1` is the outer one. Its new key says side 1, while the table
 * asks for side 0 and still expects this face.
 */
const NAMES: ReadonlyMap<string, string> = new Map([
  ["front", "front~0"],
  ["left#1", "step:side:1:line~0"],
]);

/** A groove splits the top in three; the front is the first piece of a line that was cut in two. */
function makeBlock(): BodyRecord {
  // The groove takes x from 10 to 15 above z = 6, and its box sticks out in front, behind and on
  // top, so that no skin is left there. Three faces then look up: the strips from 0 to 10 and from
  // 15 to 40 at z = 10, and the groove's floor at z = 6.
  const { faces, ...body } = addBlock(model, cut(box([40, 20, 10]), box([5, 22, 9], [10, -1, 6])));
  // One entry for each face, in the order of the faces; a face that isn't in `NAMES` keeps its
  // key.
  const names = faces.map(({ key }) => ({
    key: NAMES.get(key) ?? key,
    aliases: key === "bottom" ? ["underside"] : [],
  }));
  return { ...body, faces: context.withKeys(faces, names) };
}

const block = makeBlock();

/**
 * Six decimals hide the noise of the kernel's arithmetic. Adding 0 turns -0 into 0, which
 * `toEqual` tells apart: -1e-9 would otherwise round to -0 and fail against an expected 0.
 */
const rounded = (point: Vec3 | undefined) => point?.map((value) => Math.round(value * 1e6) / 1e6 + 0);

/** What resolving gives, or why it fails, and then the warnings. */
function outcome(resolve: (warn: (message: string) => void) => unknown): readonly unknown[] {
  const warnings: string[] = [];
  // The order matters: the list is filled while `resolve` runs, so spreading the warnings before
  // that call would give none.
  return [answerOrMessage(() => resolve((message) => warnings.push(message))), ...warnings];
}

describe("a reference to a face", () => {
  // The recorded centroids decide between pieces. [20, 10, 10] lies on the strip from 15 to 40,
  // whose middle is 27.5, so that one is kept; 12.5 is 2.5 away from both strips, so neither is.
  // An exact key goes first: `top#1` gives the strip around x = 5 although the recorded point lies
  // on the other. A lone piece is accepted for `bottom#2` at a distance of 0.4, but not of 5.
  it.each<[name: string, key: string, recorded: Partial<FaceRef["signature"]>, result: readonly unknown[]]>([
    ["finds the one with its key", "bottom", {}, [[20, 10, 0]]],
    ["finds a face by a key that was merged into it", "underside", {}, [[20, 10, 0]]],
    ["finds the side along a curve that was divided", "step:side:0:line", {}, [[0, 10, 5]]],
    [
      "keeps the piece at its recorded position",
      "top",
      { centroid: [20, 10, 10] },
      [[27.5, 10, 10], 'Face "top" was split into 3 faces; the piece at its recorded position keeps the reference'],
    ],
    [
      "is refused between two pieces",
      "top",
      { centroid: [12.5, 10, 10] },
      ['Ambiguous reference: face "top" was split into 3 faces — re-select the face on "Block"'],
    ],
    ["finds the piece with its very key", "top#1", { centroid: [20, 10, 10] }, [[5, 10, 10]]],
    ["is content with the piece that is left", "bottom#2", { centroid: [20, 10, 0.4] }, [[20, 10, 0]]],
    [
      "misses a piece that is gone",
      "bottom#2",
      { centroid: [20, 10, 5] },
      ['Missing reference: face "bottom#2" on "Block"'],
    ],
    [
      "finds a face that still looks the same",
      "gone",
      { centroid: [20, 10, 0.1], area: 790 },
      [[20, 10, 0], 'Face reference "gone" was re-bound by geometry'],
    ],
    [
      "takes no face that looks the other way",
      "gone",
      { centroid: [20, 10, 0], area: 800, normal: [0, 0, 1] },
      ['Missing reference: face "gone" on "Block"'],
    ],
  ])("%s", (_name, key, recorded, result) => {
    // Suits none of the faces by shape, since the bottom's area is 800 and not 1. The cases that
    // count on geometry therefore have to override area and centroid, and the others show what the
    // key alone does.
    const signature = { surface: "plane", normal: [0, 0, -1], centroid: [0, 0, 0], area: 1, adjacentFaces: 4 } as const;
    const ref: FaceRef = { bodyId: block.id, key, signature: { ...signature, ...recorded } };
    expect(outcome((warn) => rounded(context.resolveFace(block, ref, warn).geom.centroid))).toEqual(result);
  });

  it("keeps a rim that is as it was, though a post within stands nearer to its middle", () => {
    // The pocket's box has a hole where the post is to stay, at x 22 to 26 and y 8 to 12. The
    // rim's centroid is [20, 10, 10], over the pocket and not on the rim itself: the post begins 2
    // away from it, the rim 6. Going by distance alone would pick the post.
    const pocket = cut(box([30, 12, 6], [5, 4, 5]), box([4, 4, 6], [22, 8, 5]));
    const tray = addBlock(model, cut(box([40, 20, 10]), pocket));
    const tops = tray.faces.filter(({ centroid }) => centroid[2] === 10);
    // By area, largest first: the rim has 800 - 360 = 440, the post 4 × 4 = 16.
    const [rim, post] = tops.toSorted((a, b) => b.area - a.area);
    if (!rim || !post) throw new Error("No rim and post");
    const faces = context.withKeys(
      tray.faces,
      tray.faces.map((face) => ({ key: tops.includes(face) ? `top#${face === rim ? 1 : 2}` : face.key, aliases: [] })),
    );
    // The key has no counter, so it fits both pieces, and the signature holds the rim's own area
    // and centroid to tell them apart.
    const ref: FaceRef = { bodyId: tray.id, key: "top", signature: { ...rim, adjacentFaces: 8 } };
    expect(context.resolveFace({ ...tray, faces }, ref, () => undefined).geom.area).toBe(rim.area);
  });

  it("stays with the floor of a pit that has changed counters with its wall", () => {
    const pitted = addBlock(model, cut(box([40, 20, 10]), cylinder(3, 9, [20, 10, 4])));
    const floor = pitted.faces.find(({ centroid }) => centroid[2] === 4);
    if (!floor) throw new Error("No floor");
    // Names the wall `pit#1` and the floor `pit#2`, the reverse of what the reference below
    // assumes.
    const names = pitted.faces.map((face) => {
      const wall = face.surface === "cylinder" ? "pit#1" : face.key;
      return { key: face === floor ? "pit#2" : wall, aliases: [] };
    });
    const body = { ...pitted, faces: context.withKeys(pitted.faces, names) };
    // The key now belongs to the wall, but the signature is that of the flat floor. An exact key
    // must not win here, since the surface is of another kind.
    const ref: FaceRef = { bodyId: pitted.id, key: "pit#1", signature: { ...floor, adjacentFaces: 1 } };
    const noteMoved = vi.fn<typeof context.noteMoved>();
    expect(resolveFace({ ...context, noteMoved }, body, ref, () => undefined).geom.key).toBe("pit#2");
    // The move has to be noted as well, so that the step can record the floor's present key.
    expect(noteMoved.mock.lastCall).toMatchObject([{ recorded: ref, now: { key: "pit#2" } }]);
  });

  it("is not re-bound when two faces look alike", () => {
    const [face] = block.faces;
    if (!face) throw new Error("No face");
    const signature = { ...face, adjacentFaces: 4 };
    // The answer is a position in the list, so 0 means found, and `undefined` that there was no
    // single best face.
    expect(rebindFaceByGeometry(signature, [face], 40)).toBe(0);
    expect(rebindFaceByGeometry(signature, [face, face], 40)).toBeUndefined();
  });

  it("is re-bound to the face that is just as it was, though another looks much the same", () => {
    const [face] = block.faces;
    if (!face) throw new Error("No face");
    // Larger by 1%, and listed first: an answer of 0 would mean that the first face within
    // tolerance was taken, or that the exact match had no precedence.
    const larger = { ...face, area: 1.01 * face.area };
    expect(rebindFaceByGeometry({ ...face, adjacentFaces: 4 }, [larger, face], 40)).toBe(1);
  });
});

describe("a reference to an edge", () => {
  // `right#1` is the groove's wall at x = 10, which ends at z = 6 and has no edge with the bottom;
  // `right#2` is the outer side at x = 40. So `bottom|right#1` can only be found through its
  // recorded midpoint: [40, 10, -9] still leads to the edge at x = 40, while [10, 10, 0] must not
  // be given that edge in its place.
  it.each<[name: string, key: string, recorded: Partial<EdgeRef["signature"]>, result: readonly unknown[]]>([
    ["finds the edge between its two faces", "back|bottom", {}, [[20, 20, 0]]],
    ["takes the faces in either order", "underside|back", {}, [[20, 20, 0]]],
    ["finds the edge of a side whose curve was divided", "bottom|step:side:0:line", {}, [[0, 10, 0]]],
    ["tells the number of a curve's piece from its own counter", "bottom|front~0", {}, [[20, 0, 0]]],
    [
      "keeps the piece at its recorded position",
      "back|top",
      { midpoint: [20, 20, 10] },
      [[27.5, 20, 10], 'Edge "back|top" now matches 3 edges; the one at its recorded position keeps the reference'],
    ],
    [
      "is refused between two pieces",
      "back|top",
      { midpoint: [12.5, 20, 10] },
      ['Ambiguous reference: edge "back|top" now matches 3 edges — re-select the edge on "Block"'],
    ],
    ["finds the piece with its very key", "back|top#1", { midpoint: [20, 20, 10] }, [[5, 20, 10]]],
    [
      "finds the only edge of the very same faces, however far it has moved",
      "bottom|right#2",
      { midpoint: [30, 10, 0] },
      [[40, 10, 0]],
    ],
    [
      "finds an edge that has moved with its one face, though the other's counter changed",
      "bottom|right#1",
      { midpoint: [40, 10, -9] },
      [[40, 10, 0]],
    ],
    [
      "takes no edge of another piece when its own is gone",
      "bottom|right#1",
      { midpoint: [10, 10, 0] },
      ['Missing reference: edge "bottom|right#1" on "Block"'],
    ],
    [
      "finds an edge that still looks the same, whichever way it runs",
      "gone|back",
      { midpoint: [20, 20, 0.1], length: 41, direction: [-1, 0, 0] },
      [[20, 20, 0], 'Edge reference "gone|back" was re-bound by geometry'],
    ],
    [
      "finds a straight edge that was recorded as a spline",
      "gone|back",
      { curve: "other", midpoint: [20, 20, 0], length: 40, direction: null },
      [[20, 20, 0], 'Edge reference "gone|back" was re-bound by geometry'],
    ],
    ["misses an edge that is gone", "gone|back", {}, ['Missing reference: edge "gone|back" on "Block"']],
  ])("%s", (_name, key, recorded, result) => {
    const signature = { curve: "line", midpoint: [0, 0, 0], length: 1, direction: [1, 0, 0] } as const;
    const ref: EdgeRef = { bodyId: block.id, key, signature: { ...signature, ...recorded } };
    const found = outcome((warn) => {
      const { topology, indices } = context.resolveEdges(block, [ref], warn);
      // Without an index, -1 reads no edge and the outcome is `undefined`, which none of the
      // expected results contains.
      return rounded(topology.edgeGeoms[indices[0] ?? -1]?.midpoint);
    });
    expect(found).toEqual(result);
  });

  it("takes no further piece when one is listed as often as there are pieces", () => {
    const signature = { curve: "line", midpoint: [20, 20, 10], length: 25, direction: [1, 0, 0] } as const;
    // `back|top` fits three edges, so three entries could pass for a list of all the pieces. They
    // are one edge repeated, and must stay one index with nothing in `further`.
    const ref: EdgeRef = { bodyId: block.id, key: "back|top", signature };
    const { indices, further } = context.resolveEdges(block, [ref, ref, ref], () => {});
    expect([new Set(indices).size, further]).toEqual([1, []]);
  });

  it("is refused on another body", () => {
    const signature = { curve: "line", midpoint: [0, 0, 0], length: 1, direction: null } as const;
    expect(() => context.resolveEdges(block, [{ bodyId: "body:other", key: "", signature }], () => {})).toThrow(
      "All edges of one feature must belong to the same body",
    );
  });
});
