// oxlint-disable no-await-in-loop -- a pointer is at one place at a time
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";

import { readZipDirectory } from "#foundation/basics/bytes/zip/read-zip.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { serializeProject } from "#foundation/model/project-file/write-project.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";

import { boxAndLid } from "../support/kernel/box-and-lid.ts";
import { byMouse } from "../support/program/hands.ts";
import { createAppHome } from "../support/program/start-app.ts";

/**
 * Written into the project file, so the window opens with this camera and placeOf can compute
 * where a point is seen. Nothing in the test may turn the view.
 */
const POSE: CameraPose = { target: [20, 12, 16], distance: 150, yaw: -0.7, pitch: 0.5, fov: 0 };
const PATIENTLY = { timeout: 120_000 };

/**
 * Hands for one window. The test makes them twice, since the program started again has a page of
 * its own.
 */
function userAt(page: Page) {
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const angle = page.getByRole("textbox", { name: "Revolute 1 turn value" });

  async function placeOf(point: Vec3): Promise<readonly [number, number]> {
    const canvas = page.locator("canvas").first();
    // Measured at each call, since an opened panel may change the canvas. The projection is
    // relative to the canvas, the mouse to the page, hence x and y are added.
    const { x, y, width, height } = await canvas.evaluate((element) => element.getBoundingClientRect().toJSON());
    const [left, top] = projectToScreen(viewProjection(POSE, width / height), point, width, height) ?? [0, 0];
    return [x + left, y + top];
  }

  /** Tries again while the camera or the model is still on its way. */
  async function pick(point: Vec3, chip: string): Promise<void> {
    // A chip that doesn't show up throws, which the poll takes as not yet; true only says that it
    // got through.
    const attempt = async (): Promise<boolean> => {
      await page.mouse.click(...(await placeOf(point)));
      await page.getByRole("status", { name: "Joint tool active" }).getByText(chip).waitFor({ timeout: 5000 });
      return true;
    };
    await expect.poll(attempt, PATIENTLY).toBe(true);
  }

  async function openPanel(): Promise<void> {
    await page.getByRole("heading", { name: "Chest" }).waitFor();
    await page.getByRole("menuitem", { name: "View" }).click();
    await page.getByRole("menuitemcheckbox", { name: "Joints" }).click();
  }

  // Waits first for the mark of unsaved changes: a change may still be on its way, and the missing
  // mark would otherwise look like a finished save. With nothing changed, this runs into the
  // timeout.
  async function save(): Promise<void> {
    await page.locator("h1").filter({ hasText: "•" }).waitFor();
    await page.keyboard.press("Control+S");
    await page.locator("h1").filter({ hasNotText: "•" }).waitFor();
  }

  const seesAngle = (degrees: string) => expect.poll(() => angle.inputValue(), PATIENTLY).toBe(degrees);
  return { button, placeOf, pick, openPanel, save, seesAngle };
}

/** On the lid's ring, which lies in the middle of the hinge and nearly reaches the middle of the lid. */
function onRing(degrees: number): Vec3 {
  // Turns about the line y = -1, z = 22. The radius is 0.3 × 53.75, about 16.1, so 0° is [20,
  // 15.1, 22] and 60° is [20, 7.1, 36].
  const radians = (degrees * Math.PI) / 180;
  const radius = 0.3 * Math.hypot(40, 35, 8);
  return [20, -1 + radius * Math.cos(radians), 22 + radius * Math.sin(radians)];
}

/**
 * The files of the format come first, then the shared ones; the comparison minds this order.
 */
const inFolder = (...names: readonly string[]): readonly string[] =>
  [...names, "meshes/Box.stl", "meshes/Lid.stl", "NOTES.txt"].map((name) => `Chest/${name}`);

it("hinges a lid on a box, drags it open, and keeps and exports that", { timeout: 600_000 }, async () => {
  // The project is serialized in the test's own process, not by the program.
  registerDocumentModel();
  const home = createAppHome();
  const file = join(home.folder, "Chest.orvk");
  const features = boxAndLid();
  const project = { appVersion: "1", projectName: "Chest", features, createdAt: "2026-01-01T00:00:00.000Z" };
  writeFileSync(file, serializeProject({ ...project, viewState: { workspace: { pose: POSE } } }));
  const saved = () => JSON.parse(readFileSync(file, "utf8"));

  const { page, ended } = await home.start([file]);
  const { button, placeOf, pick, openPanel, save, seesAngle } = userAt(page);
  await openPanel();
  const start = async (): Promise<boolean> => {
    await page.getByRole("region", { name: "Joints" }).getByRole("button", { name: "Joint", exact: true }).click();
    await page.getByText("Pick a face or edge on the part that moves").waitFor({ timeout: 3000 });
    return true;
  };
  await expect.poll(start, PATIENTLY).toBe(true);
  // The moving part comes first. The point on the lid is 2.83 off the axis in y and in z, so 4
  // from it, on the Ø8 cylinder; that on the box is 2.12 off in both, so 3, on the Ø6 one.
  await pick([30, -3.83, 24.83], "Face of Lid");
  await pick([8, -3.12, 24.12], "Face of Box");
  await page.getByText("Coaxial cylinders (Ø6 and Ø8): a revolute joint").waitFor();
  await page.keyboard.press("Enter");

  await page.locator("[data-joint-handle=joint-1]").first().waitFor({ state: "attached" });
  await page.mouse.move(...(await placeOf(onRing(0))));
  await page.mouse.down();
  // The pointer follows the ring and stops at 59°, yet the joint takes 60°; the saved rotation
  // below is checked to three digits.
  for (const degrees of [20, 40, 59]) await page.mouse.move(...(await placeOf(onRing(degrees))));
  await page.getByText("Revolute 1 60°").waitFor();
  await page.mouse.up();
  await seesAngle("60");

  await page.getByRole("textbox", { name: "Pose name" }).fill("Open");
  await button("Save pose").click();
  // Back to 0 first, so that Show must bring the 60° from the pose.
  await button("Rest").click();
  await seesAngle("0");
  await button("Open Show").click();
  await seesAngle("60");
  // Writes the turn into the model as a transform, and the joint counts from there: its angle is
  // 0, and the pose Open has no value left.
  await button("Apply Pose").click();
  await seesAngle("0");
  await save();
  const applied = saved();
  expect(applied.features.at(-1)).toMatchObject({ kind: "transform", bodyId: "body:lid", rx: expect.closeTo(60, 3) });
  expect(applied.assembly.poses).toEqual([{ id: "pose-1", name: "Open", values: {} }]);

  // Apply Pose, the saved pose and the joint are one step each.
  for (let step = 0; step < 3; step += 1) await page.keyboard.press("Control+Z");
  await page.getByText("No joints yet").waitFor();
  await save();
  expect([saved().features.length, saved().assembly]).toEqual([features.length, undefined]);
  // Brings back the joint and the pose but not Apply Pose, so Open still means 60° after the
  // restart.
  for (let step = 0; step < 2; step += 1) await page.keyboard.press("Control+Shift+Z");
  await save();
  await button("Close").click();
  await ended;

  const { page: again } = await home.start([file]);
  const reopened = userAt(again);
  await reopened.openPanel();
  await reopened.seesAngle("0");
  await reopened.button("Open Show").click();
  await reopened.seesAngle("60");

  const exportAs = async (format: string): Promise<readonly string[]> => {
    const zip = join(home.folder, `${format}.zip`);
    await again.getByRole("menuitem", { name: "File", exact: true }).click();
    await again.getByRole("menuitem", { name: "Export Model…" }).click();
    const dialog = again.getByRole("dialog", { name: "Export Model" });
    await byMouse(again).select(dialog.getByRole("combobox", { name: "Model format" }), format);
    home.answerDialog(zip);
    await dialog.getByRole("button", { name: "Export", exact: true }).click();
    await dialog.waitFor({ state: "detached" });
    return [...readZipDirectory(readFileSync(zip)).keys()];
  };
  expect(await exportAs("URDF robot package")).toEqual(inFolder("Chest.urdf", "Chest.srdf"));
  expect(await exportAs("SDF model for Gazebo")).toEqual(inFolder("model.sdf", "model.config"));
});
