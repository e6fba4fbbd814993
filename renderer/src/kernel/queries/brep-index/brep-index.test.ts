/*
 * Checks the index of faces and edges that `brepIndex` builds, on small solids whose values can be
 * worked out by hand. Each test describes a solid, runs it through a kernel session as a step and
 * reads the index of that one body. The expected numbers follow from the sizes of the boxes, bores
 * and blends, so a change to a solid means working them out again.
 */
import { expect, it } from "vitest";

import { edgesOf } from "#kernel/library/shapes.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { brepIndex } from "./brep-index.ts";

async function indexOf(a: MakeShape) {
  const session = await openKernelSession({ operations: { brepIndex } });
  const [index] = await session.brepIndex(shapeSteps({ a }), ["a"]);
  if (!index) throw new Error("No index");
  // Only this helper rounds; `faces` keeps the raw numbers, which the test of exact areas needs.
  const facesOf = (kind: string) => rounded(index.faces.filter(({ surface }) => surface === kind));
  const count = (convexity: string): number => index.edges.filter((edge) => edge.convexity === convexity).length;
  return { ...index, facesOf, count };
}

/** A plate with a bore of radius 4 along Z at (10, 10), whose rims are rounded or bevelled by 1. */
const blendedBore =
  (Maker: "BRepFilletAPI_MakeFillet" | "BRepFilletAPI_MakeChamfer"): MakeShape =>
  ({ cut, box, cylinder }, oc) => {
    const plate = cut(box([20, 20, 6]), cylinder(4, 6, [10, 10, 0]));
    const maker =
      Maker === "BRepFilletAPI_MakeFillet"
        ? new oc.BRepFilletAPI_MakeFillet(plate, "ChFi3d_Rational")
        : new oc.BRepFilletAPI_MakeChamfer(plate);
    const rim = edgesOf(oc, plate).find((edge) => {
      const curve = new oc.BRepAdaptor_Curve(edge);
      // The bore has a circular rim at height 0 and one at height 6, and this picks the upper one.
      return curve.GetType() === "GeomAbs_Circle" && curve.Circle().Location().Z() > 5;
    });
    if (rim) maker.Add(1, rim);
    return maker.Shape();
  };

it("tells the inner corner of an L from its outer edges", async () => {
  const { count, faces, edges } = await indexOf(({ cut, box }) => cut(box([10, 10, 10]), box([10, 5, 5], [0, 5, 5])));
  // The L has six sides and two ends, which makes 8 faces. Its 18 edges are six along X and six
  // around each end, and only the one in the inner corner is concave.
  expect([count("convex"), count("concave"), faces.length]).toEqual([17, 1, 8]);
  // The inner corner also measures 90 degrees, so the angle alone would not tell it from the outer
  // edges.
  expect(edges.every(({ angle, key }) => Math.abs(angle - 90) < 1e-6 && key !== "")).toBe(true);
});

it("describes a bore with a rounded rim", async () => {
  const { facesOf, count, faces } = await indexOf(blendedBore("BRepFilletAPI_MakeFillet"));
  expect(facesOf("cylinder")).toMatchObject([{ radius: 4, inward: true, uSpan: expect.closeTo(2 * Math.PI, 4) }]);
  // The tube of radius 1 runs around the bore at 4 + 1 = 5 from the axis, and its centre lies 1
  // below the top, at 6 - 1 = 5.
  expect(facesOf("torus")).toMatchObject([{ center: [10, 10, 5], radius: 5, minorRadius: 1, inward: false }]);
  // The two smooth edges are where the rounding meets the bore and the top. The bore and the
  // rounding have a seam each, and the 12 edges of the box and the lower rim are the convex ones.
  expect([count("smooth"), count("seam"), count("convex")]).toEqual([2, 2, 13]);
  // Top and bottom are the flat faces with a hole: four straight edges outside and one full circle
  // inside.
  const pierced = faces.filter(({ surface, loops }) => surface === "plane" && loops.length === 2);
  expect(pierced.map(({ loops }) => loops.map(({ outer, edges }) => `${outer} ${edges.length}`).join())).toEqual([
    "true 4,false 1",
    "true 4,false 1",
  ]);
});

it("describes a countersink and a ball socket", async () => {
  const { facesOf } = await indexOf((solids, oc) =>
    solids.cut(blendedBore("BRepFilletAPI_MakeChamfer")(solids, oc), solids.ball(2, [0, 0, 0])),
  );
  // The bevel widens from radius 4 at height 5 to radius 5 at height 6, which is 45 degrees.
  // Followed down to radius 0, it ends 4 below height 5, at 1.
  expect(facesOf("cone")).toMatchObject([
    { apex: [10, 10, 1], axis: { dir: [0, 0, 1] }, halfAngle: expect.closeTo(Math.PI / 4, 4), inward: true },
  ]);
  // The ball sits on a corner of the plate and is cut away, so the face that remains is hollow.
  expect(facesOf("sphere")).toMatchObject([{ center: [0, 0, 0], radius: 2, inward: true }]);
});

it("measures a flat face with a notch and a bore exactly", async () => {
  const { faces } = await indexOf(({ cut, box, cylinder }) =>
    cut(cut(box([20, 20, 6]), cylinder(4, 6, [0, 9, 0])), cylinder(2, 6, [12, 10, 0])),
  );
  // The notch opens through the side and so belongs to the outer loop; only the bore adds a second
  // one, on top and bottom.
  const pierced = faces.filter(({ loops }) => loops.length === 2).map(({ area }) => area);
  // From 20 x 20 = 400 the notch takes half a disc of radius 4, or 8π, and the bore a disc of
  // radius 2, or 4π. Eight decimals are more than an area summed over coarse triangles would
  // reach.
  expect(pierced).toEqual([expect.closeTo(400 - 12 * Math.PI, 8), expect.closeTo(400 - 12 * Math.PI, 8)]);
});
