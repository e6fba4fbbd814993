/** What an agent sees of the window's model. */
import { resolve } from "node:path";
import { expect, it } from "vitest";

import { pixelsOfOwnPng } from "../support/files/own-png.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { agentIn } from "../support/program/window-agent.ts";

const VIEWS = [
  { view: "front", section: { axis: "y" } },
  { view: { azimuth: 130, elevation: -25 }, projection: "perspective" },
  { view: "top", focus: { center: [0, 0, 10], radius: 15 } },
];

/**
 * A pixel takes four bytes, the last of which is its opacity: pixel 2 is judged by byte 11. More
 * than half opaque counts as covered.
 */
const isCovered = (pixels: Uint8Array): readonly boolean[] =>
  Array.from({ length: pixels.length / 4 }, (_, pixel) => (pixels[4 * pixel + 3] ?? 0) > 127);

it("draws the same shapes with and without the graphics device, and leaves the user's view alone", async () => {
  const { page } = await createAppHome().start([resolve("examples/gearbox-cover.orvk")]);
  const ask = await agentIn(page, "Gearbox cover");
  const render = async (params: object) => {
    const { data, renderer } = Object(await ask("view.render", params));
    return { renderer, pixels: pixelsOfOwnPng(Buffer.from(data, "base64")) };
  };
  const userView = async (): Promise<string> => Object(await ask("view.render", { userView: true })).data;
  // Taken before the other pictures and compared with one taken after them, so a camera that moved
  // would show.
  const before = await userView();
  for (const view of VIEWS) {
    // Only a transparent background lets opacity tell the model from what is behind it, and drawn
    // axes would count as part of the shape.
    const options = { ...view, background: "transparent", axes: false };
    // oxlint-disable-next-line no-await-in-loop -- the view draws one picture at a time
    const [gpu, software] = [await render(options), await render({ ...options, renderer: "software" })];
    expect([gpu.renderer, software.renderer]).toEqual(["gpu", "software"]);
    const shape = isCovered(software.pixels);
    const differing = isCovered(gpu.pixels).filter((covered, pixel) => covered !== shape[pixel]).length;
    // Edges may fall differently in the two: of 100,000 pixels, fewer than 2,000 may disagree.
    expect(differing / shape.length).toBeLessThan(0.02);
    // Two empty pictures would agree as well, so the model has to cover more than a tenth.
    expect(shape.filter(Boolean).length / shape.length).toBeGreaterThan(0.1);
  }
  // Compared outside of expect, so that a failure prints false and not two whole pictures.
  const isUnmoved = (await userView()) === before;
  expect(isUnmoved).toBe(true);
});
