import { beforeAll, beforeEach, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/document-model.ts";
import type { SelectionItem } from "#foundation/selection/selection-item.ts";
import type { Command } from "#store/commands/command.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { registerCommands } from "#store/commands/command-registry.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { ApiClient, openDocument, type TestDocument } from "#test/api-client.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/solid-steps.ts";

import { agentApiModule } from "../agent-api-module.ts";

const outline = sketchStep("feature-sketch-1", rectangle([0, 0], 20, 10));
const plate = extrudeStep("feature-extrude-2", outline.id, { distance: 3 });
const body: SelectionItem = { kind: "body", bodyId: "body:feature-extrude-2" };

/** Can run while a body is selected. */
const command = (id: string, fields: Partial<Command> = {}): Command => ({
  id,
  label: id,
  group: "tools",
  availability: ({ selection }) => ({ enabled: selection.some(({ kind }) => kind === "body") }),
  run: () => {},
  ...fields,
});

const COMMANDS = [
  command("transform.delete", { group: "transform", shortcut: "Delete" }),
  command("tools.filletChamfer", { label: "Fillet", keywords: ["round"], adaptive: false }),
  command("add.shell", {
    label: "Shell",
    availability: ({ selection }) => ({ enabled: selection.length > 0, recommended: true }),
  }),
  command("tools.faceOnly", { when: { selectionKinds: ["face"] } }),
  command("tools.unknownStep"),
  command("sketch.constrain.parallel", { group: "sketch" }),
  command("view.front", { group: "view", availability: () => ({ enabled: true }) }),
];

let document: TestDocument;
let client: ApiClient;

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule]);
  registerCommands(COMMAND_GROUP_ORDER.modelingTools, COMMANDS, "test");
});
beforeEach(async () => {
  document = await openDocument([outline, plate]);
  client = new ApiClient(document);
});

it("lists every command with the method that does the same", async () => {
  const fillet = { method: "feature.create", kind: "fillet", note: 'chamfer: kind "chamfer"' };
  expect(await client.call("commands.list")).toMatchObject({
    commands: [
      { id: "transform.delete", shortcut: "Delete", api: { method: "feature.delete" } },
      { id: "tools.filletChamfer", label: "Fillet", group: "tools", keywords: ["round"], api: fillet },
      { api: { method: "feature.create", kind: "shell" } },
      { api: null },
      { api: null },
      { id: "sketch.constrain.parallel", keywords: [], api: { method: "sketch.addConstraint" } },
      { id: "view.front", api: null },
    ],
    total: 7,
  });
  expect(await client.call("commands.list", { group: "view" })).toMatchObject({ total: 1 });
});

it("suggests what the toolbar would for a selection, also while the client holds the document", async () => {
  await client.call("lease.acquire");
  const ids = async (params?: object) =>
    Object(await client.call("commands.adaptive", params)).commands?.map(({ id }: Command) => id);
  expect(await ids()).toEqual(["view.front"]);
  expect(await ids({ selection: [body] })).toEqual([
    "add.shell",
    "tools.unknownStep",
    "sketch.constrain.parallel",
    "transform.delete",
  ]);
  expect(document.store.getState().selection).toEqual([]);
  const gone = { ...body, kind: "face", faceKey: "gone" };
  expect(await client.call("commands.adaptive", { selection: [gone] })).toMatchObject({
    code: "referenceNotFound",
    message: `Selection item not found: ${JSON.stringify(gone)}`,
    details: { item: gone },
  });
});

it("searches as the user would", async () => {
  expect(await client.call("commands.search", { query: "shell" })).toMatchObject({
    results: [{ id: "add.shell", enabled: false }],
    total: 1,
  });
  document.store.getState().pushRecentCommand("view.front");
  expect(await client.call("commands.search", { query: " ", limit: 2 })).toMatchObject({
    results: [{ id: "view.front" }, { id: "transform.delete" }],
    total: 7,
  });
});
