/*
 * Checks the command queries through a real client session on a small document, and the lookup of
 * equivalents directly. Three commands are registered next to the app's own, with known conditions
 * and priorities, so that the suggestions can be predicted without relying on real tools. Modules
 * and commands are registered once for the file, whereas each test gets a new document and client.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { shellUiCoreModule } from "#interface/shell-ui/core-module.ts";
import { commandList, registerCommands } from "#store/commands/command-registry.ts";
import type { Command } from "#store/commands/command.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument, type TestDocument } from "#test/support/program/api-client.ts";

import { agentApiModule } from "../agent-api-module.ts";

import { apiEquivalentFor } from "./command-equivalents.ts";

const outline = sketchStep("feature-sketch-1", rectangle([0, 0], 20, 10));
/**
 * The body's id is derived from the step that makes it, so the `body` item below must follow this
 * id.
 */
const plate = extrudeStep("feature-extrude-2", outline.id, { distance: 3 });
const body: SelectionItem = { kind: "body", bodyId: "body:feature-extrude-2" };

/** Needs a selection, and changes the document. */
const command = (name: string, fields: Partial<Command> = {}): Command => ({
  id: `suggested.${name}`,
  label: name,
  group: "tools",
  // The length of the name serves as priority, which gives each command a known and different
  // number: 3 for `any`, 5 for `faces`, 6 for `bodies`.
  availability: ({ selection }) => ({ enabled: selection.length > 0, priority: name.length }),
  run: () => {},
  ...fields,
});

let document: TestDocument;
let client: ApiClient;

beforeAll(() => {
  registerDocumentModel();
  installModules([commandsModule, shellUiCoreModule, agentApiModule]);
  const onlyFaces = command("faces", { when: { selectionKinds: ["face"] } });
  registerCommands(
    1e6,
    [command("any"), onlyFaces, command("bodies", { when: { states: ["selection"] } })],
    "suggested",
  );
});
// Vitest runs the returned function after each test, so the session is closed even if the test
// fails while holding the lease.
beforeEach(async () => {
  document = await openDocument([outline, plate]);
  client = new ApiClient(document);
  return () => client.session.dispose();
});

// The cases cover each way to an answer: the tables with and without a note, the step kind read
// from the id, and the constraint prefix. `tools.constructor` makes sure that a name every plain
// object inherits does not pass for a step kind, and `select.through` matches no rule at all.
it.each([
  ["tools.filletChamfer", { method: "feature.create", kind: "fillet", note: 'chamfer: kind "chamfer"' }],
  ["edit.bodyColour", { method: "feature.create", kind: "setAppearance" }],
  ["file.exportStlBody", { method: "export.stl", note: "bodyIds" }],
  ["transform.delete", { method: "feature.delete", note: "the step that created the body" }],
  ["tools.shell", { method: "feature.create", kind: "shell" }],
  ["sketch.constrain.parallel", { method: "sketch.addConstraint" }],
  ["tools.constructor", null],
  ["select.through", null],
])("knows what agents use for %s", (id, equivalent) => expect(apiEquivalentFor(id)).toEqual(equivalent));

it("lists the commands of a group", async () => {
  const { commands, total } = Object(await client.call("commands.list", { group: "edit" }));
  expect(commands).toHaveLength(total);
  expect(commands).toContainEqual({
    id: "edit.undo",
    label: "Undo",
    group: "edit",
    shortcut: "Ctrl+Z",
    keywords: ["history back"],
    api: { method: "history.undo" },
  });
  expect(commands).not.toContainEqual(expect.objectContaining({ group: "tools" }));
});

it("suggests what fits a selection, also while the client holds the document", async () => {
  const suggested = async (params?: object): Promise<readonly unknown[]> => {
    const { commands } = Object(await client.call("commands.adaptive", params));
    // The app's own commands are filtered out, so changes to them don't break the expectations.
    return [commands].flat().filter(({ id }) => String(id).startsWith("suggested."));
  };
  // The client holds the lease itself from here on, which must not disable the commands it asks
  // about.
  await client.call("lease.acquire");
  expect(await suggested()).toEqual([]);
  // `faces` is missing because a body is selected. The other two come in the reverse of their
  // registration order, with the higher priority first.
  expect(await suggested({ selection: [body] })).toMatchObject([
    { id: "suggested.bodies", recommended: false, priority: 6, api: null },
    { id: "suggested.any", priority: 3 },
  ]);
  // The selection named in the call was used for the answer only and did not reach the store.
  expect(document.store.getState().selection).toEqual([]);
  // The body exists and only the face key is unknown, so the error must come from the search among
  // the body's faces.
  const gone = { ...body, kind: "face", faceKey: "gone" };
  expect(await client.call("commands.adaptive", { selection: [gone] })).toMatchObject({
    code: "referenceNotFound",
    message: `Selection item not found: ${JSON.stringify(gone)}`,
    details: { item: gone },
  });
});

it("searches as the user would", async () => {
  const found = { id: "edit.deselect", enabled: false, reason: "Nothing selected." };
  // The same query is sent twice, and only the named selection turns the command from disabled to
  // enabled.
  expect(await client.call("commands.search", { query: "deselect all" })).toMatchObject({ results: [found] });
  expect(await client.call("commands.search", { query: "deselect all", selection: [body] })).toMatchObject({
    results: [{ id: "edit.deselect", enabled: true }],
  });
  document.store.getState().pushRecentCommand("edit.redo");
  // A single space is accepted as a query and matches every command, with the recent one first.
  // The limit cuts the results to 2 but leaves the total alone.
  const { results, total } = Object(await client.call("commands.search", { query: " ", limit: 2 }));
  expect([results.length, total]).toEqual([2, commandList.length]);
  expect(results[0]).toMatchObject({ id: "edit.redo" });
});
