import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

import { T_STEPS } from "#test/support/kernel/print-parts.ts";
import { createAppHome } from "#test/support/program/start-app.ts";

import { projectText } from "./unsaved-work.ts";

test("a T is laid on its side, and a finding that is ignored stays so", { timeout: 400_000 }, async () => {
  const home = createAppHome();
  const project = { ...JSON.parse(projectText("T")), features: T_STEPS, viewState: { panels: { items: true } } };
  writeFileSync(join(home.folder, "T.orvk"), JSON.stringify(project));
  const analysed = async () => {
    const app = await home.start(["T.orvk"]);
    app.page.setDefaultTimeout(120_000);
    await app.page.locator("[data-row-key^='body:']").click();
    await app.page.keyboard.press("p");
    await app.page.getByText(/^Up to date/u).waitFor();
    return app;
  };
  const ignoreOverhang = { name: /^Ignore here: Overhang 90°/u };

  const { page, ended } = await analysed();
  expect(await page.getByRole("button", ignoreOverhang).count()).toBe(2);
  await page.getByRole("button", { name: "Auto Orient", exact: true }).click();
  await page.getByRole("button", { name: "Apply", exact: true }).first().click();
  await page.getByText("No issues").waitFor();
  await page.keyboard.press("Control+z");
  await page.getByRole("button", ignoreOverhang).first().click();
  await page.locator("h1").filter({ hasText: "•" }).waitFor();
  await page.keyboard.press("Control+s");
  await page.locator("h1").filter({ hasNotText: "•" }).waitFor();
  await page.getByRole("button", { name: "Close", exact: true }).click();
  await ended;

  const { page: again } = await analysed();
  await again.getByText("1 ignored in this document", { exact: true }).waitFor();
  expect(await again.getByRole("button", ignoreOverhang).count()).toBe(1);
});
