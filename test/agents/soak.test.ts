/*
 * Holds a tool call open for 290 seconds with each agent program, and checks that the late answer
 * still reaches the model. It runs only under the npm script named soak.
 */
import { setTimeout as delay } from "node:timers/promises";
import { expect, it } from "vitest";

import { AGENT_PROVIDERS } from "#foundation/model/assistant/agent-providers.ts";

import { setUp } from "./set-up.ts";

/** A user may think for five minutes. */
const ANSWER_AFTER_MS = 290_000;

const isSoak = process.env["npm_lifecycle_event"] === "soak";

it.runIf(isSoak).concurrent.for(AGENT_PROVIDERS)(
  "%s waits for an answer that takes nearly five minutes",
  { timeout: 400_000 },
  async (provider, { onTestFinished }) => {
    // The tests run side by side, so the clean-up is tied to this test's own context.
    const { model, startProgram } = await setUp({ plate: [{ call: "orvk_call" }, "There it is."] }, onTestFinished);
    const client = startProgram();
    client.answerTool = async () => {
      // Leaves 110 of the 400 seconds for everything else.
      await delay(ANSWER_AFTER_MS);
      return { content: [{ type: "text", text: "Approved after all" }] };
    };
    const { sessionId } = await client.openSession(provider);
    expect(await client.runTurn(sessionId, "A plate")).toMatchObject({ type: "turn.completed" });
    expect(JSON.stringify(model.requests.at(-1))).toContain("Approved after all");
  },
);
