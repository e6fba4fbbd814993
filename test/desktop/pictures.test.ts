/*
 * Makes one drawing, turns it into four kinds of files and traces each in the program. Every file
 * goes through the same steps: drop it, calibrate it on the frame's upper side and look whether
 * the frame appears at its real size. The last picture is then traced by a solid, whose volume,
 * like the picture's scale, is checked again after reopening.
 */
import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { encodePng } from "#foundation/formats/pictures/encode-png.ts";

import { exifSegment } from "../support/files/jpeg-stream.ts";
import { lacksJudge } from "../support/judges/judges.mjs";
import { dropFiles } from "../support/program/drop-files.ts";
import { Modeller } from "../support/program/modeller.ts";

/** A black frame on white paper, which measures 30 × 60 mm in reality. */
const [WIDTH, HEIGHT] = [600, 1200];
/**
 * In pixels; right and bottom are the first ones outside. The frame is 400 × 800 pixels for 30 ×
 * 60 mm, so one pixel stands for 0.075 mm.
 */
const [LEFT, TOP, RIGHT, BOTTOM] = [100, 200, 500, 1000];
const isInside = (x: number, y: number, margin: number): boolean =>
  x >= LEFT + margin && x < RIGHT - margin && y >= TOP + margin && y < BOTTOM - margin;

function drawing(): Promise<Uint8Array> {
  const pixels = new Uint8Array(WIDTH * HEIGHT * 4).fill(255);
  for (let pixel = 0; pixel < WIDTH * HEIGHT; pixel += 1) {
    const [x, y] = [pixel % WIDTH, Math.floor(pixel / WIDTH)];
    // Black where a pixel is inside the frame but not 14 pixels deep in it. Three of four bytes
    // are cleared, so the picture stays opaque.
    if (isInside(x, y, 0) && !isInside(x, y, 14)) pixels.fill(0, 4 * pixel, 4 * pixel + 3);
  }
  return encodePng(pixels, WIDTH, HEIGHT);
}

/** The drawing as a phone, a fax, a camera and a drawing program leave it. */
async function writeFiles(): Promise<readonly string[]> {
  const folder = mkdtempSync(join(tmpdir(), "korvath-pictures-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 }));
  const path = (name: string): string => join(folder, name);
  const convert = (...options: readonly string[]): void => {
    execFileSync("convert-im6.q16", [path("drawing.png"), ...options]);
  };
  writeFileSync(path("drawing.png"), await drawing());
  convert("-rotate", "-90", path("lying.jpg"));
  const lying = readFileSync(path("lying.jpg"));
  const upright = Uint8Array.from(exifSegment(6));
  // A JPEG begins with a marker of two bytes, and the orientation goes right behind it. The
  // picture lies on its side, and only a reader that heeds the orientation shows it upright.
  writeFileSync(path("phone.jpg"), Buffer.concat([lying.subarray(0, 2), upright, lying.subarray(2)]));
  // Its rows are twice as far apart as its columns.
  const fax = ["-sample", "100%x50%", "-monochrome", "-density", "200x100", "-compress", "Group4"];
  convert(...fax, path("fax.tif"));
  convert(path("upright.jpg"));
  // The start of a big-endian TIFF, followed by a whole JPEG and some padding: the picture has to
  // be found inside the file.
  const camera = [Buffer.from("MM\0*camera"), readFileSync(path("upright.jpg")), Buffer.alloc(99)];
  writeFileSync(path("camera.nef"), Buffer.concat(camera));
  execFileSync("img2pdf", [path("drawing.png"), "-o", path("drawing.pdf")]);
  return ["phone.jpg", "fax.tif", "camera.nef", "drawing.pdf"].map(path);
}

/** Where a pixel lies while the picture has its first size, 50 × 100 mm. */
const placeOf = (x: number, y: number): Vec3 => [x / 12 - 25, 50 - y / 12, 0];
const [CORNER_X, CORNER_Y] = placeOf(LEFT, TOP);
/** Where it lies once the frame has its real size; its first corner has stayed. */
const realPlaceOf = (x: number, y: number): Vec3 => [CORNER_X + (x - LEFT) * 0.075, CORNER_Y - (y - TOP) * 0.075, 0];

/** Waits until the view shows the frame where it is in reality. */
async function seeFrame(user: Modeller): Promise<void> {
  // Outside, on and inside the left line, then the same mirrored on the right. At the first scale
  // the right line would be about 3.3 mm further out, more than its width of 1.05 mm, so a missing
  // calibration shows.
  const across = [LEFT - 20, LEFT + 7, LEFT + 34, RIGHT - 34, RIGHT - 7, RIGHT + 20];
  const isLight = async (): Promise<readonly boolean[]> =>
    (await user.brightness(...across.map((x) => realPlaceOf(x, 500)))).map((brightness) => brightness > 0.4);
  await expect.poll(isLight).toEqual([true, false, true, true, false, true]);
}

it.skipIf(lacksJudge("imagemagick", "img2pdf"))(
  "traces photos, scans and drawings at their real size",
  { timeout: 600_000 },
  async () => {
    const user = await Modeller.inNewProject();
    await user.lookFrom("top");
    for (const [index, file] of (await writeFiles()).entries()) {
      // Takes back the calibration and the picture of the round before, so that the next one is
      // "Image 1" again.
      if (index > 0) await user.press("Control+Z", "Control+Z");
      await dropFiles(user.page, file);
      await user.step("Image 1").waitFor();
      await user.run("Calibrate Image");
      await user.drag(placeOf(LEFT, TOP));
      await user.drag(placeOf(RIGHT, TOP));
      // The real distance between the two marks in mm. At first they are 400 / 12 = 33.3 apart, so
      // the picture shrinks to nine tenths.
      await user.page.keyboard.type("30");
      await user.press("Enter", "Escape");
      await seeFrame(user);
    }

    await user.sketch.tool("r");
    const [[left, top], [right, bottom]] = [realPlaceOf(LEFT, TOP), realPlaceOf(RIGHT, BOTTOM)];
    await user.sketch.click([left, top], [right, bottom]);
    await user.sketch.finish();
    await user.press("Escape");
    await user.click([left + 5, top - 5, 0]);
    await user.press("e");
    await user.enter("Extrude distance", 10);
    await user.finish("Extrude 1");
    const again = await user.reopen();
    // 30 × 60 × 10 = 18,000. A precision of -2 allows a difference of less than 50.
    expect(await again.volumes("Body 1")).toEqual([expect.closeTo(18_000, -2)]);
    // Seen from the top, the solid would cover the frame that is looked for next.
    await again.page.getByRole("button", { name: "Hide Body 1" }).click();
    await again.lookFrom("top");
    await seeFrame(again);
  },
);
