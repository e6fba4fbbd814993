/*
 * Checks that imported splines become planes, cylinders and cones again where they are that,
 * without changing the volume or the order of the faces. Solids are built with plain surfaces,
 * turned into splines or written as IGES, and imported through a session; the solid they came from
 * is the measure. Further cases leave the splines alone when the step lacks its mark, and try
 * round faces whose seams are missing or lie in awkward places. The model and the session are
 * shared by the tests, and each evaluation is given its full list of steps.
 */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";

import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { scaleUnequally } from "#kernel/operations/shape-operations.ts";
import { REAL_FILES } from "#test/support/judges/real-files.ts";
import { blended, bored, counterbored, countersunk, drilled, make, plate } from "#test/support/kernel/edited-part.ts";
import { importOfSolids } from "#test/support/kernel/import-of-solids.ts";
import { importOf } from "#test/support/kernel/import-steps.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { faceRef } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

import { writeIges } from "../iges/write-iges.ts";

const model = emptyModel();
const { context } = model;
const session = await openKernelSession();

/** The solid with splines for all faces and edges. */
async function asSplines(solid: TopoDS_Shape): Promise<TopoDS_Shape> {
  // Stretching to double height and back by half restores the size, while the surfaces stay
  // splines.
  const stretched = await scaleUnequally(context, solid, [0, 0, 0], [1, 1, 2]);
  return scaleUnequally(context, stretched, [0, 0, 0], [1, 1, 0.5]);
}

const slanted = () => make.cut(plate(), make.cylinder(3, 30, [10, 15, -3], [0, 0.5, 1]));
/**
 * The inner cylinder sticks out by 2 at both ends, so that no skin is left over the bore.
 */
const tube = () => make.cut(make.cylinder(15, 40), make.cylinder(12, 44, [0, 0, -2]));
/**
 * The radius grows by just 0.01 over a height of 10, which must still come out as a cone and not
 * as a cylinder.
 */
const tapered = () => bored([0, 0], [3, 0], [3.01, 10], [0, 10]);

// The last column lists the surfaces that aren't planes, in alphabetical order. The round wall has
// three: the tube's outside, its inside and the hole, which starts at the axis and so goes through
// one side only.
it.each<[string, TopoDS_Shape, round: readonly string[]]>([
  ["two halves", drilled(), ["cylinder", "cylinder"]],
  ["a counterbore", counterbored(), ["cylinder", "cylinder"]],
  ["a countersink", countersunk(), ["cone", "cylinder"]],
  ["a slant", slanted(), ["cylinder"]],
  ["a round wall", make.cut(tube(), make.cylinder(3, 30, [0, 0, 20], [1, 0, 0])), ["cylinder", "cylinder", "cylinder"]],
  ["a slight taper", tapered(), ["cone"]],
])("finds the hole with %s in a file of splines", { timeout: 60_000 }, async (_what, solid, round) => {
  const { bodies, errors } = await session.evaluate([importOfSolids(await asSplines(solid))]);
  expect([errors, bodies[0]?.valid, bodies[0]?.volume]).toEqual([{}, true, expect.closeTo(context.volumeOf(solid), 2)]);
  const faces = bodies[0]?.faces ?? [];
  expect(faces.flatMap(({ surface }) => (surface === "plane" ? [] : [surface])).toSorted()).toEqual(round);
  // Later steps know the faces by their order.
  const places = context.describeShape(solid).map(({ centroid }) => centroid);
  // Compared index by index, so a face in the right place but under another index fails.
  expect(faces.map(({ centroid }, index) => vecDistance(centroid, places[index] ?? centroid) < 0.01)).not.toContain(
    false,
  );
});

it.each([
  ["splines", asSplines],
  ["swept surfaces", (solid: TopoDS_Shape) => solid],
])("finds a hole and a fillet in an IGES file of %s", async (_what, written) => {
  const solid = blended("fillet", drilled(), 3, [20, 0, 10]);
  const { bodies } = await session.evaluate([
    importOf("plate.igs", await writeIges(model, [await written(solid)], {})),
  ]);
  // Two halves of the hole and one fillet.
  expect(bodies[0]?.faces.filter(({ surface }) => surface === "cylinder")).toHaveLength(3);
  expect([bodies[0]?.valid, bodies[0]?.volume]).toEqual([true, expect.closeTo(context.volumeOf(solid), 2)]);
});

it("trims the swept surfaces of an IGES file by circles, and leaves the faces in their order", async () => {
  const solid = make.cut(plate(), make.cylinder(3, 12, [10, 15, -1]));
  const step = importOf("plate.igs", await writeIges(model, [solid], {}));
  // Without this mark the step is read with its surfaces as written, which gives the order to
  // compare with.
  const { plainSplines: _, ...asWritten } = step;
  const [plain] = (await session.evaluate([step])).bodies;
  const [swept] = (await session.evaluate([asWritten])).bodies;
  expect(new Set(plain?.edges.map(({ curve }) => curve))).toEqual(new Set(["line", "circle"]));
  const places = swept?.faces.map(({ centroid }) => near(centroid, 1));
  expect(plain?.faces.map(({ centroid }) => centroid)).toEqual(places);
});

it("leaves the splines of projects that were made with them", async () => {
  const { plainSplines: _, ...step } = importOfSolids(await asSplines(drilled()));
  const { bodies } = await session.evaluate([step]);
  // Flat faces count as "other" too, so not even a plane may have been replaced.
  expect(new Set(bodies[0]?.faces.map(({ surface }) => surface))).toEqual(new Set(["other"]));
});

/** A turned part whose seams lie opposite to where the angles of its faces start. */
const TURNED = `${REAL_FILES.importer}/conical-surface/conical-surface.step`;

/** The file with only the two rims around each round face. */
const withoutSeams = (text: string): string =>
  text
    .replaceAll(/#(\d+)(=EDGE_LOOP\('',\()(#\d+),#\d+,(#\d+),#\d+\)\);/gu, "#$1$2$3));\n#10$1$2$4));")
    .replaceAll(/#(20|23|24)=FACE_OUTER_BOUND\('',#(\d+),\.T\.\);/gu, "$&\n#10$1=FACE_BOUND('',#10$2,.T.);")
    .replaceAll(/\(#(20|23|24)\)/gu, "(#$1,#10$1)");

// To drop the seams, each loop of four edges becomes two loops, one with its first edge and one
// with its third. The new records get the old number with 10 in front, so bound #20 is joined by
// #1020, and the face that listed #20 lists both.
it.each([
  ["seams in an odd place", (text: string) => text],
  ["no seams", withoutSeams],
])("moves the faces of a turned part with %s", { timeout: 60_000 }, async (_what, written) => {
  const part = importOf(TURNED, new TextEncoder().encode(written(readFileSync(TURNED, "utf8"))));
  const start = await session.evaluate([part]);
  const [body] = start.bodies;
  // Offsets the last face of the given kind and divides the gain in volume by the area the face
  // had. For a face that keeps its area this is the distance it moved, so a face that went the
  // wrong way shows by its sign.
  const grownBy = async (surface: string, distance: number) => {
    const face = body?.faces.findLast((other) => other.surface === surface);
    const faces = [faceRef(start, body?.id ?? "", face?.key ?? "")];
    const edit = { id: "edit", name: "Edit", kind: "offsetFace", suppressed: false, faces, distance };
    const { bodies, errors } = await session.evaluate([part, edit]);
    return { errors, height: ((bodies[0]?.volume ?? 0) - (body?.volume ?? 0)) / (face?.area ?? 0) };
  };
  expect(await grownBy("plane", -0.5)).toEqual({ errors: {}, height: expect.closeTo(-0.5, 6) });
  // A cone's area changes as it moves outwards, so the quotient only comes near the distance.
  expect(await grownBy("cone", 0.1)).toEqual({ errors: {}, height: expect.closeTo(0.1, 2) });
});

it("draws no seam where a sleeve sits on a pipe, though its end has two rims", async () => {
  const sleeve = make.cut(make.cylinder(5, 40, [0, 0, 0], [1, 0, 0]), make.cylinder(3, 40, [0, 0, 0], [1, 0, 0]));
  // The pipe of radius 20 stands across the sleeve's start, so what remains runs from about 20 to
  // 40 along x and ends in a saddle with an outer and an inner rim.
  const saddle = make.cut(sleeve, make.cylinder(20, 100, [0, 0, -50]));
  const { bodies } = await session.evaluate([importOfSolids(saddle)]);
  // Two rims at each end, and the seams of the two walls.
  expect(bodies[0]?.edges).toHaveLength(6);
});

it("reads a pocket whose opening lies in the seam of its ball as no bump", async () => {
  // Turned by 30° about z. The box ends at x = 1, where the ball of radius 2 leaves an opening
  // that reaches 60° to either side of the x axis, so the turned seam runs into it.
  const ball = make.placed(make.ball(2), [0.866, 0.5, 0, 0, -0.5, 0.866, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1]);
  const pocketed = make.cut(make.box([9, 9, 9], [-8, -4, -4]), ball);
  const { bodies } = await session.evaluate([importOfSolids(pocketed)]);
  // A bump would add to the box what the pocket takes away, so the volume tells the two apart even
  // where the solid is valid.
  expect([bodies[0]?.valid, bodies[0]?.volume]).toEqual([true, expect.closeTo(context.volumeOf(pocketed), 2)]);
});
