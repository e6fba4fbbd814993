// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import { createHash } from "node:crypto";
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { lacksJudge } from "../support/judges/judges.mjs";
import { runJudge } from "../support/judges/run-judge.ts";
import { onXY } from "../support/kernel/solid-steps.ts";
import { Modeller } from "../support/program/modeller.ts";

/**
 * The operation "new" keeps block and rod separate bodies, which the colours are later given to
 * one by one.
 */
const SOLID = { kind: "primitive", suppressed: false, operation: "new", plane: onXY() } as const;

/**
 * The block ends at x = 20 and the rod begins at x = 30, so both can be seen and clicked apart.
 */
const BLOCK_AND_ROD: readonly FeatureRecord[] = [
  { ...SOLID, id: "block", name: "Block", shape: "box", center: [0, 0, 0], width: 40, depth: 30, height: 20 },
  { ...SOLID, id: "rod", name: "Rod", shape: "cylinder", center: [40, 0, 0], radius: 10, height: 30 },
];

/** Of the middle of the view, which no panel reaches. */
async function pictureOf(user: Modeller): Promise<string> {
  // A camera or model still on its way would give another picture at each run.
  await user.rest();
  const clip = { x: 300, y: 150, width: 1000, height: 550 };
  // Equal digests mean equal pictures to the last pixel, so comparing two strings is enough.
  return createHash("md5")
    .update(await user.page.screenshot({ clip }))
    .digest("hex");
}

// Without the judge the whole test is skipped, not just the check of the PNG.
it.skipIf(lacksJudge("pngcheck"))(
  "shows a model in every way, cuts it open, paints it and takes its picture, and finds it so again",
  { timeout: 600_000 },
  async () => {
    const user = await Modeller.inProjectOf(BLOCK_AND_ROD);
    const { page } = user;
    await user.lookFrom("iso");
    // A set of digests: it reaches seven only if no two display modes look the same.
    const modes = new Set<string>();
    for (const digit of "1234567") {
      await user.press(`Alt+${digit}`);
      modes.add(await pictureOf(user));
    }
    expect(modes.size).toBe(7);
    await user.press("Alt+1");

    await user.select("Block", "Rod");
    await user.run("Colour…");
    await page.getByRole("option", { name: "Teal" }).click();
    await user.button("Done").click();
    // A point on the block's top, so that the material goes to this face and not to the whole
    // body.
    await user.click([10, 0, 20]);
    await user.run("Visualization…");
    await user.button("Material Brass").click();
    // Colouring two bodies made Appearance 1 and 2, so the face's material is the third step.
    await user.step("Appearance 3").waitFor();
    const painted = await pictureOf(user);
    await user.press("Control+Z");
    await user.step("Appearance 3").waitFor({ state: "detached" });
    // One undo takes back the colours of both bodies, as they came from one command. Two undos
    // therefore remove three steps, and two redos bring them back.
    await user.press("Control+Z");
    await user.step("Appearance 1").waitFor({ state: "detached" });
    await user.press("Control+Shift+Z", "Control+Shift+Z");
    await user.step("Appearance 3").waitFor();
    expect(await pictureOf(user)).toBe(painted);

    await user.button("Capture image").click();
    await user.choose("Image size", "4K (3840 × 2160)");
    const picture = user.exportTo("Block.png");
    await user.button("Export PNG").click();
    await page.getByText("Image captured (3840 × 2160 px)").waitFor();
    // Has the size read from the file itself, independently of what the page claims to have
    // captured.
    expect(runJudge("pngcheck", picture)).toMatch(/^OK: .*\(3840x2160, 32-bit RGB\+alpha/u);

    await user.run("Section at face");
    await user.enter("Section tilt", 30);
    await user.button(/More options/u).click();
    await user.choose("Section only", "Section only");
    // Leaves the tool but not the section: the picture taken next shows the model cut, and is the
    // one expected after reopening.
    await user.press("Escape");
    const cut = await pictureOf(user);
    const steps = await user.save();
    // The first two steps are the block and the rod. The block's second appearance repeats the
    // body's teal and adds the brass face, so the material must not have wiped out the colour.
    expect(steps.slice(2)).toMatchObject([
      { bodyId: "body:block", color: "#2A9D8F" },
      { bodyId: "body:rod", color: "#2A9D8F" },
      { bodyId: "body:block", color: "#2A9D8F", faces: [{ color: "#C9A54A", material: "brass" }] },
    ]);
    const again = await user.reopen();
    // Camera, section and colours must all come back from the file, since any difference changes
    // the digest.
    expect(await pictureOf(again)).toBe(cut);
  },
);
