/*
 * Runs the core savers and one test saver through the shared registry: collecting their parts,
 * loading a project and then none, and refusing a duplicate id. The registry and the stores
 * outlive each test, so the hooks reset what the savers hold.
 */
import { afterAll, beforeAll, expect, it } from "vitest";

import type { ProjectDocument } from "#foundation/model/document/project-document.ts";
import { EMPTY_ITEMS_META } from "#foundation/model/items/items-meta.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

import { CORE_SAVERS } from "./core-savers.ts";
import {
  collectSavedState,
  loadSavedState,
  projectFileSavers,
  registerProjectFileSaver,
  type ProjectFileSaver,
} from "./saver-registry.ts";

/** Later tests of the same thread find the saver registered, but with nothing to save. */
let saved: ReturnType<ProjectFileSaver["save"]> = {};
const loaded: (ProjectDocument | null)[] = [];
/**
 * Order 99 puts it just before the view state saver at 100, so both contribute to the section and
 * the later one wins where fields clash.
 */
const sectionSaver: ProjectFileSaver = {
  id: "test.section",
  order: 99,
  // Reads the variable at each call, so a test can change what is saved after registration.
  save: () => saved,
  load: (project) => void loaded.push(project),
};

beforeAll(() => {
  itemsStore.getState().setItemsMeta(EMPTY_ITEMS_META);
  for (const saver of [...CORE_SAVERS, sectionSaver]) registerProjectFileSaver(saver);
});
afterAll(() => {
  saved = {};
  itemsStore.getState().setItemsMeta(EMPTY_ITEMS_META);
});

it("puts what all savers keep into one file, also where they share a part", () => {
  saved = { fields: { own: 1 }, viewState: { section: { plane: null } } };
  const { sectionAxis: axis } = documentStore.getState().viewState;
  const { fields, viewState } = collectSavedState();
  expect(fields).toMatchObject({ own: 1, items: EMPTY_ITEMS_META });
  // The plane comes from the test saver, enabled and axis from the document: the two records are
  // merged, not replaced.
  expect(viewState).toMatchObject({ section: { plane: null, enabled: false, axis }, grid: { visible: true } });
});

it("hands every saver the project, and nothing for a new one", () => {
  const project: ProjectDocument = {
    format: "vovarovad-korvath",
    schemaVersion: 3,
    appVersion: "1",
    units: "mm",
    projectName: "Box",
    features: [],
    parameters: [],
    createdAt: "",
    modifiedAt: "",
    items: { names: { "body:a": "Lid" }, folders: [], parent: {} },
  };
  let changes = 0;
  // Subscribing is optional for a saver, hence the optional calls here and when stopping.
  const stops = projectFileSavers().map((saver) => saver.subscribe?.(() => (changes += 1)));
  loadSavedState(project);
  // Loading counts as one change, since the items are set in a single update.
  expect([itemsStore.getState().names, changes]).toEqual([{ "body:a": "Lid" }, 1]);
  // No step has this id, so the folder is in the store but is pruned from what is saved.
  itemsStore.getState().createFolder({ featureId: "gone" });
  expect(collectSavedState().fields.items).toEqual(project.items);
  loadSavedState(null);
  expect([itemsStore.getState().names, loaded]).toEqual([{}, [project, null]]);
  for (const stop of stops) stop?.();
});

it("refuses another saver under a known id", () => {
  // Registering the same object again is ignored; only a different object with the same id throws.
  registerProjectFileSaver(sectionSaver);
  expect(() => registerProjectFileSaver({ ...sectionSaver })).toThrow(
    'Project file saver "test.section" is registered twice',
  );
});
