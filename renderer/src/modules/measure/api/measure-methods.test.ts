/*
 * Runs the measuring methods as a client would, by name and with plain parameters, against models
 * built by the kernel. The first suite measures one model with known dimensions, at the origin and
 * 300 mm away from it, and compares labelled values. The second uses four blocks whose gaps and
 * overlaps can be worked out by hand, and covers pair lists, time budgets, mass, angles, refusals
 * and kernel failures. Each model is opened once for its suite, so these tests must not change it.
 */
import { beforeAll, describe, expect, it, vi } from "vitest";

import { KernelTimeoutError } from "#kernel/client/kernel-timeout-error.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, onXY, polygon, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ask, bodyTarget, edgeTarget, faceTarget, kernel, openSteps } from "#test/support/program/measured-document.ts";

const { PI } = Math;
/**
 * Six decimals leave room for rounding in the kernel but not for a value read from a mesh, whose
 * curved faces are only approximated.
 */
const close = (value: number): unknown => expect.closeTo(value, 6);

/**
 * A plate with two bores 40.1 apart, a wedge of 30-40-50 that stands 3 above it, and beside the plate a ball, and a bead
 * that is drilled off its centre.
 */
const modelAt = (at: number) => [
  sketchStep("outline", rectangle([at, at], 60, 20), onXY(at)),
  extrudeStep("plate", "outline", { distance: 5 }),
  sketchStep("bores", circles([at + 10.3, at + 10, 2.5], [at + 50.4, at + 10, 4]), onXY(at)),
  extrudeStep("drill", "bores", { distance: 5, operation: "cut", targetBodyId: "body:plate" }),
  sketchStep("triangle", polygon([at, at], [at + 40, at], [at, at + 30]), onXY(at + 8)),
  extrudeStep("wedge", "triangle", { distance: 7 }),
  primitiveStep("ball", "sphere", { plane: onXY(at - 30), center: [at + 72, at + 29, at - 30], radius: 6 }),
  primitiveStep("bead", "sphere", { plane: onXY(at - 30), center: [at + 72, at + 60, at - 30], radius: 6 }),
  sketchStep("offCentre", circles([at + 74, at + 60, 2.5]), onXY(at - 40)),
  extrudeStep("thread", "offCentre", { distance: 20, operation: "cut", targetBodyId: "body:bead" }),
];

const [plate, wedge, ball] = [bodyTarget("plate"), bodyTarget("wedge"), bodyTarget("ball")];
const top = faceTarget("plate", "+Z");
const slope = faceTarget("wedge", "#Z and >X and >Y");
/**
 * Both rims lie on the top of the plate; `<X` picks the bore of radius 2.5, `>X` the one of radius
 * 4.
 */
const [smallRim, largeRim] = ["<X", ">X"].map((side) => edgeTarget("plate", `%CIRCLE and >Z and ${side}`));
const frontEdge = edgeTarget("plate", "|X and >Z and <Y");
const slopeEdge = edgeTarget("wedge", "<Z and >X and >Y");
const BORES = PI * (2.5 ** 2 + 4 ** 2);
/**
 * The plate is 60 × 20 × 5, so its top has 1200 mm² before the bores are taken off, and the volume
 * is 5 times what remains.
 */
const PLATE_VOLUME = 5 * (1200 - BORES);
/**
 * The long side of the wedge falls 30 over a run of 40, which gives about 36.87°. The outward
 * normals of that side and of the -Y side are 180° less this apart, about 143.13°.
 */
const SLOPE = (Math.atan2(3, 4) * 180) / PI;

/**
 * Flattens the answer into one object of label to value, so that a row can name just the labels it
 * cares about. A refused request has no title or values; its message then takes the place of the
 * title and shows up in the failed comparison.
 */
async function measured(...items: readonly unknown[]) {
  const { title, values, message } = await ask("measure.get", { items });
  const entries = values?.map(({ label, value }: { label: string; value: number }) => [label, value]) ?? [];
  return { title: title ?? message, ...Object.fromEntries(entries) };
}

// The expected values are the same at both places, so a result that depends on the position in the
// world, or loses precision away from the origin, fails the second round.
describe.each([0, 300])("%i mm from the origin", (at) => {
  beforeAll(() => openSteps(modelAt(at)));

  // oxfmt-ignore
  it.each<[title: string, items: unknown[], values: Record<string, number>]>([
    ["Body", [plate], { "Width (X)": 60, "Height (Z)": 5, Volume: PLATE_VOLUME, "Mass (PLA, solid)": PLATE_VOLUME * 0.00124 }],
    ["Body", [wedge], { Volume: 4200, "Surface area": 1200 + 7 * 120 }],
    ["Body", [ball], { "Depth (Y)": 12, Volume: 288 * PI, "Surface area": 144 * PI }],
    ["Planar face", [top], { Area: 1200 - BORES }],
    ["Cylindrical face", [faceTarget("plate", "%CYLINDER and >X")], { Area: 40 * PI, Diameter: 8, Radius: 4 }],
    ["Cylindrical face", [faceTarget("bead", "%CYLINDER")], { Diameter: 5, Radius: 2.5 }],
    ["Circle", [smallRim], { Diameter: 5, Radius: 2.5, Circumference: 5 * PI }],
    ["Edge", [slopeEdge], { Length: 50, ΔX: 40, ΔY: 30, ΔZ: 0 }],
    ["Centre distance", [smallRim, largeRim], { Distance: 40.1, ΔY: 0, "Total length (2 edges)": 13 * PI }],
    ["Point to point", [{ kind: "point", point: [at + 13.3, at + 14, at + 5] }, smallRim], { Distance: 5, ΔX: 3 }],
    ["Parallel faces", [top, faceTarget("wedge", "-Z")], { Distance: 3, ΔX: 0, ΔZ: 3 }],
    ["Parallel edges", [frontEdge, edgeTarget("wedge", "|X and >Z")], { Distance: 10 }],
    ["Edge parallel to face", [slopeEdge, top], { Distance: 3 }],
    ["Angle", [slope, faceTarget("wedge", "-Y")], { Angle: 180 - SLOPE, Supplement: SLOPE, "Minimum distance": 0 }],
    ["Angle", [frontEdge, slopeEdge], { Angle: SLOPE, "Minimum distance": 3 }],
    ["Angle", [slope, frontEdge], { "Angle to face": SLOPE }],
    ["Clearance", [plate, wedge], { "Minimum distance": 3, "Total volume": PLATE_VOLUME + 4200 }],
    ["Minimum distance", [ball, faceTarget("plate", "+X")], { "Minimum distance": Math.hypot(12, 9, 24) - 6 }],
    ["3 bodies", [plate, wedge, ball], { "Width (X)": 78, "Height (Z)": 45, "Total volume": PLATE_VOLUME + 4200 + 288 * PI }],
    ["3 items", [frontEdge, top, slopeEdge], { "Total length (2 edges)": 110 }],
  ])("measures %s (%#)", async (title, items, values) => {
    // Labels missing from the row are ignored by the match. The ball shows how a number is
    // derived: its plane lies at -30 and its radius is 6, so its centre is at -24, and the plate's
    // +X side is hypot(12, 9, 24) away from that centre, less the radius.
    const expected = Object.entries(values).map(([label, value]) => [label, close(value)]);
    expect(await measured(...items)).toMatchObject({ title, ...Object.fromEntries(expected) });
  });
});

/**
 * The top of block `a` is at 10 and the bottom of `far` at 0, so "-Z" gives parallel planes 10
 * apart although the blocks stand side by side.
 */
const angleTo = (select: string) => ask("measure.angle", { a: faceTarget("a", "+Z"), b: faceTarget("far", select) });

describe("blocks that are apart, touch and overlap", () => {
  // Felt is a material without a density of its own here: the tests below expect the body to be
  // weighed as PLA.
  const felt = stepOf("setAppearance", "felt", { bodyId: "body:a", color: "#808080", material: "felt" });
  const petg = stepOf("setAppearance", "petg", { bodyId: "body:far", color: "#808080", material: "petg" });
  // Against `a`, `touching` shares the side at x = 0, `inside` reaches 2 × 2 × 3 into the far
  // corner, and `far` is 3 away in X and 4 in Y.
  const [a, touching, inside, far] = ["a", "touching", "inside", "far"].map(bodyTarget);
  beforeAll(() =>
    openSteps([
      blockStep("a", [0, 0, 0], [10, 10, 10]),
      blockStep("touching", [-10, 0, 0], [0, 10, 10]),
      blockStep("inside", [8, 8, 7], [20, 20, 20]),
      blockStep("far", [-13, -14, 0], [-3, -4, 10]),
      felt,
      petg,
    ]),
  );

  it("tells how two bodies stand to each other", async () => {
    // The shared corner runs from 8 to 10 in X and Y and from 7 to 10 in Z, hence 12 mm³. The
    // distance of overlapping bodies is 0.
    expect(await ask("measure.get", { items: [a, inside] })).toMatchObject({
      title: "Bodies overlap",
      subject: "a → inside",
      values: { 0: { label: "Overlap volume", value: close(12), unit: "mm³" }, 1: { value: 0, unit: "mm" } },
    });
    expect(await measured(a, touching)).toMatchObject({ title: "Bodies touch" });
    // 3 and 4 give a distance of 5. `delta` has no signs, although `far` lies on the negative
    // side.
    expect(await ask("measure.distance", { a, b: far })).toMatchObject({ distance: 5, delta: [3, 4, 0], exact: true });
  });

  it("lists the close pairs, each once", async () => {
    // `body:a` is given twice and must not be paired with itself or listed again. Three pairs are
    // measured: the two that are returned, and `touching` with `far`, which are exactly 4 apart
    // and so not closer than `below`.
    const bodyIds = ["body:a", "body:a", "body:inside", "body:far", "body:touching"];
    expect(await ask("measure.clearance", { bodyIds, below: 4 })).toMatchObject({
      pairs: [
        { aName: "a", bName: "inside", relation: "overlap", overlapVolume: 12, overlapCenter: [9, 9, 8.5] },
        { aName: "a", bName: "touching", relation: "contact", overlapVolume: 0 },
      ],
      checkedPairs: 3,
      skipped: [],
    });
    // Without the overlap computation the volume is null, meaning unknown, and not 0.
    expect(await ask("measure.clearance", { a, b: "body:touching", overlap: false })).toMatchObject({
      pairs: [{ overlapVolume: null }],
    });
  });

  it("lets edits in between the pairs that it measures", async () => {
    const measure = kernel.measureClearance;
    const query = vi.spyOn(kernel, "measureClearance").mockImplementation(async (features, request) => {
      const [first, ...others] = request.pairs;
      // As slow as threads are.
      const answer = await measure(features, { ...request, pairs: first ? [first] : [] });
      // Handing back the other pairs as skipped makes the caller ask again for them, and the
      // claimed 1000 ms counts towards its budget.
      return { ...answer, skipped: others, ms: 1000 };
    });
    // Four blocks make six pairs. At 1000 ms for one pair, a budget of 3000 ms covers three calls,
    // and the other three pairs come back as skipped.
    const { checkedPairs, skipped } = await ask("measure.clearance", { overlap: false, budgetMs: 3000 });
    expect([checkedPairs, query.mock.calls.length, skipped[0]]).toEqual([
      3,
      3,
      { a: expect.anything(), b: expect.anything() },
    ]);
  });

  it("weighs each body once, and names the material whose density it took", async () => {
    // The blocks have 1000 mm³ each, which is 1 cm³, so the mass in grams equals the density.
    // Counting the repeated `body:a` would give a volume of 3000.
    expect(await ask("measure.volume", { bodyIds: ["body:a", "body:far", "body:a"] })).toMatchObject({
      volume: close(2000),
      mass: close(1.24 + 1.27),
      bodies: [{ densityGPerCm3: 1.24, surfaceArea: close(600) }, { material: "petg" }],
    });
    // The label names PLA because that is the density used, whatever the appearance says.
    expect(await measured(a)).toMatchObject({ "Mass (PLA, solid)": close(1.24) });
  });

  it("gives angles, and the area of each face once", async () => {
    expect(await angleTo("-Z")).toEqual({ angle: 0, unit: "deg", parallel: true, distance: close(10) });
    expect(await angleTo("+X")).toEqual({ angle: close(90), unit: "deg", parallel: false });
    // "#Z" matches the four upright sides and "+X" one of them again, so four faces of 100 mm²
    // remain.
    const faces = ["#Z", "+X"].map((select) => ({ bodyId: "body:a", select }));
    expect(await ask("measure.area", { faces })).toMatchObject({ area: close(400), faces: { length: 4 } });
  });

  // Each row expects an error code and a part of the message. The block has four edges along Z, so
  // the selector is refused as ambiguous, and a body named once as an object and once by its id is
  // still the same body.
  it.each([
    ["measure.angle", { a, b: far }, "invalidParams", "An angle needs two planar faces"],
    ["measure.get", { items: [edgeTarget("a", "|Z")] }, "referenceNotFound", "items[0].edge: matched 4 edges"],
    ["measure.distance", { a, b: bodyTarget("gone") }, "notFound", 'No body "body:gone"'],
    ["measure.clearance", { a }, "invalidParams", "Give both a and b, or bodies"],
    ["measure.clearance", { a, b: "body:a" }, "invalidParams", "a and b must be different bodies"],
  ])("refuses %s (%#)", async (method, params, code, message) => {
    expect(await ask(method, params)).toMatchObject({ code, message: expect.stringContaining(message) });
  });

  // A plain error is wrapped with the name of the query, while a time-out keeps its own code so
  // that clients can tell it apart.
  it.each([
    [new Error("Broken"), { code: "featureFailed", message: "Clearance query failed: Broken" }],
    [new KernelTimeoutError("Measuring", 1000), { code: "kernelTimeout" }],
  ])("never answers an estimate when the kernel fails with %s", async (error, answer) => {
    // Two bodies are used because that pair goes through the clearance query. The rejection holds
    // for a single call.
    vi.spyOn(kernel, "measureClearance").mockRejectedValueOnce(error);
    expect(await ask("measure.get", { items: [a, far] })).toMatchObject(answer);
  });
});
