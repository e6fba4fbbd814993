/*
 * Builds a knob from a cylinder, cuts flutes into its side, rounds the edges and ends with a blind
 * hole from below. Height drives the first two extrudes, while depth is used by the last step
 * alone, so a change of depth leaves the shape before it as it was.
 */
import { XY, type Modeller } from "./part.ts";

const FLUTES = 8;

/** A fluted knob with two fillets, which take the library long, and as its last step the hole for the shaft. */
export async function modelKnob(part: Modeller): Promise<void> {
  await part.ask("parameter.create", { name: "height", value: 14 });
  await part.ask("parameter.create", { name: "depth", value: 8 });
  const { bodyId } = await part.step("extrude", "Knob", {
    profile: await part.sketch("Outline", XY, { kind: "circle", cx: 0, cy: 0, radius: 18 }),
    distanceExpression: "height",
  });
  // Centres at 19 and a radius of 3 reach in to 16, so each flute is 2 mm deep in the knob of
  // radius 18.
  const flutes = Array.from({ length: FLUTES }, (_, index) => {
    const angle = (2 * Math.PI * index) / FLUTES;
    return { kind: "circle", cx: 19 * Math.cos(angle), cy: 19 * Math.sin(angle), radius: 3 };
  });
  const cut = { operation: "cut", targetBodyId: bodyId };
  await part.step("extrude", "Flutes", {
    ...cut,
    profile: await part.sketch("Flutes", XY, ...flutes),
    distanceExpression: "height",
  });
  // The flutes must be cut first, since a plain cylinder has no such ridges to round.
  await part.step("fillet", "Ridges", { edges: [{ bodyId, select: "|Z" }], radius: 1 });
  await part.step("fillet", "Rim", { edges: [{ bodyId, select: ">Z" }], radius: 0.5 });
  await part.step("extrude", "Shaft", {
    ...cut,
    profile: await part.sketch("Shaft", XY, { kind: "circle", cx: 0, cy: 0, radius: 3 }),
    distanceExpression: "depth",
  });
}
