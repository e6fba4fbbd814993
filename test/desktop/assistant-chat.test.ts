/*
 * Takes a scripted agent through two turns and a queued message, with the chat worked by keys. The
 * project file is written before the app starts, and the script decides by words in each message
 * what the agent does. The first turn builds the plate that the second one asks about and deletes,
 * so their order matters.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { writeAgentScript } from "../support/agents/agent-script.ts";
import { byKeys } from "../support/program/hands.ts";
import { isInSight } from "../support/program/in-sight.ts";
import { createAppHome } from "../support/program/start-app.ts";

import { projectText } from "./unsaved-work.ts";

const apiCall = (method: string, params: object) => ({ call: "orvk_call", arguments: { method, params } });
const sketch = (name: string) =>
  apiCall("feature.create", {
    kind: "sketch",
    name,
    params: {
      plane: { kind: "plane", plane: "XY" },
      profiles: [{ kind: "rectangle", center: [0, 0], width: 80, height: 50 }],
    },
  });
const PLATE = [
  sketch("Outline"),
  apiCall("feature.create", {
    kind: "extrude",
    name: "Plate",
    params: { profile: { kind: "sketch", featureId: "feature-sketch-1" }, distance: 6 },
  }),
];
/**
 * The number in an id counts on across kinds of features: the extrusion comes second, so it ends
 * in 2 although it is the first of its kind.
 */
const STEPS = [{ featureId: "feature-sketch-1" }, { featureId: "feature-extrude-2" }];

it("leads a user through a turn by keys: its steps, a question, an approval, its review", async () => {
  const home = createAppHome();
  writeFileSync(join(home.folder, "plate.orvk"), projectText("Plate"));
  const env = writeAgentScript(home.folder, {
    "a plate": [...PLATE, "It is **80 mm** wide."],
    "too many": [
      { call: "user_pick", arguments: { prompt: "Which one?", candidates: STEPS } },
      apiCall("feature.delete", { featureId: "feature-extrude-2" }),
      "It is gone.",
    ],
    "And now": ["Nothing is left to do."],
  });
  const { page } = await home.start(["plate.orvk"], env);
  const hands = byKeys(page);
  const chat = page.getByRole("region", { name: "Assistant", exact: true });
  const button = (name: string) => chat.getByRole("button", { name, exact: true });
  const send = async (text: string): Promise<void> => {
    await hands.fill(chat.getByLabel("Agent prompt"), text);
    await page.keyboard.press("Control+Enter");
  };
  // Looks through what the page has fetched so far. The chat's code must be missing before the
  // panel is opened and be there afterwards.
  const hasLoaded = () =>
    page.evaluate(() => performance.getEntriesByType("resource").some(({ name }) => name.includes("assistant-island")));
  expect(await hasLoaded()).toBe(false);
  await page.getByRole("button", { name: "Assistant", exact: true }).click();
  await chat.getByText("Describe the part you need").waitFor();
  expect(await hasLoaded()).toBe(true);

  await send("Make a plate");
  await chat.getByText("2 steps · Added “Plate”").waitFor();
  // The answer marks the width with asterisks, so a strong element shows that they were turned
  // into formatting.
  await chat.locator("strong", { hasText: "80 mm" }).waitFor();
  await chat.getByText("2 steps added").waitFor();
  await hands.press(button("Keep"));

  await send("One step is too many");
  await chat.getByText("Which one?", { exact: true }).waitFor();
  // The agent is still waiting for the pick, so this message has to queue. It is sent before the
  // question is answered, as the turn could otherwise be over.
  await send("And now?");
  await chat.getByRole("list", { name: "Queued messages" }).getByText("And now?").waitFor();
  await page.setViewportSize({ width: 800, height: 560 });
  // In the smaller window the question and the queue compete for room, and Stop has to stay within
  // reach.
  await expect.poll(() => button("Stop").evaluate(isInSight)).toBe(true);
  // The candidates are lettered in order, so B is the second one, the extrusion.
  await hands.press(chat.getByRole("button", { name: /^B/ }));
  // The deletion waits for this. Once approved, the turn ends and the queued message goes out
  // without another key.
  await hands.press(button("Approve"));
  await chat.getByText("Nothing is left to do.").waitFor();
  await hands.press(button("Deleted a step: show details"));
  await chat.locator("pre", { hasText: "feature-extrude-2" }).waitFor();
});
