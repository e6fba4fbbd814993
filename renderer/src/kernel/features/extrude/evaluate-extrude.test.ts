/*
 * Runs whole lists of steps through one shared kernel session and checks the bodies that come out.
 * The first group covers where an extrusion ends, the next ones tapered walls, the joining and
 * cutting of bodies, and the pushing of a face; the last test is about names that outlive a change
 * of the sketch. `outcome` reduces a result to rows of numbers or to its first message, so that
 * success and failure compare alike. Volumes are worked out by hand from the shapes, and where no
 * simple formula exists by summing thin strips.
 */
import { describe, expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import {
  circles,
  extrudeStep,
  faceRef,
  onXY,
  polygon,
  rectangle,
  sketchStep,
  together,
} from "#test/support/kernel/solid-steps.ts";
import { rounded } from "#test/support/values/rounded.ts";

const session = await openKernelSession();
const evaluate = (...steps: readonly FeatureRecord[]) => session.evaluate(steps);

/** A block of 20 × 20 × 20 mm on the ground, "body:block". */
const block = [sketchStep("square", rectangle([0, 0], 20, 20)), extrudeStep("block", "square", { distance: 20 })];
/**
 * Evaluated at the top level because the tables of cases below are built from it before any test
 * runs.
 */
const top = faceRef(await evaluate(...block), "body:block", "block:end:0");

/** The steps, and of each body its name, volume and box; or what went wrong. */
async function outcome(...steps: readonly FeatureRecord[]) {
  const { bodies, errors, warnings } = await evaluate(...steps);
  // Errors come before warnings, so a warning shows just when no step has failed.
  const [problem] = [...Object.values(errors), ...Object.values(warnings)];
  return problem ?? rounded(bodies.map(({ name, volume, min, max }) => [name, volume, min[2], max[2]]));
}

describe("the extent", () => {
  const through: Partial<ExtrudeFeature> = { extent: { kind: "throughAll" } };
  const toTop: Partial<ExtrudeFeature> = { extent: { kind: "toObject", target: { kind: "face", face: top } } };
  const toBlock: Partial<ExtrudeFeature> = {
    extent: { kind: "toObject", target: { kind: "body", bodyId: "body:block" } },
  };

  // The disc lies at height 30, 10 mm above the block. The sign of the distance gives the
  // direction, and `distance2` goes the opposite way: -10 with 4 spans 20 to 34. Symmetric ignores
  // `distance2`. The start offset is measured upwards even when the extrusion runs down, so 3 with
  // -10 spans 23 to 33. With another extent the size of the distance no longer matters: -5 through
  // all reaches -1.
  it.each<[fields: Partial<ExtrudeFeature>, from: number, to: number]>([
    [{ distance: 10 }, 30, 40],
    [{ distance: -10 }, 20, 30],
    [{ distance: 10, distance2: 4 }, 26, 40],
    [{ distance: -10, distance2: 4 }, 20, 34],
    [{ distance: 10, distance2: 4, symmetric: true }, 20, 40],
    [{ distance: -10, startOffset: 3 }, 23, 33],
    // A millimetre beyond the farthest body.
    [{ distance: -5, ...through }, -1, 30],
    [{ distance: 0, symmetric: true, ...through }, -1, 31],
    // Exactly to the plane of the face.
    [{ distance: -1, ...toTop }, 20, 30],
    [{ distance: -1, distance2: 2, ...toTop }, 20, 32],
    [{ distance: -1, ...toBlock }, 20, 30],
  ])("of %o goes from %d to %d", async (fields, from, to) => {
    const steps = [...block, sketchStep("disc", circles([10, 10, 3]), onXY(30)), extrudeStep("pin", "disc", fields)];
    // The block has to come out untouched, and the pin as a body of its own, since no operation is
    // given.
    expect(await outcome(...steps)).toEqual([
      ["Body 1", 8000, 0, 20],
      ["Body 2", rounded(Math.PI * 9 * (to - from)), from, to],
    ]);
  });

  // By default the pin points up from height 30, away from the block, so through all and both
  // objects find nothing ahead. 1e308 is itself a finite number, but twice that is not. The join
  // from 10 to 15 lies wholly inside the block and adds nothing, while the one from 30 to 40 does
  // not touch it.
  it.each<[fields: Partial<ExtrudeFeature>, message: string]>([
    [{ distance: 0.09 }, "Extrude distance must be at least 0.1 mm in magnitude"],
    [{ distance: 1e308, symmetric: true }, "The distance is too large"],
    [{ taper: 81 }, "Taper must be between -80° and 80°"],
    [through, "Through All: there is no body on this side of the profile; flip the direction"],
    [toTop, "To Object: the face lies behind the profile; flip the direction"],
    [toBlock, "To Object: the object lies behind the profile; flip the direction"],
    [{ ...toTop, symmetric: true }, "To Object extrudes one side; turn Symmetric off"],
    [{ profile: { kind: "sketch", featureId: "gone" } }, "Missing reference: sketch of a deleted step"],
    [{ operation: "cut", targetBodyId: "body:gone" }, "Missing reference: body of a deleted step"],
    [{ operation: "intersect" }, 'Intersect: the extrusion does not overlap "Body 1"; nothing would remain'],
    [{ operation: "cut" }, 'Cut: the extrusion removes nothing from "Body 1"; point it the other way, or move it'],
    [
      { operation: "join", startOffset: -20, distance: 5 },
      'Join: the extrusion adds nothing to "Body 1"; point it the other way, or move it',
    ],
    [
      { operation: "join" },
      'Join: the extrusion leaves a loose piece beside "Body 1"; move or lengthen it until they overlap, or make it a new body',
    ],
  ])("complains of %o", async (fields, message) => {
    const steps = [...block, sketchStep("disc", circles([10, 10, 3]), onXY(30)), extrudeStep("pin", "disc", fields)];
    expect(await outcome(...steps)).toBe(message);
  });

  it("warns of a cut that takes the body apart", async () => {
    // The slot is 22 mm long across a block of 20, so it overhangs by 1 mm at both ends, and the
    // cut of 40 mm passes right through. What remains is two separate halves.
    const slot = sketchStep("slot", rectangle([-1, 8], 22, 4), onXY(30));
    expect(await outcome(...block, slot, extrudeStep("gap", "slot", { operation: "cut", distance: -40 }))).toBe(
      'Cut: the extrusion cuts a loose piece off "Body 1"; make it smaller, or use Split to make that a body',
    );
  });

  it("ends at a slope under every profile", async () => {
    const slope = [
      sketchStep("side", polygon([0, 0], [60, 0], [60, 20], [0, 10]), { kind: "plane", plane: "XZ", offset: 0 }),
      extrudeStep("ramp", "side", { distance: 40 }),
    ];
    // `line2` is the third side of the polygon, from (60, 20) back to (0, 10): the slope, whose
    // height is 10 + x / 6.
    const face = faceRef(await evaluate(...slope), "body:ramp", "ramp:side:0:line2");
    const posts = sketchStep("discs", circles([15, 20, 10], [45, 20, 5]), onXY(50));
    const extent = { kind: "toObject", target: { kind: "face", face } } as const;
    const result = await evaluate(...slope, posts, extrudeStep("posts", "discs", { distance: -1, extent }));
    // The slope rises by a sixth, so that the posts are as long as in their middle.
    expect(result.bodies[1]?.volume).toBeCloseTo(Math.PI * (100 * 37.5 + 25 * 32.5), 4);
    // Starts and walls are numbered by profile. The two ends lie on the same slope and share one
    // name, so a suffix tells them apart.
    expect(result.bodies[1]?.faces.map(({ key }) => key).toSorted()).toEqual([
      "posts:end:0#1",
      "posts:end:0#2",
      "posts:side:0:circle0",
      "posts:side:1:circle1",
      "posts:start:0",
      "posts:start:1",
    ]);
  });

  it("ends where a round body begins, and drops what lies beyond", async () => {
    // The pipe's axis runs at height 40 above the middle of the block, and its length covers the
    // block's full depth.
    const pipe = [
      sketchStep("disc", circles([10, 40, 12]), { kind: "plane", plane: "XZ", offset: -10 }),
      extrudeStep("pipe", "disc", { distance: 40 }),
    ];
    const face = faceRef(await evaluate(...block, ...pipe), "body:pipe", "pipe:side:0:circle0");
    const extent = { kind: "toObject", target: { kind: "face", face } } as const;
    const result = await evaluate(...block, ...pipe, extrudeStep("up", top, { distance: 1, extent }));
    // Under the arc of the pipe, which is 20 mm wide there.
    const segment = 144 * Math.asin(10 / 12) + 10 * Math.sqrt(44);
    expect(result.bodies[0]?.volume).toBeCloseTo(20 * (20 * 40 - segment), 4);
    expect(result.errors).toEqual({});
  });
});

/** How far a wall leans at the height. */
const lean = (height: number, degrees: number) => height * Math.tan((degrees * Math.PI) / 180);

/** The volume over a rectangle with a round hole, whose walls lean inwards by so much at the top. */
const holedFrustum = (height: number, inset: number) =>
  height * (800 - (120 * inset) / 2 + (4 * inset ** 2) / 3 - Math.PI * (16 + 4 * inset + inset ** 2 / 3));

describe("a taper", () => {
  const plate = sketchStep("plate", together(rectangle([0, 0], 40, 20), circles([10, 10, 4])));
  // The key of the region bounded by the four lines, which is the plate with its hole. Without it
  // the disc in the hole would be extruded as well.
  const regions = ["line0+line1+line2+line3"];
  const profile = { kind: "sketch", featureId: "plate", regions } as const;

  // A positive taper draws the outer walls in and widens the hole, and a negative one does the
  // reverse, as the inset changes sign. A negative distance does not flip this: the narrowing is
  // counted away from the sketch. The start offset moves the body without changing its volume.
  it.each<[fields: Partial<ExtrudeFeature>, volume: number]>([
    [{ taper: 5 }, holedFrustum(10, lean(10, 5))],
    [{ taper: -5 }, holedFrustum(10, lean(10, -5))],
    [{ taper: -5, distance: -6 }, holedFrustum(6, lean(6, -5))],
    // Both sides narrow away from the sketch.
    [{ taper: 5, distance2: 3 }, holedFrustum(10, lean(10, 5)) + holedFrustum(3, lean(3, 5))],
    [{ taper: 5, symmetric: true, startOffset: 7 }, 2 * holedFrustum(10, lean(10, 5))],
  ])("of %o leans outer walls and holes", async (fields, volume) => {
    const { bodies, errors } = await evaluate(plate, extrudeStep("cone", "plate", { profile, ...fields }));
    expect(errors).toEqual({});
    expect(bodies[0]?.volume).toBeCloseTo(volume, 5);
    expect(bodies[0]?.valid).toBe(true);
  });

  // At the top the walls have moved by 5.77 mm, so the hole's radius is 9.77 while the plate is
  // just 4.23 deep from its middle. The two meet once the inset reaches 3 mm, about 5.2 mm up. The
  // simple formula fails from there on.
  it("lets a widening hole break through the outer walls", async () => {
    const { bodies } = await evaluate(plate, extrudeStep("cone", "plate", { profile, taper: 30 }));
    let volume = 0;
    const steps = 400;
    // Sums 400 layers of 400 strips at their midpoints, hence the start at 0.5. In a strip,
    // `chord` is half the hole's depth there, and the material on both sides of it counts double
    // by symmetry. The outer `Math.max` drops strips that the hole has eaten through, and the
    // inner one handles strips beside the hole.
    for (let i = 0.5; i < steps; i++) {
      const inset = lean((10 * i) / steps, 30);
      const width = (40 - 2 * inset) / steps;
      for (let j = 0.5; j < steps; j++) {
        const chord = Math.sqrt(Math.max(0, (4 + inset) ** 2 - (inset + j * width - 10) ** 2));
        volume += 2 * Math.max(0, 10 - inset - chord) * width * (10 / steps);
      }
    }
    expect(bodies[0]?.valid).toBe(true);
    expect(bodies[0]?.volume).toBeCloseTo(volume, 0);
  });

  // At -30° the hole of radius 4 closes after about 6.9 mm of the 10. At 60° the outer walls, 20
  // mm apart, would have met after about 5.8 mm.
  it.each([
    [-30, "Taper failed: the walls meet before the end; use a smaller angle or distance"],
    [60, "Taper failed: the tilted walls do not meet; try a smaller angle or distance"],
  ])("of %d° is refused where walls meet before the end", async (taper, message) => {
    expect(await outcome(plate, extrudeStep("cone", "plate", { profile, taper }))).toBe(message);
  });

  it("leans a disc nearly to a point", async () => {
    const { bodies } = await evaluate(
      sketchStep("disc", circles([0, 0, 4])),
      extrudeStep("cone", "disc", { taper: 21.6 }),
    );
    // The lean is about 3.96 mm, so a radius of 0.04 mm is left: small, but still a frustum and
    // not a full cone.
    const tip = 4 - lean(10, 21.6);
    expect(tip).toBeLessThan(0.05);
    expect(bodies[0]?.volume).toBeCloseTo((Math.PI * 10 * (16 + 4 * tip + tip ** 2)) / 3, 5);
  });

  it("refuses a cone beyond its tip, and splines", async () => {
    const disc = sketchStep("disc", circles([0, 0, 4]));
    // The walls would lean by 5.77 mm over the height, more than the radius of 4.
    expect(await outcome(disc, extrudeStep("cone", "disc", { taper: 30 }))).toMatch(/^Taper failed: the walls meet/);
    const leaf = sketchStep("leaf", {
      points: { a: [0, 0], b: [20, 0], c: [10, 6] },
      curves: {
        bow: { kind: "spline", mode: "fit", points: ["a", "c", "b"] },
        chord: { kind: "line", a: "b", b: "a" },
      },
    });
    expect(await outcome(leaf, extrudeStep("cone", "leaf", { taper: 3 }))).toBe(
      "Taper works on profiles of lines, arcs and circles (a spline side cannot be tilted)",
    );
  });

  it("leans the outline of touching profiles, not the line between them", async () => {
    // The line at x = 8 divides the rectangle into two profiles that share it as a side.
    const halves = sketchStep("halves", {
      ...together(rectangle([0, 0], 20, 10), { points: { a: [8, 0], b: [8, 10] } }),
      curves: { ...rectangle([0, 0], 20, 10).curves, middle: { kind: "line", a: "a", b: "b" } },
    });
    const { bodies } = await evaluate(halves, extrudeStep("cone", "halves", { taper: 5, distance: 6 }));
    const shrink = lean(6, 5);
    // The volume of a single frustum over 20 × 10. If the halves were leaned one by one, a wedge
    // would be missing along the middle line.
    expect(bodies[0]?.volume).toBeCloseTo(6 * (200 - 30 * shrink + (4 * shrink ** 2) / 3), 5);
    // Four walls and two ends; a seam left between the halves would add to them.
    expect(bodies[0]?.faces).toHaveLength(6);
  });
});

describe("the operation", () => {
  const disc = sketchStep("disc", circles([10, 10, 3]), onXY(15));
  // The lid covers heights 22 to 27, above the block's 0 to 20.
  const second = [sketchStep("far", rectangle([0, 0], 20, 20), onXY(22)), extrudeStep("lid", "far", { distance: 5 })];
  const pin = Math.PI * 9;

  // The pin runs from 15 to 27: 5 mm in the block, 2 mm in the gap and 5 mm in the lid. Joining it
  // to either body therefore adds 7 mm of pin, and cutting or intersecting involves 5 mm. With no
  // target named, the lid is the one that changes. Where a list of targets is given, both are cut.
  it.each<[fields: Partial<ExtrudeFeature>, volumes: readonly number[]]>([
    [{ operation: "join" }, [8000, 2000 + 7 * pin]],
    [{ operation: "cut" }, [8000, 2000 - 5 * pin]],
    [{ operation: "intersect" }, [8000, 5 * pin]],
    [{ operation: "join", targetBodyId: "body:block" }, [8000 + 7 * pin, 2000]],
    [{ operation: "cut", targetBodyId: "body:block" }, [8000 - 5 * pin, 2000]],
    [
      { operation: "cut", targetBodyId: "body:lid", targetBodyIds: ["body:block", "body:lid"] },
      [8000 - 5 * pin, 2000 - 5 * pin],
    ],
  ])("of %o changes the right bodies", async (fields, volumes) => {
    const { bodies } = await evaluate(
      ...block,
      ...second,
      disc,
      extrudeStep("pin", "disc", { distance: 12, ...fields }),
    );
    expect(rounded(bodies.map(({ volume }) => volume))).toEqual(rounded(volumes));
  });

  // With no body present, a join falls back to making one and takes the given name, while a cut
  // has nothing sensible to do and reports an error.
  it("makes a new body where there is none to join, and fails where there is none to cut", async () => {
    const named = extrudeStep("pin", "disc", { operation: "join", resultBodyName: "Pin" });
    expect((await evaluate(disc, named)).bodies).toMatchObject([{ id: "body:pin", name: "Pin", color: "#B8BCC2" }]);
    const cut = extrudeStep("pin", "disc", { operation: "cut" });
    expect(await outcome(disc, cut)).toBe("Nothing to cut: the document has no body");
  });
});

describe("an extruded face", () => {
  // The direction decides whether material is added or removed, whatever the operation says: -5
  // with "join" still lowers the block to 15. Through all with nothing above ends 1 mm over the
  // body, at 21, and the start offset of -4 does not alter that.
  it.each<[fields: Partial<ExtrudeFeature>, height: number]>([
    [{ distance: 5, operation: "new" }, 25],
    [{ distance: -5, operation: "join" }, 15],
    // There is nothing above it but the margin; zero counts as outwards.
    [{ distance: 0, extent: { kind: "throughAll" }, startOffset: -4 }, 21],
  ])("of %o moves on under its name", async (fields, height) => {
    const { bodies } = await evaluate(...block, extrudeStep("push", top, fields));
    expect(bodies).toHaveLength(1);
    expect(bodies[0]?.volume).toBeCloseTo(400 * height, 6);
    // The moved face has to be found under the key it had before the push, so that later steps
    // that refer to it still work.
    const face = bodies[0]?.faces.find(({ key }) => key === top.key);
    expect(face?.centroid[2]).toBeCloseTo(height, 9);
  });

  it("has to be planar", async () => {
    const pin = [sketchStep("disc", circles([0, 0, 3])), extrudeStep("pin", "disc")];
    const wall = faceRef(await evaluate(...pin), "body:pin", "pin:side:0:circle0");
    expect(await outcome(...pin, extrudeStep("push", wall))).toBe("Only planar faces can be extruded");
  });
});

/** The discs with these numbers in a row of them. */
const discs = (...numbers: readonly number[]) => {
  // The position follows from the number and not from the place in the list, so leaving one disc
  // out does not move the others.
  const regions = numbers.map((n) => ({ n, at: [5 + 10 * n, 5] as const }));
  // The region memory ties each region's key to its number `n`. With discs 1, 2 and 3 the numbers
  // stay as they are and are not counted from 0 again.
  return sketchStep(
    "discs",
    {
      points: Object.fromEntries(regions.map(({ n, at }) => [`centre${n}`, at])),
      curves: Object.fromEntries(
        regions.map(({ n }) => [`disc${n}`, { kind: "circle", center: `centre${n}`, radius: 3 } as const]),
      ),
    },
    onXY(10),
    {
      regionMemory: regions.map(({ n, at }) => ({
        key: `disc${n}`,
        sample: at,
        area: 9 * Math.PI,
        box: [0, 0, 1, 1],
        n,
      })),
    },
  );
};

it("keeps the names of pockets when another one is removed", async () => {
  const plate = [sketchStep("square", rectangle([0, 0], 40, 10)), extrudeStep("plate", "square")];
  const cut = extrudeStep("pockets", "discs", { operation: "cut", distance: -4 });
  // The floor is picked while four pockets exist, then used in a model where the first is gone. If
  // the pockets were renumbered, this key would point at the neighbour.
  const floor = faceRef(await evaluate(...plate, discs(0, 1, 2, 3), cut), "body:plate", "pockets:end:2");
  const { bodies, warnings } = await evaluate(
    ...plate,
    discs(1, 2, 3),
    cut,
    extrudeStep("dig", floor, { distance: -1 }),
  );
  expect(warnings).toEqual({});
  // Three pockets of 4 mm and 1 mm more in one of them make 13 mm of disc.
  expect(bodies[0]?.volume).toBeCloseTo(4000 - Math.PI * 9 * 13, 6);
  // Disc 2 has its centre at x = 25, and its floor lies at 10 - 4 - 1 = 5, which shows that the
  // right pocket was deepened.
  expect(rounded(bodies[0]?.faces.find(({ key }) => key === "pockets:end:2")?.centroid)).toEqual([25, 5, 5]);
});
