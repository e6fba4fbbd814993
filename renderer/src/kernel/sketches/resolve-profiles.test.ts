/*
 * Runs resolveProfiles on small models and checks which regions or faces it picks, how it numbers
 * them and how it names their edges. For sketches, modelWith first evaluates a sketch step, which
 * fills the state that the resolving reads; circles at x = 0, 10 and 20 let a rounded center tell
 * which region was found. The last test takes a face of a solid body instead, with no sketch
 * involved.
 */
import { describe, expect, it } from "vitest";

import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import type { RegionMemoryEntry } from "#foundation/model/sketch/sketch.ts";
import { pointOnEdgeAt } from "#kernel/library/geometry/edge-geometry.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { circle, line, writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { evaluateSketchFeature } from "./evaluate-sketch.ts";
import { resolveProfiles } from "./resolve-profiles.ts";

/**
 * Evaluates the sketch as step "s" and returns the model together with a resolve function bound to
 * it. The evaluation has to come first, since resolving looks the step up in the same state.
 */
function modelWith(sketch: WrittenSketch, regionMemory: readonly RegionMemoryEntry[] = []) {
  const model = emptyModel();
  const { state, context } = model;
  const plane = { kind: "plane", plane: "XY", offset: 0 } as const;
  const step = { ...writtenSketch(sketch), id: "s", name: "Sketch 1", kind: "sketch", suppressed: false } as const;
  evaluateSketchFeature({ ...step, plane, regionMemory }, state, context);
  // Without an argument the regions property is left out altogether, which asks for all regions of
  // the sketch; with a list, only the listed ones are resolved.
  const resolve = (regions?: readonly string[]) =>
    resolveProfiles(context, state, { kind: "sketch", featureId: "s", ...(regions && { regions }) });
  return { ...model, resolve };
}

/**
 * An entry without n stands for a region that is remembered but has no lasting number.
 */
const remembered = (key: string, n?: number): RegionMemoryEntry => ({
  key,
  sample: [0, 0],
  area: 1,
  box: [0, 0, 0, 0],
  ...(n !== undefined && { n }),
});

describe("the profiles of a sketch", () => {
  const points = { m: [0, 0], n: [10, 0], o: [20, 0] } as const;

  it("keep their lasting numbers when one of them goes", () => {
    const left = { points, curves: { c1: circle("m"), c3: circle("o"), c4: circle("n") } };
    const { resolve } = modelWith(left, [
      remembered("c1", 0),
      remembered("c2", 1),
      remembered("c3", 2),
      remembered("c4"),
    ]);
    // c1 and c3 keep 0 and 2 although c2 is gone. c4 has no number of its own, and its place, 2,
    // is taken by c3, so it gets 3.
    expect(resolve().map(({ profileIndex, center }) => [profileIndex, Math.round(center[0])])).toEqual([
      [0, 0],
      [2, 20],
      [3, 10],
    ]);
    // Once a step lists its regions, the place in that list is the index and the lasting numbers
    // play no part: c3 comes first and gets 0.
    expect(resolve(["c3", "c1"]).map(({ profileIndex, center }) => [profileIndex, Math.round(center[0])])).toEqual([
      [0, 20],
      [1, 0],
    ]);
  });

  it("keep their places in a step's list when one of them was deleted", () => {
    const { resolve, warnings } = modelWith({ points, curves: { c1: circle("m"), c2: circle("n") } });
    // The "#" marks a deleted region. It yields no profile but still takes up index 0, so c2 stays
    // at 1 and the names of its swept faces do not shift.
    expect(resolve(["#", "c2"]).map(({ profileIndex, center }) => [profileIndex, center[0]])).toEqual([[1, 10]]);
    expect(warnings).toEqual([]);
    // With nothing but deleted entries there is nothing left to sweep, so this is an error and not
    // an empty result.
    expect(() => resolve(["#"])).toThrow('Missing reference: profile "#" of "Sketch 1"');
  });

  it("are found again one by one when they were redrawn", () => {
    const { resolve, warnings } = modelWith({ points, curves: { c1: circle("m"), c9: circle("n") } });
    // c1 still exists and is reserved before any search, although it is listed second. The missing
    // c2 can therefore only be matched with c9, at x = 10.
    expect(resolve(["c2", "c1"]).map(({ center }) => Math.round(center[0]))).toEqual([10, 0]);
    expect(warnings).toEqual([expect.stringContaining('Profile "c2" of "Sketch 1" was redrawn')]);
    // With c1 and c9 both taken, no region remains for c3.
    expect(() => resolve(["c2", "c1", "c3"])).toThrow('Missing reference: profile "c3" of "Sketch 1"');
  });

  it("name their edges after the pieces of the curves", () => {
    // The lines ef and fa close a triangle below the square, which meets the side ab at e = (4, 0)
    // and splits it in two.
    const { resolve } = modelWith({
      points: { a: [0, 0], b: [8, 0], c: [8, 8], d: [0, 8], e: [4, 0], f: [4, -5], m: [4, 4] },
      curves: {
        ab: line("a", "b"),
        bc: line("b", "c"),
        cd: line("c", "d"),
        da: line("d", "a"),
        ef: line("e", "f"),
        fa: line("f", "a"),
        hole: circle("m"),
      },
    });
    const segments = resolve(["ab+bc+cd+da"])[0]?.segments ?? [];
    const named = segments.map(({ segment, midpoint }) => `${segment} ${midpoint.map(Math.round).join(" ")}`);
    // The halves of ab have their midpoints at x = 2 and x = 6 and carry a suffix, while undivided
    // curves go by their plain id. The hole belongs to the same face, so its edge is named too.
    // Sorting keeps the order of the edges out of the test.
    expect(named.toSorted()).toEqual(["ab~0 2 0 0", "ab~1 6 0 0", "bc 8 4 0", "cd 4 8 0", "da 0 4 0", "hole 3 4 0"]);
  });

  // The tiny circle has an area of π × 0.05² ≈ 0.0079, the figure in the message; the huge one,
  // with a radius of 9e15, is far above the upper limit of 1e16.
  it.each<[name: string, curves: NonNullable<WrittenSketch["curves"]>, featureId: string, message: string]>([
    ["no sketch", {}, "other", 'Missing reference: sketch "other"'],
    ["nothing closed", { l: line("m", "n") }, "s", '"Sketch 1" has no closed profile'],
    ["a tiny one", { c: circle("m", 0.05) }, "s", "Sketch profile is too small (0.0079 mm²)"],
    ["one without end", { c: circle("m", 9e15) }, "s", "Sketch profile is too large"],
  ])("are refused with %s", (_name, curves, featureId, message) => {
    const { state, context } = modelWith({ points, curves });
    const profile: ExtrudeProfile = { kind: "sketch", featureId };
    expect(() => resolveProfiles(context, state, profile)).toThrow(message);
  });
});

it("sweeps a copy of a body's face, whose edges count in the order of their keys", () => {
  const model = emptyModel();
  const { state, context } = model;
  const { box, cut, cylinder } = solidMaker(context.oc);
  // The cylinder starts at z = -5 and is 20 long, so it passes right through the block of height
  // 10 and leaves a round edge on its top face.
  const block = addBlock(model, cut(box([40, 30, 10]), cylinder(5, 20, [10, 10, -5])));
  const signature = { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 1 } as const;
  const profileOn = (key: string) =>
    resolveProfiles(context, state, { kind: "face", face: { bodyId: block.id, key, signature } });

  const [profile] = profileOn("top");
  const segments = profile?.segments ?? [];
  // Segments are numbers written as text and come in the order of the body's topology, so they are
  // sorted by value before the comparison.
  const edges = segments.toSorted((a, b) => Number(a.segment) - Number(b.segment));
  // back|top, front|top, left|top, right|top and round|top
  expect(edges.map(({ edge }) => pointOnEdgeAt(context.oc, edge, 0.5).map(Math.round))).toEqual([
    [20, 30, 10],
    [20, 0, 10],
    [0, 15, 10],
    [40, 15, 10],
    [5, 10, 10],
  ]);
  // The profile must be a copy: the body's topology does not find it among its own faces.
  expect(profile && context.topologyOf(block.shape).faceIndexOf(profile.face)).toBe(-1);
  expect(() => profileOn("round")).toThrow("A profile face must be planar");
});
