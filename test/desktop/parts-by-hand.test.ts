// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import { expect, it } from "vitest";

import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";

import { Modeller } from "../support/program/modeller.ts";
import type { Position, Sketcher } from "../support/program/sketcher.ts";

const { PI } = Math;
/**
 * Twenty minutes for each test, in milliseconds.
 */
const PATIENT = { timeout: 1_200_000 };

/**
 * Area of a circle from its diameter, the measure that is typed in the sketches too: disc(10) is
 * about 78.54.
 */
const disc = (diameter: number): number => (PI * diameter ** 2) / 4;
/** The readout has one decimal. */
const about = (...volumes: readonly number[]) => volumes.map((volume) => expect.closeTo(volume, 0.8));

/** A closed outline whose sides, but for the last, get their lengths typed. */
async function outline(sketch: Sketcher, start: Position, ...corners: readonly Position[]): Promise<void> {
  await sketch.tool("l");
  await sketch.click(start);
  for (const [index, corner] of corners.entries()) {
    // Each side starts at the corner before it, the first one at start.
    const [u, v] = corners[index - 1] ?? start;
    // The pointer gives the direction and the typed number the length. From (80, 0) to (80, 10) it
    // types 10.
    await sketch.hover(corner);
    await sketch.type(String(Math.hypot(corner[0] - u, corner[1] - v)));
  }
  // Clicking the start again closes the outline. The last side gets no number, as its length
  // follows from the others.
  await sketch.click(start);
}

async function rectangle(sketch: Sketcher, [u, v]: Position, width: number, height: number): Promise<void> {
  await sketch.tool("r");
  await sketch.click([u, v]);
  await sketch.hover([u + width, v + height]);
  // The digits go in one by one and Tab moves on to the height: a width of 100 is pressed as 1, 0,
  // 0, Tab. Width is thus the first dimension of the sketch, which the enclosure test changes as
  // d1.
  await sketch.press(...String(width).split(""), "Tab");
  await sketch.type(String(height));
}

async function circle(sketch: Sketcher, centre: Position, diameter: number): Promise<void> {
  await sketch.tool("c");
  await sketch.click(centre);
  await sketch.type(String(diameter));
}

async function offsetPlane(user: Modeller, name: string, base: string, offset: number): Promise<void> {
  await user.run("Offset Plane");
  await user.choose("Reference plane", base);
  await user.enter("Plane offset", offset);
  await user.finish(name);
}

it("makes an L bracket with fillets, a rib and counterbored holes", PATIENT, async () => {
  const user = await Modeller.inNewProject();
  const { sketch } = user;
  await user.lookFrom("front");
  await outline(sketch, [0, 0], [80, 0], [80, 10], [10, 10], [10, 60], [0, 60]);
  await sketch.finish();
  await user.lookFrom("iso");
  // A point within the L, in its foot: the profile was drawn from the front, so it lies in the
  // plane y = 0.
  await user.click([40, 0, 5]);
  await user.press("e");
  await user.enter("Extrude distance", 40);
  await user.finish("Extrude 1");

  await user.lookFrom("iso");
  await user.press("f");
  // The inner edge between foot and upright, then the two upright edges at the end of the foot.
  // The first fillet adds material, the other two take some away.
  await user.click([10, 30, 10], [80, 0, 5], [80, 40, 5]);
  await user.press("Enter");
  await user.enter("Fillet radius", 5);
  await user.finish("Fillet 1");

  await offsetPlane(user, "Plane 1", "XZ", 20);
  await user.select("Plane 1");
  await sketch.tool("l");
  // From the upright at height 40 down to the foot at x = 40. Together with the bracket's corner
  // this line bounds a triangle with sides of 30.
  await sketch.click([10, 40], [40, 10]);
  await sketch.finish();
  await user.lookFrom("iso");
  await user.select("Sketch 2");
  await user.run("Rib");
  await user.enter("Rib thickness", 4);
  await user.finish("Rib 1");

  await user.click([70, 6, 10]);
  await user.run("Hole");
  // The last click takes away the hole that the tool begins with.
  await user.click([68, 9, 10], [68, 31, 10], [48.2, 20, 10]);
  await user.choose("Hole type", "Counterbore");
  await user.choose("Hole size", "M5");
  await user.enter("Counterbore depth", 4);
  await user.finish("Hole 1");

  // What a fillet of radius 5 adds or removes per unit of length: the square of 25 less a quarter
  // of a circle, about 5.37.
  const corner = 25 - disc(10) / 4;
  const bracket = (foot: number): number => {
    // The inner fillet runs along all 40 of the depth, the two outer ones along the thickness of
    // the foot. With a foot of 10 that leaves 5.37 × 20, about 107.
    const fillets = corner * (40 - 2 * foot);
    // A triangle 4 thick, less the corner that the fillet fills already. The sloping line stays
    // where it is, so a foot of 13 shortens both sides from 30 to 27.
    const rib = 4 * ((40 - foot) ** 2 / 2 - corner);
    // Each hole is 10 wide for the first 4 of its depth and 5.5 wide through the rest of the foot.
    const holes = 2 * (4 * disc(10) + (foot - 4) * disc(5.5));
    // Foot and upright in section, 40 deep. The upright keeps its typed 50 above the foot, hence
    // the fixed 10 × 50 = 500. With a foot of 10 the whole comes to about 52,972.
    return 40 * (80 * foot + 500) + fillets + rib - holes;
  };
  expect(await user.volumes("Body 1")).toEqual(about(bracket(10)));
  const again = await user.reopen();
  expect(await again.volumes("Body 1")).toEqual(about(bracket(10)));
  // The second length typed in the outline is the side from (80, 0) to (80, 10), the thickness of
  // the foot. Changing it after reopening shows that the steps can still be computed anew from the
  // saved project.
  await again.changeDimension("Sketch 1", "d2", 13);
  expect(await again.volumes("Body 1")).toEqual(about(bracket(13)));
});

it("makes an enclosure with bosses, vents and a lettered lid", PATIENT, async () => {
  const LID = "Body 1 (split)";
  const user = await Modeller.inNewProject();
  const { sketch } = user;
  await user.lookFrom("top");
  await rectangle(sketch, [0, 0], 100, 60);
  await sketch.finish();
  await user.click([50, 30, 0]);
  await user.press("e");
  await user.enter("Extrude distance", 30);
  await user.finish("Extrude 1");

  await user.lookFrom("iso");
  await user.select("Body 1");
  await user.run("Split Body");
  await user.choose("Split plane", "XY");
  await user.enter("Split plane offset", 27);
  await user.finish("Split 1");

  await user.click([50, 30, 30]);
  await sketch.tool("k");
  await sketch.click([20, 20]);
  await user.page.keyboard.type("LIFT");
  await sketch.press("Enter");
  await sketch.finish();
  await user.lookFrom("iso");
  await user.select("Sketch 2");
  await user.run("Emboss");
  await user.enter("Emboss height", 0.8);
  await user.finish("Emboss 1");
  await user.item(LID).hover();
  // The lid lies on the face at height 27 that is clicked next, so it has to be out of the way.
  await user.item(LID).getByRole("button", { name: "Hide" }).click();

  await user.click([70, 40, 27]);
  await user.press("h");
  await user.enter("Wall thickness", 2);
  await user.finish("Shell 1");

  await user.lookFrom("top");
  // The floor inside the box, 2 above the ground since the shell was made. The bosses stand on it.
  await user.click([50, 30, 2]);
  await circle(sketch, [20, 40], 8);
  await circle(sketch, [80, 40], 8);
  await sketch.finish();
  await user.select("Sketch 3");
  await user.press("e");
  await user.enter("Extrude distance", 12);
  await user.finish("Extrude 2");

  await user.lookFrom("iso");
  await user.click([50, 0, 20]);
  await rectangle(sketch, [20, 10], 4, 12);
  await sketch.finish();
  await user.lookFrom("iso");
  await user.click([22, 0, 16]);
  await user.press("e");
  await user.choose("Extrude operation", "New body");
  await user.choose("Sides", "Symmetric");
  // Symmetric, so 3 to either side of the wall's outer face: enough to pass through a wall of 2.
  // The clicks at y = -3 below meet the outer ends of these bodies.
  await user.enter("Extrude distance", 6);
  await user.finish("Extrude 3");
  await user.select("Body 3");
  await user.run("Pattern");
  await user.enter("Pattern spacing", 15);
  await user.enter("Pattern count", 4);
  await user.finish("Pattern 1");
  await user.run("Subtract");
  // First the box that is cut, then the four bodies that cut it, 15 apart from x = 22 on.
  await user.click([90, 0, 20], [22, -3, 16], [37, -3, 16], [52, -3, 16], [67, -3, 16]);
  await user.press("Enter");
  await user.finish("Subtract 1");

  // The second sketch is the lettering. L, I, F and T are one closed shape each, hence four
  // profiles. Their areas are taken from the saved project because they depend on the font.
  const lettering = (await user.save()).filter(isSketchFeature).slice(1, 2).flatMap(sketchProfiles);
  expect(lettering).toHaveLength(4);
  const letters = 0.8 * lettering.reduce((sum, { area }) => sum + area, 0);
  // The box is 27 high, hollow above a floor of 2 and within walls of 2, with two bosses added and
  // four vents of 4 × 12 × 2 removed. For a length of 100 that is 27,600 + 1,206 - 384, about
  // 28,422. The lid is 3 thick plus its letters, which don't grow with the length.
  const boxAndLid = (length: number) =>
    about(length * 60 * 27 - (length - 4) * 56 * 25 + 2 * 12 * disc(8) - 4 * 4 * 12 * 2, length * 60 * 3 + letters);
  expect(await user.volumes("Body 1", LID)).toEqual(boxAndLid(100));
  const again = await user.reopen();
  expect(await again.volumes("Body 1", LID)).toEqual(boxAndLid(100));
  await again.changeDimension("Sketch 1", "d1", 120);
  expect(await again.volumes("Body 1", LID)).toEqual(boxAndLid(120));
});

/** 40 high, between radii of 8 and 25 that are both made less. */
const frustum = (less: number): number => (PI * 40 * ((25 - less) ** 3 - (8 - less) ** 3)) / (3 * 17);

/** Handle, knob and funnel. */
const parts = (brim: number) =>
  about(
    disc(12) * (40 + 20 * PI),
    disc(40) * brim + disc(20) * 20,
    frustum(0) - frustum((2 * Math.hypot(40, 17)) / 40),
  );

// The expected handle is a disc of 12 along two straight pieces of 20 and a half circle of radius
// 20. The funnel is the full cone less the cavity: a wall of 2 measured square to the slope takes
// 2 × 43.46 / 40, about 2.17, off each radius.
it("revolves a knob, sweeps a handle and lofts a funnel on construction planes", PATIENT, async () => {
  const user = await Modeller.inNewProject();
  const { sketch } = user;
  await offsetPlane(user, "Plane 1", "XZ", -30);
  await offsetPlane(user, "Plane 2", "XY", 10);
  await offsetPlane(user, "Plane 3", "XY", 50);

  await user.select("Plane 1");
  await outline(sketch, [0, 0], [20, 0], [20, 10], [10, 10], [10, 30], [0, 30]);
  await sketch.finish();
  await user.select("Plane 2");
  await circle(sketch, [40, -30], 12);
  await circle(sketch, [-60, -30], 16);
  await sketch.finish();
  await user.select("Plane 3");
  await circle(sketch, [-60, -30], 50);
  await sketch.finish();
  await user.select("Plane 1");
  await sketch.tool("l");
  await sketch.click([40, 10], [40, 30]);
  await sketch.tool("a");
  // One click is enough, since the arc goes on from the end of the line. It rises from height 30
  // to 50 and comes down at x = 80.
  await sketch.click([80, 30]);
  await sketch.tool("l");
  await sketch.click([80, 30], [80, 10]);
  await sketch.finish();

  await user.lookFrom("iso");
  await user.press("Escape", "w");
  // The profile is clicked beside its centre, where the path begins. The other three points lie on
  // the pieces of the path, in order.
  await user.click([43, -32, 10], [40, -30, 24], [60, -30, 50], [80, -30, 20]);
  await user.press("Enter");
  await user.finish("Sweep 1");

  await user.click([14, -30, 5]);
  await user.press("v");
  await user.finish("Revolve 1");

  await user.run("Loft");
  await user.click([-60, -30, 10], [-60, -30, 50]);
  await user.press("Enter");
  await user.finish("Loft 1");
  await user.lookFrom("iso");
  await user.press("h");
  await user.click([-50, -30, 50]);
  await user.lookFrom("bottom");
  // Both ends are taken out of the shell, the wide one from above and the narrow one from below,
  // which leaves an open funnel.
  await user.click([-56, -32, 10]);
  await user.press("Enter");
  await user.enter("Wall thickness", 2);
  await user.finish("Shell 1");

  const bodies = ["Sweep 1", "Revolve 1", "Loft 1"];
  expect(await user.volumes(...bodies)).toEqual(parts(10));
  const again = await user.reopen();
  expect(await again.volumes(...bodies)).toEqual(parts(10));
  // The second side of the knob's outline is the height of its brim. Handle and funnel have to
  // keep their volumes.
  await again.changeDimension("Sketch 1", "d2", 16);
  expect(await again.volumes(...bodies)).toEqual(parts(16));
});
