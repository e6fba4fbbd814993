/*
 * Draws a T in the window as a user would, has it analysed for printing, and checks that Auto
 * Orient removes its overhangs. An undo then brings them back, so that one can be ignored and
 * looked for again after the project is reopened.
 */
import { expect, test } from "vitest";

import { Modeller } from "../support/program/modeller.ts";

const OVERHANG = { name: /^Ignore here: Overhang 90°/u };

/** Shows the findings on the model as it is. */
async function analyse({ page }: Modeller): Promise<void> {
  await page.keyboard.press("p");
  await page.getByText(/^Up to date/u).waitFor();
}

test(
  "a T that is drawn by hand is laid on its side, and a finding that is ignored stays so",
  { timeout: 600_000 },
  async () => {
    const user = await Modeller.inNewProject();
    const { page, sketch } = user;
    await user.lookFrom("front");
    await sketch.tool("l");
    // The stem is 10 wide and 26 high, the bar 30 wide and 4 thick. The bar thus juts out by 10 on
    // both sides, which makes the two overhangs expected below.
    await sketch.click([0, 0], [10, 0], [10, 26], [20, 26], [20, 30], [-10, 30], [-10, 26], [0, 26], [0, 0]);
    await sketch.finish();
    await user.lookFrom("iso");
    await user.click([5, 0, 10]);
    await user.press("e");
    await user.enter("Extrude distance", 10);
    await user.finish("Extrude 1");

    await analyse(user);
    expect(await page.getByRole("button", OVERHANG).count()).toBe(2);
    await user.select("Body 1");
    await user.button("Auto Orient").click();
    await user.button("Apply").first().click();
    await page.getByText("No issues").waitFor();
    await user.press("Control+z");
    await page.getByRole("button", OVERHANG).first().click();
    await page.getByText("1 ignored in this document", { exact: true }).waitFor();

    const reopened = await user.reopen();
    await analyse(reopened);
    await reopened.page.getByText("1 ignored in this document", { exact: true }).waitFor();
    // Of the two overhangs only the one that was not ignored still offers to be.
    expect(await reopened.page.getByRole("button", OVERHANG).count()).toBe(1);
  },
);
