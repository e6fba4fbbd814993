/*
 * Revolves profiles through the whole chain of steps and compares the results with values worked
 * out by hand: volumes, where the far end lands, and which errors are raised. Two tests edit the
 * angle or the profile afterwards and check that a fillet stays on its edge, which rests on faces
 * keeping their keys.
 */
import { describe, expect, it } from "vitest";

import type { RevolveFeature } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import { withPresentReferences } from "#foundation/model/references/follow-references.ts";
import { disc, ellipse, revolved, SLANTED, square, WORLD, xy } from "#test/support/kernel/profile-steps.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import { polygon, together } from "#test/support/kernel/solid-steps.ts";
import { writtenSketch, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";
import { near } from "#test/support/values/near.ts";

const { PI } = Math;
type Fields = Partial<RevolveFeature>;

// Both stages expect the same volumes. A square of 4 at distance 10 gives 16 · 20π; for a coil the
// way round is multiplied by the turns, and the pitch doesn't enter.
describe.each([WORLD, SLANTED])("$name", (stage) => {
  // Area times the way of the centroid.
  it.each<[string, WrittenSketch, Fields, volume: number]>([
    ["a ring", square(4, 10), {}, 16 * 20 * PI],
    ["a rod, from a profile that touches the axis", square(4, 2), { angle: -360 }, 64 * PI],
    ["a quarter of a round ring", disc(2, 10), { angle: -90 }, 4 * PI * 5 * PI],
    ["two rings", together(square(2, 5), disc(1, 10)), {}, 40 * PI + 20 * PI * PI],
    ["one ring, which holds one from beyond the axis", together(square(4, 10), disc(1, -10)), {}, 320 * PI],
    ["a spring", disc(1, 10), { helix: { pitch: 3, turns: 35.5 } }, 35.5 * 20 * PI * PI],
    ["a left-handed square coil", square(2, 10), { helix: { pitch: -3, turns: 4.5, leftHanded: true } }, 4.5 * 80 * PI],
    ["a flat coil", ellipse([10, 0], 3, 1), { helix: { pitch: 3, turns: 2.5 } }, 2.5 * 60 * PI * PI],
    ["less than a turn of a tall profile", square(2, 10), { helix: { pitch: 2, turns: 0.9 } }, 0.9 * 80 * PI],
  ])("makes %s", { timeout: 120_000 }, async (_name, profile, fields, volume) => {
    const { volume: built, faces } = (await showModel(...revolved(stage, profile, fields))).body("f");
    expect(built / volume).toBeCloseTo(1, 5);
    expect(faces.filter(({ key }) => key.includes(":new"))).toEqual([]);
  });
});

// The profile starts at [10, 0, 0]. 1.25 turns at pitch 4 end a quarter turn on and 5 higher; the
// left hand changes the side but not the climb, while a negative pitch changes both.
it.each<[Fields, end: readonly number[]]>([
  [{ angle: 90 }, [0, 10, 0]],
  [{ angle: -90 }, [0, -10, 0]],
  [{ helix: { pitch: 4, turns: 1.25 } }, [0, 10, 5]],
  [{ helix: { pitch: 4, turns: 1.25, leftHanded: true } }, [0, -10, 5]],
  [{ helix: { pitch: -4, turns: 1.25 } }, [0, -10, -5]],
])("with %j ends at %j", async (fields, end) => {
  const model = await showModel(...revolved(WORLD, square(2, 10), fields));
  expect(model.centroid("f", "f:end:0")).toEqual(near(end));
});

it("keeps a later fillet on its edge when the angle changes", async () => {
  const model = await showModel(...revolved(WORLD, square(4, 10), { angle: 100 }));
  // The upper flat side: the square reaches from −2 to 2, so this face lies at height 2.
  const side = model.body("f").faces.find(({ centroid }) => centroid[2] > 1.9)?.key ?? "";
  const rounded = await model.rounded("f", "f:end:0", side);
  expect((await rounded.edited("f", { angle: 250 })).besideRound("f")).toEqual(rounded.besideRound("f"));
});

// As projects refer to it: after the first curve with its middle in the plane of the shoulder.
it.each<[string, hub: number, shoulder: string, bore: number, angle?: number]>([
  ["a solid hub twice as high as the flange", 10, "line0", 0],
  ["such a hub, cut open in the same edit,", 10, "line0", 0, 300],
  ["a bored hub twice as high as the flange", 10, "line0#2", 4],
  ["a hub that is then twice as high", 12, "line3", 0],
])("keeps a fillet round the foot of %s when the flange gets thicker", async (_, hub, shoulder, bore, angle = 360) => {
  // The hub's inner line, line0, has its middle at half the hub's height. With a hub of 10 and a
  // flange of 5 that is in the plane of the shoulder, which takes its name; at a thickness of 6 it
  // no longer is. With a hub of 12 it is the other way round.
  const flange = (thickness: number) =>
    polygon([bore, hub], [bore, 0], [30, 0], [30, thickness], [20, thickness], [20, hub]);
  const model = await showModel(...revolved(WORLD, flange(5)));
  const rounded = await model.rounded("f", `f:side:0:${shoulder}`, "f:side:0:line4");
  // Before the second run each step takes over the references noted as moved in the first, side
  // names among them.
  const thicker = rounded.steps
    .slice(1)
    .map((step) => (step.id === "profile" ? Object.assign({ ...step }, writtenSketch(flange(6))) : step))
    .map((step) => (step.id === "f" ? Object.assign({ ...step }, { angle }) : step))
    .map((step) => withPresentReferences(step, rounded.result.movedReferences?.[step.id]));
  // From a flange of 5 to one of 6 the foot of the hub rises by 1, and the fillet with it.
  const [, , heightBefore] = rounded.centroid("f", "round:round:0");
  expect((await showModel(...thicker)).centroid("f", "round:round:0")[2] - heightBefore).toBeCloseTo(1);
});

// The square at 1 with side 4 reaches from −1 to 3 and so over the axis; the last one merely
// touches it, which a coil doesn't allow.
it.each<[WrittenSketch, Fields, message: string]>([
  [square(4, 10), { angle: 0.05 }, "Revolve angle must be between 0.1° and 360°"],
  [square(4, 1), {}, "The profile crosses the revolve axis"],
  [
    square(2, 10),
    { helix: { pitch: 2, turns: 3 } },
    "the profile is 2 mm tall along the axis, more than the pitch of 2 mm",
  ],
  [square(2, 10), { helix: { pitch: 3, turns: 201 } }, "The number of turns must be between 0.01 and 200"],
  [square(2, 1), { helix: { pitch: 3, turns: 2 } }, "a profile corner lies on the axis"],
])("refuses (%#)", async (profile, fields, message) => {
  await expect(showModel(...revolved(WORLD, profile, fields))).rejects.toThrow(message);
});

// The axis runs along this profile's normal, so the profile would turn within its own plane and
// sweep no volume.
it("refuses an axis square to the profile", async () => {
  await expect(showModel(...revolved(WORLD, square(4, 10), {}, xy()))).rejects.toThrow("must not be perpendicular");
});
