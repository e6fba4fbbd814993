// oxlint-disable no-await-in-loop -- a hand does one thing after the other
/** The window, under its own content policy, takes parts from a catalogue that also misbehaves. */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { expect, it, onTestFinished } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";

import { lacksJudge } from "../support/judges/judges.mjs";
import { make } from "../support/kernel/edited-part.ts";
import { importOfSolids } from "../support/kernel/import-of-solids.ts";
import { blockStep, primitiveStep } from "../support/kernel/shown-model.ts";
import { serveCatalogue } from "../support/program/catalogue-server.ts";
import { isInSight } from "../support/program/in-sight.ts";
import { Modeller } from "../support/program/modeller.ts";

/**
 * The seat goes right through the plate: radius 11 about x = 30, y = 20, with its middle at z = 5.
 */
const PLATE = [
  blockStep("Plate", [0, 0, 0], [60, 40, 10]),
  primitiveStep("Seat", "cylinder", {
    center: [30, 20, 0],
    radius: 11,
    height: 10,
    operation: "cut",
    targetBodyId: "body:Plate",
  }),
];

/** By the id of a part on the first page. */
const FAILURES = {
  tampered: "does not match its checksum",
  huge: "“Part huge” is too large to insert.",
  bomb: "“Part bomb” is too large to insert.",
  cut: "could not be reached",
  foreign: "could not be reached",
  gone: "The STEP download answered HTTP 410.",
  page: "not a readable STEP file",
};

/**
 * Gives the bytes of a STEP file, as the catalogue is to serve them; the import step holds them in
 * base64.
 */
const stepFile = (...solids: readonly TopoDS_Shape[]) => Buffer.from(importOfSolids(...solids).data, "base64");
/** It lies on its side. */
const ring = (outer: number, inner: number) =>
  make.cut(make.cylinder(outer, 7, [0, 0, 0], [1, 0, 0]), make.cylinder(inner, 7, [0, 0, 0], [1, 0, 0]));

// Skipped where openssl is missing.
it.skipIf(lacksJudge("openssl"))("finds a bearing and puts it into a hole", { timeout: 600_000 }, async () => {
  const folder = mkdtempSync(join(tmpdir(), "korvath-catalogue-"));
  // Two loose rings, 7 wide along x. The outer one has the seat's radius of 11.
  const server = await serveCatalogue(folder, {
    bearing: stepFile(ring(11, 9), ring(6, 4)),
    block: stepFile(make.box([3, 4, 5])),
  });
  // Registered as soon as the server runs, so that it is closed and the folder removed even if a
  // later step fails.
  onTestFinished(() => {
    server.close();
    rmSync(folder, { recursive: true, maxRetries: 20, retryDelay: 100 });
  });
  const opened = join(folder, "opened");
  // Stands in for the system's opener of links and writes the address it is given to a file. It
  // has to be executable, and its folder comes first in PATH so that it is found before the real
  // one.
  writeFileSync(join(folder, "xdg-open"), `#!/bin/sh\necho "$@" > "${opened}"\n`, { mode: 0o755 });
  const PATH = `${folder}${delimiter}${process.env["PATH"]}`;
  const user = await Modeller.inProjectOf(PLATE, { ...server.windowVariables, PATH });
  const panel = user.page.getByRole("region", { name: "Online Parts" });
  const tile = (id: string) => user.button(`Part ${id}: details and licence`);
  async function search(words: string): Promise<void> {
    await panel.getByLabel("Search parts-catalogue.example").fill(words);
    await user.press("Enter");
  }
  // Tries to insert a part and returns the message of the refusal. It goes back to the results
  // before returning, so that the next tile can be clicked; the part must be on the page of
  // results now shown.
  async function refusalOf(id: string): Promise<string> {
    await tile(id).click();
    await user.button("Insert").click();
    const message = await panel.getByRole("alert").innerText();
    await user.button("Results").click();
    return message;
  }

  await user.item("Plate").waitFor();
  await user.lookFrom("iso");
  await user.run("Online Parts");
  await search("Unheard of");
  await panel.getByText("No part matched “Unheard of”.").waitFor();
  await search("Part");
  await panel.getByText("Page 1 · 13 parts").waitFor();
  for (const [id, message] of Object.entries(FAILURES)) expect(await refusalOf(id)).toContain(message);
  await user.button("Next").click();
  expect(await refusalOf("endless")).toContain("is too large to insert.");
  // The thirteen parts end on the second page.
  expect(await user.button("Next").isEnabled()).toBe(false);
  await user.button("Previous").click();
  // The server must never have been asked for such an address; a refusal after the request would
  // not do.
  expect(server.requests.filter((url) => url.includes("elsewhere"))).toEqual([]);
  // Nothing to undo means that none of the refused parts left a trace in the project.
  expect(await user.button("Undo").isEnabled()).toBe(false);

  await tile("bearing").click();
  const picture = panel.getByRole("img", { name: "Part bearing" });
  // decode rejects if the picture was not loaded, so a picture blocked by the content policy fails
  // here.
  expect(await picture.evaluate((image: HTMLImageElement) => image.decode().then(() => image.naturalWidth))).toBe(400);
  await panel.getByRole("link").click();
  // The file appears only when the link has been opened, and the newline that echo writes last
  // shows that the address is complete.
  await expect
    .poll(() => existsSync(opened) && readFileSync(opened, "utf8"))
    .toMatch(/parts-catalogue\.example\/parts\/bearing\n$/u);
  // On the wall of the seat, halfway up: 7.8 off the axis both ways is 11.03.
  await user.click([22.2, 27.8, 5]);
  // Beside Items and History, the button is in sight without scrolling.
  expect(await user.button("Insert into hole").evaluate(isInSight)).toBe(true);
  await user.button("Insert into hole").click();
  await user.page.getByText("Inserted “Part bearing” into the hole — licence CC BY 4.0.").first().waitFor();
  const [imported, placed] = (await user.save()).slice(PLATE.length);
  expect(imported).toMatchObject({ provenance: { partId: "bearing", spdx: "CC-BY-4.0" } });
  // The middle of the bearing, 3.5 along its own axis, has to land in the middle of the seat: 30 -
  // 3.5 = 26.5, with y = 20 and z = 5.
  expect(placed).toMatchObject({ dx: expect.closeTo(26.5), dy: expect.closeTo(20), dz: expect.closeTo(5) });
  // A quarter turn either way sets the axis upright, so the sign is left open. Both rings move as
  // one body.
  expect([Math.abs(Number(placed?.["ry"])), placed?.["bodyIds"]]).toEqual([90, [expect.any(String)]]);
  // One undo has to remove the import itself, not just its placing.
  await user.press("Control+Z");
  await user.step("Part bearing").waitFor({ state: "detached" });

  // Its file lies elsewhere in the catalogue, and without a hole it is left to the user to place.
  await user.press("Escape");
  await tile("moved").click();
  await user.button("Insert").click();
  await user.page.getByText("Drag an arrow, a plane tile or a ring").waitFor();
  await user.step("Part moved").waitFor();
  await user.press("Escape");
  await user.save();

  // A download that ends in another project inserts nothing.
  await user.page.route("**/block.step", async (route) => {
    // Holds the download back until the plate is gone, so that it surely ends after the project
    // has changed.
    await user.step("Plate").waitFor({ state: "detached" });
    // On a busy machine the program may have given it up by now.
    await route.continue().catch(() => {});
  });
  await tile("block").click();
  await user.button("Insert").click();
  await user.press("Control+N");
  await user.step("Plate").waitFor({ state: "detached" });
  // The count below would prove nothing while the insertion is still under way.
  await panel.locator("[aria-busy=true]").waitFor({ state: "detached" });
  expect(await user.page.locator(".kor-step").count()).toBe(0);
});
