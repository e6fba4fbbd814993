/*
 * Runs small made-up modules through installing and starting, and looks at the real registries
 * afterwards. These are shared by the whole file and never emptied, so each test uses ids of its
 * own.
 */
import { expect, it } from "vitest";

import { findCommand } from "#store/commands/command-registry.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import { documentStore } from "#store/document/document-store.ts";
import { defineStoreSlice } from "#store/document/store-slice.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import type { CoreModule } from "./core-module.ts";
import { installModules, startModules } from "./install-modules.ts";
import { getProjectTemplate, listProjectTemplates, type ProjectTemplate } from "./project-templates.ts";

const command = (id: string): Command => ({
  id,
  label: id,
  group: "view",
  availability: () => ENABLED,
  run: () => {},
});
const template = (id: string): ProjectTemplate => ({ id, name: id, description: "", build: async () => {} });

it("fills the registries of each module once, and starts each once", () => {
  const log: string[] = [];
  const slice = defineStoreSlice(() => ({ testPegs: 3 }));
  const modules: readonly CoreModule[] = [
    {
      id: "test-pegs",
      commands: [{ order: 1e6, commands: [command("modules.pegs")] }],
      projectTemplates: [template("test-pegs")],
      storeSlice: slice,
      // Reads the slice from the document store, so "installed 3" also proves that the slice is in
      // place before `onInstall` runs.
      onInstall: () => void log.push(`installed ${slice.of(documentStore.getState()).testPegs}`),
      install: ({ workers }) => void log.push(`started, workers: ${workers}`),
    },
    { id: "test-quiet" },
  ];
  const start = { kernel: new ScriptedKernel(), workers: false };
  // The second round must add nothing: the log would otherwise hold four entries.
  for (let round = 0; round < 2; round += 1) {
    installModules(modules);
    startModules(modules, start);
  }
  expect(log).toEqual(["installed 3", "started, workers: false"]);
  expect(findCommand("modules.pegs")).toBeDefined();
  expect(listProjectTemplates().filter(({ id }) => id === "test-pegs")).toHaveLength(1);
});

it("stops at a module that repeats a name, with what comes after it left out", () => {
  const late: CoreModule = { id: "test-late", commands: [{ order: 1, commands: [command("modules.late")] }] };
  const taken = template("test-taken");
  // The same template object twice is accepted; another object with the same id is refused. The
  // error leaves the loop before `onInstall` of the second module and before the late module.
  const modules: readonly CoreModule[] = [
    { id: "test-first", projectTemplates: [taken, taken] },
    { id: "test-second", projectTemplates: [template("test-taken")], onInstall: () => expect.unreachable() },
    late,
  ];
  expect(() => installModules(modules)).toThrow(
    'Project template "test-taken" is registered twice (test-first, test-second)',
  );
  expect([getProjectTemplate("test-taken"), findCommand("modules.late")]).toEqual([taken, undefined]);
  // The failed module counts as installed.
  installModules(modules);
  // The second call skips the first two modules by their ids and reaches the late one.
  expect(findCommand("modules.late")).toBeDefined();
  // Every plain object inherits a "constructor", so a lookup in a record would find something
  // here.
  expect(() => getProjectTemplate("constructor")).toThrow('Unknown template "constructor"');
});
