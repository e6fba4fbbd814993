/*
 * Leaves a text sketch in two ways, by starting another tool and by killing the program, and
 * expects the work to survive the second. Both runs share one home folder, through which the
 * recovery copy reaches the next start.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { createAppHome } from "../support/program/start-app.ts";

it(
  "may list installed fonts, gives way to a tool, and is recovered after the program was killed",
  { timeout: 300_000 },
  async () => {
    const home = createAppHome();
    const { page, process, ended } = await home.start();
    // A fixed size, so that the click at 700, 600 in writeText lands on the drawing area.
    await page.setViewportSize({ width: 1440, height: 900 });
    await page.waitForSelector("[data-kernel-status=ready]");
    const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
    const writeText = async (text: string): Promise<void> => {
      await page.keyboard.press("k");
      await page.getByText("Click where the text goes.").waitFor();
      await page.mouse.click(700, 600);
      await page.getByLabel("Text content").fill(text);
    };
    await press("New project");
    await page.locator("[data-home-screen]").waitFor({ state: "detached" });

    await writeText("First");
    // Which fonts there are, and how soon they are told, is up to the computer.
    const permission = await page.evaluate(
      `navigator.permissions.query({ name: "local-fonts" }).then(({ state }) => state)`,
    );
    expect(permission).toBe("granted");
    await press("Place");
    // The placed text can still move in x and y.
    await page.getByText("2 degrees of freedom").waitFor();
    // Starts a solid tool by searching for its name, which must end the sketch mode by itself.
    await page.keyboard.press("Control+f");
    await page.keyboard.type("Cylinder");
    await page.keyboard.press("Enter");
    await page.getByRole("status", { name: "Sketch mode" }).waitFor({ state: "detached" });
    await press("Cancel tool");

    await writeText("Second");
    await press("Place");
    const copy = join(home.dataFolder, "korvath-recovery.json");
    // Killing the program before the copy holds the second text would leave nothing of it to
    // recover.
    await expect.poll(() => existsSync(copy) && readFileSync(copy, "utf8").includes("Second")).toBe(true);
    // SIGKILL cannot be caught, so nothing can be saved on the way out.
    process.kill("SIGKILL");
    await ended;
    const next = (await home.start()).page;
    await next.getByRole("button", { name: "Recover", exact: true }).click();
    await next.getByRole("button", { name: "History" }).click();
    // The second sketch was never finished, yet it has to be in the recovered history.
    await next.locator("[data-chrome=dock]").getByText("Sketch 2", { exact: true }).waitFor();
  },
);
