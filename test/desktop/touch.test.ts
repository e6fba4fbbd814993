// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import { expect, it } from "vitest";

import { decodePng } from "#foundation/formats/heightmap/read-png.ts";

import { fingersOn } from "../support/program/fingers.ts";
import { sketcher } from "../support/program/sketcher.ts";
import { createAppHome } from "../support/program/start-app.ts";

/** An empty project on a phone. */
async function phone(width: number, height: number) {
  const { page } = await createAppHome().start();
  await page.setViewportSize({ width, height });
  const { tap, tapAt } = await fingersOn(page);
  // Playwright ignores exact when the name is a pattern, so /^Width/u also finds a longer name.
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  await tap(button("New project"));
  await page.waitForSelector("[data-kernel-status=ready]");
  return { page, button, tap, tapAt };
}

it("draws and extrudes a plate of typed sizes with fingers alone", async () => {
  const { page, button, tap, tapAt } = await phone(390, 844);
  await tap(button("Sketch"), button("New Sketch on XY"), button("Rectangle"));
  // The tool's card leaves the view cube free.
  await page.locator(".kor-cube-face[data-visible=true] [data-cell$=':0:0']").first().click({ trial: true });
  // The first corner of the rectangle. The typed sizes then take the place of a second tap.
  await tapAt(await sketcher(page).placeOf([-5, 5]));
  // The digits are buttons on the screen and are tapped one by one: 3 and 0 make 30, and no
  // keyboard event is sent.
  await tap(button(/^Width/u), button("3"), button("0"), button("Apply"));
  await tap(button(/^Height/u), button("2"), button("0"), button("Apply"));
  await tap(button("Finish sketch"), button("Extrude"));
  await tap(page.getByText("0 mm", { exact: true }), button("5"), button("Apply"), button("Commit tool"));
  const body = page.getByText("Body 1", { exact: true });
  await tap(button("Toggle items panel"), body);
  // The sizes typed above come back in order: width 30, height 20 and the extruded 5.
  await page.getByText("30 × 20 × 5 mm").waitFor();

  // On a busy machine the fingers may stay too long for a tap.
  const undo = async (): Promise<number> => {
    // Two places in one call are two fingers at once, which is the gesture for undo. The poll
    // repeats it each second until the body is gone.
    await tapAt([100, 700], [200, 700]);
    return body.count();
  };
  await expect.poll(undo, { interval: 1000 }).toBe(0);
});

it("draws the view below tools that scroll, and tells these apart without their names", async () => {
  // The phone lies on its side, so only 390 pixels of height are left for the tools.
  const { page, button, tap } = await phone(844, 390);
  const tools = page.locator("[data-chrome=tools-column] button");
  const column = await page.locator("[data-chrome=tools-column] > *").boundingBox();
  const { x = 0, y = 0, height = 0 } = column ?? {};
  const brightnessBelow = async (): Promise<number | undefined> => {
    const { values, width } = await decodePng(await page.screenshot());
    // The image is stored row by row, so a pixel is found at row times width plus column. The one
    // read lies 20 pixels below the column and 20 to the right of its left edge.
    return values[Math.round(y + height + 20) * width + Math.round(x + 20)];
  };
  // A hole through the page would be 0, and the empty view nearly is.
  await expect.poll(brightnessBelow).toBeGreaterThan(0.03);

  for (const group of ["Sketch", "Add", "Construct", "Transform", "Tools"]) {
    await tap(button(group));
    const icons = await tools.evaluateAll((all) => all.map((tool) => tool.querySelector("svg")?.innerHTML));
    // The set drops equal drawings, so it is smaller than the list as soon as two tools share an
    // icon. Two tools without any icon would count as equal too.
    expect(new Set(icons).size).toBe(icons.length);
    await tap(tools.first());
  }
});
