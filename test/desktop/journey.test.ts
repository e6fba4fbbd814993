/*
 * Builds one hinged box in a single long session and carries it through checks, export, a crash
 * and a reopening. The helpers work on a shared Modeller and depend on their order and on one
 * another's geometry: the box starts at the origin, the lid on a plane above its rim, and later
 * clicks are points in that space. Volumes are compared with calculated ones at several stages, so
 * that a body damaged on the way shows up. A Modeller returned by recover or reopen takes the
 * place of the one before.
 */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { lacksJudge } from "../support/judges/judges.mjs";
import { runJudge } from "../support/judges/run-judge.ts";
import { byMouse } from "../support/program/hands.ts";
import { Modeller } from "../support/program/modeller.ts";
import { near } from "../support/values/near.ts";

/**
 * The names the program gives, in the order in which the bodies are made.
 */
const BOX = "Body 1";
const LID = "Body 2";
/** Where the pin of the hinge enters the lid. */
const PIN: Vec3 = [55, 0, 23.5];

/** A mesh has a little less of a hole. */
const about = (...volumes: readonly number[]) => near(volumes, 0);

/** A box of 50 × 40 with walls of 2, and its lid, which is 10 longer and has a hole of 2.9. */
const volumesAt = (height: number) =>
  about(50 * 40 * height - 46 * 36 * (height - 2), 60 * 40 * 6 - (Math.PI / 4) * 2.9 ** 2 * 40);

async function addParameter(user: Modeller, name: string, value: number): Promise<void> {
  const field = user.page.getByLabel("New parameter name");
  await user.button("Add parameter").click();
  await byMouse(user.page).fill(field, name);
  await byMouse(user.page).fill(user.page.getByLabel("New parameter value"), String(value));
  await user.press("Enter");
  // The field goes away once the parameter is taken, so the next one can't be typed into it.
  await field.waitFor({ state: "detached" });
}

/** From the origin of the plane, 40 deep, and as long as a formula says. */
async function extrudeSlab(user: Modeller, step: string, length: string, height: number): Promise<void> {
  const { page, sketch } = user;
  await sketch.tool("r");
  // The view of the plane may cut off what lies under it.
  await page.mouse.move(300, 250);
  await page.mouse.wheel(0, 500);
  await sketch.click([0, 0]);
  await sketch.hover([20, 20]);
  // The pointer has shown the direction; 30 is only provisional, until the formula replaces it in
  // the dimension d1.
  await sketch.press("3", "0", "Tab");
  await sketch.type("40");
  await sketch.press("Escape");
  await page.locator("[data-dimension=d1]").dblclick();
  await sketch.type(length);
  await sketch.finish();
  await user.press("e");
  // The lid has to remain a body of its own, to move on the hinge.
  await user.choose("Extrude operation", "New body");
  await user.enter("Extrude distance", height);
  await user.finish(step);
}

async function makeBoxAndLid(user: Modeller): Promise<void> {
  await user.button("Toggle parameters panel").click();
  await addParameter(user, "width", 50);
  await addParameter(user, "height", 20);
  await user.lookFrom("top");
  await extrudeSlab(user, "Extrude 1", "width", 20);
  await user.step("Extrude 1").click();
  // The distance of 20 becomes the parameter, which is what lets the box grow at the end of the
  // journey.
  await byMouse(user.page).fill(user.page.locator(".kor-step").getByLabel("Distance", { exact: true }), "height");
  await user.press("Enter");
  await user.step("Extrude 1").click();
  await user.press("Escape");
  await user.lookFrom("iso");
  // The middle of the top face, which the shell opens: walls and a floor of 2 remain.
  await user.click([25, 20, 20]);
  await user.press("h");
  await user.enter("Wall thickness", 2);
  await user.finish("Shell 1");

  await user.run("Offset Plane");
  // On the rim of the front wall, which is 2 thick. The lid then lies from 20.5 to 26.5, with its
  // middle at 23.5, the height of PIN.
  await user.click([25, 1, 20]);
  await user.enter("Plane offset", 0.5);
  await user.finish("Plane 1");
  await user.select("Plane 1");
  await extrudeSlab(user, "Extrude 2", "width + 10", 6);
  await user.item("Plane 1").hover();
  await user.item("Plane 1").getByRole("button", { name: "Hide" }).click();
  await user.lookFrom("iso");
}

async function hingeLid(user: Modeller): Promise<void> {
  await user.click([40, 0, 23.5]);
  await user.run("Hole");
  await user.choose("Hole size", "M2.5");
  // The second click takes away the hole that the tool begins with.
  await user.click(PIN, [30, 0, 23.5]);
  await user.finish("Hole 1");
  await user.run("Joint");
  // 1.45 is half of 2.9, so the first point is on the edge of the hole; the second is on the side
  // of the box at x = 50.
  await user.click([PIN[0] - 1.45, 0, PIN[2]], [50, 30, 4]);
  await user.page.getByText("A circular edge: a revolute joint about its axis").waitFor();
  await user.page.getByLabel("Limits").click();
  await user.press("Enter");
}

async function insertScrew(user: Modeller): Promise<void> {
  await user.run("Part Library");
  await user.button("Insert socket head cap screw").click();
  await user.click([12, 0, 10]);
  await user.finish("Screw 1");
  await user.button("Close Part Library").click();
}

async function proveMotion(user: Modeller): Promise<void> {
  const { page } = user;
  await byMouse(page).fill(page.getByRole("textbox", { name: "Revolute 1 turn value" }), "60");
  await user.press("Enter");
  await user.run("Check Clearance over Motion");
  await user.button(/Check clearance over motion/u).click();
  await page.getByText(/^Clear over .*proven/u).waitFor();
  await user.button("Close the motion bar").click();
  // The lid has to be shut again for what is measured next.
  await user.button("Rest").click();
  await user.button("Close Joints").click();
}

async function keepGapAsCheck(user: Modeller): Promise<void> {
  await user.button("Measure").click();
  await user.select(BOX, LID);
  await user.button("Add Minimum distance as check").first().click();
  await user.press("Enter");
  await user.button("Checks, Checks: all 1 met").waitFor();
  await user.button("Measure").click();
  await user.press("Escape");
}

async function lookAtPrint(user: Modeller): Promise<void> {
  const { page } = user;
  await page.keyboard.press("p");
  await page.getByText(/^Up to date/u).waitFor();
  await user.select(LID);
  await user.button("Auto Orient").click();
  await page.getByRole("region", { name: "Auto orient" }).getByText("−Z down (as modelled)").waitFor();
  await user.button("Print").click();
}

async function colourLid(user: Modeller): Promise<void> {
  await user.select(LID);
  await user.run("Colour…");
  await user.page.getByRole("dialog").getByLabel("Orange").click();
  await user.button("Done").click();
  await user.press("Escape");
}

async function explode(user: Modeller): Promise<void> {
  await user.run("Exploded View");
  await user.button("Generate steps").click();
  await user.button(/^Show step 1: Body 2/u).waitFor();
}

/** While the lid is shown beside the box. */
async function exportForSlicer(user: Modeller): Promise<string> {
  const { page } = user;
  await user.select(BOX, LID);
  await user.run("Export Model…");
  const dialog = page.getByRole("dialog", { name: "Export Model" });
  await byMouse(page).select(dialog.getByRole("combobox", { name: "Model format" }), "3MF");
  const file = user.exportTo("box.3mf");
  await dialog.getByRole("button", { name: "Export", exact: true }).click();
  await dialog.waitFor({ state: "detached" });
  await user.press("Escape");
  return file;
}

/** But for the time of saving. */
const savedText = async (user: Modeller): Promise<string> => {
  await user.save();
  return readFileSync(user.file, "utf8").replace(/"modifiedAt": ".*"/u, "");
};

it.skipIf(lacksJudge("prusa-slicer"))(
  "takes a hinged box from the first sketch to the slicer, and through a crash",
  { timeout: 1_200_000 },
  async () => {
    const user = await Modeller.inNewProject();
    const { page } = user;
    // A fixed size, as extrudeSlab moves the mouse to a place given in pixels.
    await page.setViewportSize({ width: 1440, height: 900 });
    await makeBoxAndLid(user);
    await insertScrew(user);
    await hingeLid(user);
    // The box is 40000 - 29808 = 10192, and the lid 14400 - 264.2, about 14135.8.
    expect(await user.volumes(BOX, LID)).toEqual(volumesAt(20));
    await proveMotion(user);
    await keepGapAsCheck(user);
    await lookAtPrint(user);
    await colourLid(user);
    await explode(user);

    const slicer = runJudge("prusa-slicer", "--info", await exportForSlicer(user));
    expect(slicer.match(/manifold = \w+/gu)).toEqual(["manifold = yes", "manifold = yes"]);
    // Pulled apart for the view, the bodies keep their volumes and come in the same order.
    expect([...slicer.matchAll(/volume = ([\d.]+)/gu)].map(([, volume]) => Number(volume))).toEqual(volumesAt(20));

    const screw = (await user.save()).find(({ name }) => name === "Screw 1");
    // The screw sits where it was clicked, on the front wall.
    expect(screw).toHaveProperty("center", near([12, 0, 10], 0));
    // Not saved before the crash. The rim rises to 21, so the check can only be met if the lid's
    // plane rises with it: at 20.5 the lid would cut into the box.
    await byMouse(page).fill(page.getByLabel("height value or expression"), "21");
    await user.press("Enter");
    const recovered = await user.recover('"value": 21');
    await recovered.button("Checks, Checks: all 1 met").waitFor();
    expect(await recovered.volumes(BOX, LID)).toEqual(volumesAt(21));
    const text = await savedText(recovered);
    expect(text).toContain("#F08A24");
    const reopened = await recovered.reopen();
    expect(await reopened.volumes(BOX, LID)).toEqual(volumesAt(21));
    // Reading the file and writing it again changes nothing but the time.
    expect(await savedText(reopened)).toBe(text);
  },
);
