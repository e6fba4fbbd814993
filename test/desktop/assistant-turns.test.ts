/*
 * Checks that the user can undo, refuse, stop and answer what a scripted agent does to the model.
 * The turns build on one model, and its volume tells after each whether a change was made, refused
 * or taken back. A second connection, apart from the chat, reads that volume. The last part sends
 * a selected face and a drawing from the view along with a message.
 */
import { expect, it } from "vitest";

import { writeAgentScript, type AgentStep } from "../support/agents/agent-script.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { agentIn } from "../support/program/window-agent.ts";

/**
 * The body is named after the extrusion that makes it, the second feature of the script.
 */
const BODY = "body:feature-extrude-2";

const call = (method: string, params: object = {}): AgentStep => ({ call: "orvk_call", arguments: { method, params } });
const sketch = (name: string, profile: object): AgentStep =>
  call("feature.create", {
    kind: "sketch",
    name,
    params: { plane: { kind: "plane", plane: "XY" }, profiles: [profile] },
  });
/**
 * The options are spread last, so a caller can add a cut and its target, or replace the distance.
 */
const extrude = (name: string, sketchId: string, options: object = {}): AgentStep =>
  call("feature.create", {
    kind: "extrude",
    name,
    params: { profile: { kind: "sketch", featureId: sketchId }, distance: 5, ...options },
  });

/**
 * Each key is a part of the message that sets its steps off: "a plate" answers "Make a plate".
 */
const SCRIPT = {
  "a plate": [
    sketch("Outline", { kind: "rectangle", center: [0, 0], width: 40, height: 30 }),
    extrude("Plate", "feature-sketch-1"),
    sketch("Ring", { kind: "circle", cx: 0, cy: 0, radius: 5 }),
    extrude("Hole", "feature-sketch-3", { operation: "cut", targetBodyId: BODY }),
    "It has a hole.",
  ],
  "Is it done?": ["Yes, it is."],
  "Close the hole": [call("feature.delete", { featureId: "feature-extrude-4" }), "I have asked."],
  "Which one?": [
    {
      call: "user_pick",
      arguments: { prompt: "Which one?", candidates: [{ featureId: "feature-sketch-1" }, { bodyId: BODY }] },
    },
    "Thank you.",
  ],
  "Take long": [call("transaction.begin"), { wait: 100_000 }],
  "look here": [call("assistant.attachment", { id: "markup-1" }), "I have seen it."],
} satisfies Readonly<Record<string, readonly AgentStep[]>>;

it("keeps the user in charge of what an agent does", async () => {
  const home = createAppHome();
  const { page } = await home.start([], writeAgentScript(home.folder, SCRIPT));
  await page.getByRole("button", { name: "New project" }).click();
  const ask = await agentIn(page, "Untitled");
  // Rounded, so that exact numbers can be compared. The plate has 40 × 30 × 5 = 6000, and the hole
  // takes π × 25 × 5 ≈ 392.7 from it, which leaves 5607. An empty list means that there is no
  // body.
  const volumes = async (): Promise<readonly number[]> =>
    Array.from(Object(await ask("bodies.list")), ({ volume }) => Math.round(volume));
  const chat = page.getByRole("region", { name: "Assistant", exact: true });
  // The exact name keeps "Undo" from also matching "Undo turn".
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
  const answer = (name: string) => chat.getByRole("button", { name, exact: true }).click();
  const send = async (text: string): Promise<void> => {
    await chat.getByLabel("Agent prompt").fill(text);
    // Until the agent program is found, the message stays where it is.
    await chat.getByRole("button", { name: /^(?:Send|Queue)$/ }).click({ trial: true });
    await page.keyboard.press("Control+Enter");
  };
  const says = (text: string) => chat.getByText(text).last().waitFor();

  await press("Assistant");
  await send("Make a plate");
  // Sent without waiting for the first turn to end, so the button may read Queue by now.
  await send("Is it done?");
  await says("Yes, it is.");
  await says("No changes to the model");
  // The question changed nothing, so one step back has to remove all four features of the turn
  // before it.
  await press("Undo");
  await expect.poll(volumes).toEqual([]);
  await press("Redo");
  await expect.poll(volumes).toEqual([5607]);

  await send("Close the hole");
  // The deletion is refused, but the turn goes on to its last text, and the hole stays.
  await answer("Deny");
  await says("I have asked.");
  await says("No changes to the model");
  expect(await volumes()).toEqual([5607]);

  // Opens a transaction and then waits far longer than the test needs, so that Stop comes while it
  // is still open.
  await send("Take long");
  await says("Started a group of changes");
  await answer("Stop");
  await says("Stopped · ");
  // A stopped turn must give up its hold on the project, or the next change could not be made.
  expect(await ask("lease.get")).toMatchObject({ held: false });
  // The transaction that was left open would swallow this.
  await send("Close the hole");
  await answer("Approve");
  await says("Removed 1 step");
  // Without the hole the plate is whole again: 6000. Undoing the turn brings back 5607, and Redo
  // closes the hole once more.
  expect(await volumes()).toEqual([6000]);
  await answer("Undo turn");
  await expect.poll(volumes).toEqual([5607]);
  await press("Redo");
  await expect.poll(volumes).toEqual([6000]);

  await send("Which one?");
  // Answered in the view this time and not in the chat. B is the second candidate, the body.
  await page.getByRole("group", { name: "Candidates in the view" }).getByRole("button", { name: /^B: / }).click();
  await says("You picked B: ");
  await says("Thank you.");

  // Waits for the turn's closing line before the view is clicked.
  await says("No changes to the model");
  // The click has to land on the plate: the face's area appears only when one is selected, and
  // that face is the one reference the card counts.
  await page.mouse.click(800, 600);
  await page.getByText("Face area").waitFor();
  await page.getByText("Search", { exact: true }).click();
  await page.keyboard.type("Quick Edit");
  await page.keyboard.press("Enter");
  const card = page.getByRole("region", { name: "Quick Edit" });
  await card.getByText("1 ref").waitFor();
  await card.getByRole("button", { name: "Markup" }).click();
  await page.mouse.move(700, 500);
  await page.mouse.down();
  // Pressed, moved in four steps and released, this is one drag, so the attachment has to report a
  // single stroke.
  await page.mouse.move(900, 550, { steps: 4 });
  await page.mouse.up();
  await card.getByLabel("Describe your change").fill("Now look here");
  await page.keyboard.press("Enter");
  await says("I have seen it.");
  // The agent asked for the drawing by this id during its turn, and it has to be there still after
  // the turn.
  expect(await ask("assistant.attachment", { id: "markup-1" })).toMatchObject({ strokes: 1, mediaType: "image/png" });
});
