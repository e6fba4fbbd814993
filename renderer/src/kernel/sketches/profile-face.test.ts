/*
 * Builds planar faces from sketch regions with the real kernel library and measures the result.
 * Each case writes a small sketch, picks one of its regions by key and lays it on a plane, XY
 * unless the case names another. The face must then have the expected number of edges, be valid,
 * cover the region's area and point along the normal of the plane. A last test looks at the curve
 * behind a fit spline instead of at the face.
 */
import { expect, it } from "vitest";

import { vecDot } from "#foundation/basics/math/vec3.ts";
import { reverseCurve } from "#foundation/geometry/curves/sub-curve.ts";
import type { ProfileLoop, SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { frameFromNormal, principalPlaneFrame, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { withArena } from "#kernel/library/arena.ts";
import { faceArea, faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { buildProfileFace } from "./profile-face.ts";

const oc = await loadKernelLibrary();

const SQUARE: WrittenSketch = {
  points: { a: [0, 0], b: [10, 0], c: [10, 10], d: [0, 10], m: [5, 5], n: [3, 3] },
  curves: {
    ab: { kind: "line", a: "a", b: "b" },
    bc: { kind: "line", a: "b", b: "c" },
    cd: { kind: "line", a: "c", b: "d" },
    da: { kind: "line", a: "d", b: "a" },
  },
};
/**
 * Neither hole touches a side or the other hole, so the region has 4 + 1 + 1 = 6 edges. The
 * ellipse reaches 0.5 towards its major point and 1 towards its minor one, so its major axis is
 * the shorter.
 */
const HOLES: WrittenSketch = {
  points: { ...SQUARE.points, p: [7, 2], q: [7.5, 2], r: [7, 3] },
  curves: {
    ...SQUARE.curves,
    hole: { kind: "circle", center: "m", radius: 1.5 },
    slot: { kind: "ellipse", center: "p", major: "q", minor: "r" },
  },
};

/** A loop of curves that meet no others, travelled the other way. */
const backward = ({ pieces, area }: ProfileLoop): ProfileLoop => ({
  area: -area,
  pieces: pieces.toReversed().map(({ entityId, curve }) => ({ entityId, curve: reverseCurve(curve) })),
});

const XY = principalPlaneFrame("XY", 0);

/**
 * Throws on an unknown key, so that a mistyped one shows up by name and not as a failure inside
 * the builder.
 */
function regionOf(sketch: WrittenSketch, key: string): SketchProfile {
  const region = sketchProfiles(writtenSketch(sketch)).find((profile) => profile.key === key);
  if (!region) throw new Error(`No region ${key}`);
  return region;
}

// Edge counts follow from where curves meet. The circle that touches ab at (5, 0) cuts that side
// in two and itself takes two edges: 5 + 2 = 7. With two holes, the lines between them are bridges
// and add no edge: da is cut at (0, 5), which makes 5 sides, and each circle gives two, so 9.
it.each<{ name: string; sketch: WrittenSketch; key: string; edges: number; frame?: PlaneFrame; turned?: boolean }>([
  { name: "a square with a round and an elliptic hole", sketch: HOLES, key: "ab+bc+cd+da", edges: 6 },
  { name: "holes that run the other way", sketch: HOLES, key: "ab+bc+cd+da", edges: 6, turned: true },
  {
    name: "on left-handed axes",
    sketch: HOLES,
    key: "ab+bc+cd+da",
    edges: 6,
    frame: principalPlaneFrame("XZ", 3),
  },
  {
    name: "on a tilted plane",
    sketch: HOLES,
    key: "ab+bc+cd+da",
    edges: 6,
    frame: frameFromNormal([1, -2, 3], [5, 5, 5]),
  },
  {
    name: "a hole that touches the edge",
    sketch: {
      points: { ...SQUARE.points, o: [5, 2] },
      curves: { ...SQUARE.curves, hole: { kind: "circle", center: "o", radius: 2 } },
    },
    key: "ab+bc+cd+da+hole",
    edges: 7,
  },
  {
    name: "two holes, with lines from one to the other and to the edge",
    sketch: {
      points: { ...SQUARE.points, o: [8, 5], s: [0, 5], t: [3.5, 5], u: [6.5, 5], w: [7, 5] },
      curves: {
        ...SQUARE.curves,
        hole: { kind: "circle", center: "m", radius: 1.5 },
        other: { kind: "circle", center: "o", radius: 1 },
        in: { kind: "line", a: "s", b: "t" },
        on: { kind: "line", a: "u", b: "w" },
      },
    },
    key: "ab+bc+cd+da+hole+in+on+other",
    edges: 9,
  },
  { name: "a full circle in one edge", sketch: HOLES, key: "hole", edges: 1 },
  {
    name: "a full circle in two edges when a line touches it",
    sketch: {
      points: { m: [0, 0], a: [3, 4], b: [6, 8] },
      curves: { c: { kind: "circle", center: "m", radius: 5 }, l: { kind: "line", a: "a", b: "b" } },
    },
    key: "c",
    edges: 2,
  },
  {
    name: "part of an ellipse whose chord misses its ends by a hair",
    sketch: {
      points: { m: [0, 0], x: [4, 0], y: [0, 9], s: [4, 0], t: [0, 9], p: [4.00002, 0], q: [0, 9.00002] },
      curves: {
        e: { kind: "ellipticArc", center: "m", major: "x", minor: "y", start: "s", end: "t" },
        l: { kind: "line", a: "p", b: "q" },
      },
    },
    key: "e+l",
    edges: 2,
  },
  {
    name: "a letter with corners and smooth joints",
    sketch: {
      points: { m: [2, 1] },
      curves: {
        t: {
          kind: "text",
          anchor: "m",
          text: "D",
          font: "",
          outline: "M0 0L.4 0Q.8 0 .8 .5Q.8 1 .4 1L0 1ZM.2 .2L.2 .8L.4 .8Q.6 .8 .6 .5Q.6 .2 .4 .2Z",
          height: 10,
          angle: 30,
        },
      },
    },
    key: "t.0",
    edges: 8,
  },
])("builds $name", ({ sketch, key, edges, frame = XY, turned = false }) => {
  withArena(() => {
    const region = regionOf(sketch, key);
    // Only the holes are turned, and their area changes sign along with their order, because the
    // builder tells the direction of a loop from that sign. On axes that aren't mirrored it
    // reverses the wire of a hole with positive area and leaves one with negative area as it is.
    const built = buildProfileFace(oc, frame, turned ? { ...region, holes: region.holes.map(backward) } : region);
    expect(edgesOf(oc, built.face)).toHaveLength(edges);
    // The returned list is gathered apart from the face, so both are counted.
    expect(built.edges).toHaveLength(edges);
    expect(isValidShape(oc, built.face)).toBe(true);
    // As a ratio, the tolerance grows with the region: 0.00005 of its area, whatever its size.
    expect(faceArea(oc, built.face) / region.area).toBeCloseTo(1, 4);
    // The product is 1 for the same direction and -1 for a flipped face, which is what a wrong
    // turn on mirrored axes would give.
    expect(vecDot(faceMidNormal(oc, built.face).normal, frame.normal)).toBeCloseTo(1, 9);
  });
});

it("draws a fit spline as one edge without a jump in speed, which the library refuses to offset", () => {
  const spline: WrittenSketch = {
    points: { a: [0, 0], p: [10, 8], q: [24, 6], b: [30, 0] },
    curves: {
      s: { kind: "spline", mode: "fit", points: ["a", "p", "q", "b"] },
      l: { kind: "line", a: "b", b: "a" },
    },
  };
  withArena(() => {
    const { edges } = buildProfileFace(oc, XY, regionOf(spline, "l+s"));
    const curves = edges.map(({ edge }) => new oc.BRepAdaptor_Curve(edge));
    // A spline split into several edges would leave a second curve here; the closing line is of
    // another type and drops out.
    const [curve, another] = curves.filter((adaptor) => adaptor.GetType() === "GeomAbs_BSplineCurve");
    expect(another).toBeUndefined();
    // C2 means that the second derivative is continuous too. With no spline at all, the value is
    // undefined and the test fails as well.
    expect(curve?.Continuity()).toBe("GeomAbs_C2");
  });
});
