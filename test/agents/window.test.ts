/*
 * Drives the whole app with a real agent program and a scripted model. The model's steps create a
 * sketch and an extrusion through the tools, and the test follows along by what the window shows.
 * A single click must then undo the whole turn.
 */
import { cpSync, readdirSync, rmSync } from "node:fs";
import { delimiter, join } from "node:path";
import { expect, it, onTestFinished } from "vitest";

import { AGENT_PROVIDERS } from "#foundation/model/assistant/agent-providers.ts";

import { startModelServer } from "../support/agents/model-server.ts";
import { removeFolder } from "../support/files/remove-folder.ts";
import { createAppHome } from "../support/program/start-app.ts";

import { makeAgentHome } from "./agent-home.ts";

const outline = {
  kind: "sketch",
  params: {
    plane: { kind: "plane", plane: "XY" },
    profiles: [{ kind: "rectangle", center: [0, 0], width: 80, height: 50 }],
  },
};
/**
 * Names the sketch by the id it gets as the first feature of a new project, so the outline has to
 * be created before this.
 */
const plate = {
  kind: "extrude",
  params: { profile: { kind: "sketch", featureId: "feature-sketch-1" }, distance: 6, resultBodyName: "Plate" },
};
const create = (params: object) => ({ call: "orvk_call", arguments: { method: "feature.create", params } });

it.each(AGENT_PROVIDERS)(
  "%s builds in the window what the user asks for, and one click takes it back",
  async (provider) => {
    const model = await startModelServer({
      "Build a plate": ["I build it.", create(outline), create(plate), { call: "view_render" }, "There it is."],
    });
    const agents = makeAgentHome(model.url);
    onTestFinished(async () => {
      model.close();
      await removeFolder(agents.folder);
    });
    const programs = join(agents.folder, "bin");
    // Leaves node and the one program under test, so that the others can't be picked from this
    // folder.
    for (const name of readdirSync(programs)) if (name !== provider && name !== "node") rmSync(join(programs, name));
    // The folder comes first, so its program wins over one of the same name installed on this
    // computer.
    const PATH = `${programs}${delimiter}${process.env["PATH"]}`;
    const home = createAppHome();
    // The app gets a home apart from the agents' one, so the settings written there are copied
    // over.
    cpSync(join(agents.folder, ".config"), join(home.folder, ".config"), { recursive: true });
    // PATH stands after the agents' environment, whose own PATH would otherwise replace it.
    const { page } = await home.start([], { ...agents.env, PATH, KORVATH_ASSISTANT_TEST_HARNESS: "" });

    await page.getByRole("button", { name: "New project" }).click();
    await page.getByRole("button", { name: "Assistant", exact: true }).click();
    await page.getByLabel("Agent prompt").fill("Build a plate");
    await page.getByRole("button", { name: "Send" }).click();
    await page.getByText("There it is.").waitFor();
    await page.getByRole("button", { name: "Undo turn" }).waitFor();
    await page.getByRole("button", { name: "Undo turn" }).click();
    // Undo is off only when nothing is left to take back, so both features went with the one
    // click.
    await expect.poll(() => page.getByRole("button", { name: "Undo", exact: true }).isDisabled()).toBe(true);
  },
);
