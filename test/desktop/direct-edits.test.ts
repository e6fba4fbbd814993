/*
 * Edits a part that came from a STEP file as a user would, by clicking faces in the view: it moves
 * a hole, offsets the top and deletes a fillet. `userAt` turns points of the model into clicks by
 * way of the camera pose that the canvas reports, and checks each selection by the area shown.
 * Volumes worked out by hand prove each result, through undo and redo, in the saved file's steps
 * and after reopening.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { serializeProject } from "#foundation/model/project-file/write-project.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";

import { blended, drilled } from "../support/kernel/edited-part.ts";
import { importOfSolids } from "../support/kernel/import-of-solids.ts";
import { createAppHome } from "../support/program/start-app.ts";

const { PI } = Math;
const POSE: CameraPose = { target: [20, 15, 12], distance: 130, yaw: -1.15, pitch: 0.7 };
const PATIENTLY = { timeout: 120_000 };

/** A plate of 40 × 30 × 10 from a STEP file, with a hole of radius 3 in two halves and a fillet of 3 along its front. */
function importedProject(): string {
  registerDocumentModel();
  return serializeProject({
    appVersion: "1",
    projectName: "Plate",
    features: [importOfSolids(blended("fillet", drilled(), 3, [20, 0, 10]))],
    createdAt: "2026-01-01T00:00:00.000Z",
    viewState: { workspace: { pose: POSE } },
  });
}

/**
 * Writes a number as the page is expected to: 30π with two decimals becomes "94.25", and thousands
 * get a comma.
 */
const shown = (number: number, decimals: number): string =>
  number.toLocaleString("en-US", { maximumFractionDigits: decimals });

function userAt(page: Page) {
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const sees = (text: string, timeout: number) => page.getByText(text).filter({ visible: true }).waitFor({ timeout });

  /** Tries again while the camera or the model is still on its way; the face is known by its area. */
  async function selectFace(point: Vec3, area: number): Promise<void> {
    const attempt = async (): Promise<boolean> => {
      const { x, y, width, height } = await page
        .locator("canvas")
        .first()
        .evaluate((canvas) => canvas.getBoundingClientRect().toJSON());
      // Waits for a canvas that is not busy. Without a pose, parsing the empty text throws, and
      // the poll tries again.
      const pose = JSON.parse((await page.locator("canvas[aria-busy=false]").getAttribute("data-pose")) ?? "");
      // A point that can't be projected falls back to the canvas's corner; the expected area then
      // doesn't appear and the attempt is repeated.
      const [left, top] = projectToScreen(viewProjection(pose, width / height), point, width, height) ?? [0, 0];
      // Drops what an earlier attempt may have selected, so that the area shown is that of this
      // click.
      await page.keyboard.press("Escape");
      await page.mouse.click(x + left, y + top);
      // Throws when the area doesn't show in time. The poll takes that as a failed attempt, not as
      // the end of the test.
      await sees(`Face area: ${shown(area, 2)} mm²`, 5000);
      return true;
    };
    await expect.poll(attempt, PATIENTLY).toBe(true);
  }

  // The button's name goes on after the colon with the present value, so only its beginning is
  // matched.
  async function enter(label: string, text: string): Promise<void> {
    await button(new RegExp(`${label}: `, "u")).click();
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  }

  // Enter confirms the tool; the edit counts as done when a button with the step's name is there.
  async function finish(step: string): Promise<void> {
    await page.keyboard.press("Enter");
    await button(step).waitFor(PATIENTLY);
  }

  async function measure(volume: number): Promise<void> {
    await page.getByRole("treeitem").first().click();
    await sees(`${shown(volume, 1)} mm³`, PATIENTLY.timeout);
  }
  return { button, selectFace, enter, finish, measure };
}

it("moves a hole, offsets a face and deletes a fillet of an imported part", { timeout: 600_000 }, async () => {
  const home = createAppHome();
  const file = join(home.folder, "Plate.orvk");
  writeFileSync(file, importedProject());
  const { page, ended } = await home.start([file]);
  const { button, selectFace, enter, finish, measure } = userAt(page);
  await page.getByRole("heading", { name: "Plate" }).waitFor();
  await button("Toggle items panel").click();
  await button("Toggle history panel").click();

  // One half of the hole's wall: half of 2π · 3 · 10 is 30π, about 94.25. The point lies 3 away
  // from the hole's axis at x = 10, y = 15.
  await selectFace([8.8, 17.75, 8.5], 30 * PI);
  await page.keyboard.press("m");
  // The two slides add up to the vector [18, 4, 0] that the saved step must hold, and bring the
  // axis to x = 28, y = 19.
  await enter("Slide 1", "18");
  await enter("Slide 2", "4");
  await finish("Move Face 1");

  // The click goes where the hole was.
  await selectFace([10, 15, 10], 40 * 27 - 9 * PI);
  await button(/^Offset Face/u).click();
  await enter("Offset distance", "2.5");
  await finish("Offset Face 1");
  // The offset raises the plate from 10 to 12.5. With the hole through it and no fillet, that
  // makes about 14,646.6 mm³.
  const sharp = 12.5 * (1200 - 9 * PI);
  // Along its length of 40 the fillet lacks a 3 × 3 square less a quarter disc, about 77.3 mm³ in
  // all, which leaves about 14,569.3.
  const rounded = sharp - 40 * 9 * (1 - PI / 4);
  await measure(rounded);

  // A quarter of a cylinder of radius 3 and length 40 has an area of 60π. The point is the middle
  // of its arc, which rose by 2.5 with the top: the axis is now at y = 3, z = 9.5.
  await selectFace([20, 0.88, 11.62], 40 * 1.5 * PI);
  await page.keyboard.press("Delete");
  await page.getByText("Removes 1 face and heals the body").waitFor();
  await finish("Delete Face 1");
  await measure(sharp);
  await page.keyboard.press("Control+Z");
  await measure(rounded);
  await page.keyboard.press("Control+Shift+Z");
  await measure(sharp);

  await page.keyboard.press("Control+S");
  // The dot in the heading marks unsaved work. Once it has gone the file is written, and reading
  // it is no longer too early.
  await page.locator("h1").filter({ hasNotText: "•" }).waitFor();
  expect(parseProjectFile(readFileSync(file, "utf8")).features).toMatchObject([
    { kind: "importStep" },
    { kind: "moveFace", vector: [18, 4, 0] },
    { kind: "offsetFace", distance: 2.5 },
    { kind: "deleteFace" },
  ]);
  await button("Close").click();
  await ended;

  const again = await home.start([file]);
  const reopened = userAt(again.page);
  await again.page.getByRole("heading", { name: "Plate" }).waitFor();
  const items = reopened.button("Toggle items panel");
  // The panel may open by itself after the restart, and a click would then close it.
  if ((await items.getAttribute("aria-pressed")) !== "true") await items.click();
  await reopened.measure(sharp);
});
