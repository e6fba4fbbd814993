/*
 * Holds a conversation with a scripted agent, saves the project, closes the program and opens the
 * file in a new start. The same texts must then stand in the chat in the same order, among them
 * the error of a turn that failed.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";

import { writeAgentScript } from "../support/agents/agent-script.ts";
import { createAppHome } from "../support/program/start-app.ts";

const step = (kind: string, name: string, params: object) => ({
  call: "orvk_call",
  arguments: { method: "feature.create", params: { kind, name, params } },
});

/**
 * Keyed by the prompt that sets each turn off. Plain strings are what the agent says, and the
 * objects are its calls or its failure. The extrusion refers to `feature-sketch-1`, so it relies
 * on the id that the sketch before it is given.
 */
const SCRIPT = {
  "Make a plate": [
    "I read how it's done.",
    { call: "skills_read", arguments: { id: "api-quickstart" } },
    step("sketch", "Outline", {
      plane: { kind: "plane", plane: "XY" },
      profiles: [{ kind: "rectangle", center: [0, 0], width: 60, height: 40 }],
    }),
    step("extrude", "Plate", { profile: { kind: "sketch", featureId: "feature-sketch-1" }, distance: 5 }),
    "There is your plate.",
  ],
  "And a hole": ["I try.", { fail: "It broke" }],
};

async function openChat(page: Page) {
  await page.waitForSelector("[data-kernel-status=ready]");
  await page.click("[aria-label=Assistant]");
  return page.getByRole("textbox", { name: "Agent prompt" });
}

/** Whether the texts stand in the page, in this order. */
const stand = (page: Page, ...texts: readonly string[]) =>
  expect
    .poll(async () => {
      const shown = await page.locator("body").innerText();
      const places = texts.map((text) => shown.indexOf(text));
      // A text that is missing has place −1 and fails even as the first, since −1 > −1 is false.
      // Places 5, 40, 12 fail too, as 12 comes before 40. Only the first occurrence of a text
      // counts.
      return places.every((place, index) => place > (places[index - 1] ?? -1));
    })
    .toBe(true);

it("keeps a conversation with its project", async () => {
  const home = createAppHome();
  const env = writeAgentScript(home.folder, SCRIPT);
  const { page, ended } = await home.start([], env);
  await page.getByRole("button", { name: "New project" }).click();
  const prompt = await openChat(page);
  await prompt.fill("Make a plate");
  await page.getByRole("button", { name: "Send" }).click();
  // The two are the sketch and the extrusion; reading the skill adds no step.
  await stand(page, "There is your plate.", "Added 2 steps");
  await prompt.fill("And a hole");
  await page.getByRole("button", { name: "Send" }).click();
  const conversation = [
    "Make a plate",
    "I read how it's done.",
    "There is your plate.",
    "Added 2 steps",
    "And a hole",
    "I try.",
    "The agent CLI stopped with an error: It broke",
    "The turn ended",
  ];
  await stand(page, ...conversation);

  const file = join(home.folder, "plate.orvk");
  // Given before the menu is used, so that the answer is ready when the dialog asks.
  home.answerDialog(file);
  await page.getByRole("menuitem", { name: "File" }).click();
  // The pattern also fits a longer name such as "Save As…", hence the first match.
  await page
    .getByRole("menuitem", { name: /^Save(?: |$)/u })
    .first()
    .click();
  // The window may close only once the file is there, or the second start would have nothing to
  // open.
  await expect.poll(() => existsSync(file)).toBe(true);
  await page.click("[aria-label=Close]");
  expect(await ended).toBe(0);

  const again = await home.start([file], env);
  await openChat(again.page);
  await stand(again.page, ...conversation);
});
