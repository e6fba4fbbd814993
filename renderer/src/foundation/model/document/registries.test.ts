/*
 * Checks the rules that the registries of the document model share: one owner for each name,
 * harmless repetition, and no half-finished registration. It also covers the lookups built on
 * them, for sketch profiles, body-changing steps and the order of the view state. The registries
 * live as long as their modules and nothing here empties them, so entries outlast the test that
 * made them and tests use names of their own.
 */
import { expect, it } from "vitest";

import {
  featureKindLabel,
  getFeatureKind,
  isBooleanResult,
  registerFeatureKind,
  sketchProfilesUsedByFeature,
} from "./feature-kinds.ts";
import { registerFormatCapability } from "./format-capabilities.ts";
import { registerProjectFileField } from "./project-file-fields.ts";
import { orderViewState, registerViewStatePart } from "./view-state-parts.ts";

/**
 * Each call builds a new definition. The default capability id is valid as long as the name starts
 * with a small letter and holds only letters and digits.
 */
const kind = (
  name: string,
  module = "one",
  capabilityId = `${name}.field`,
): Parameters<typeof registerFeatureKind>[0] => ({
  kind: name,
  module,
  label: "Test step",
  formatCapabilities: [{ id: capabilityId, label: "Field", usedBy: () => false }],
  sketchIdsUsedBy: () => ["s1", "s2"],
  // Names s1, which is also among the sketch ids above, so that the merging of both lists can be
  // tested.
  sketchProfilesUsedBy: () => [{ featureId: "s1", regions: ["a"] }],
  validate: () => undefined,
});
const field = (key: string, module: string): Parameters<typeof registerProjectFileField>[0] => ({
  key,
  module,
  order: 1000,
  // A written null counts as nothing, and other tests open every field again that is registered.
  validate: (value, context) => (context.isString(value) ? value : context.fail(key, "expected a string")),
});

// Each row holds the words for the test's title, a way to register one name for a given module,
// and the start of the expected message.
it.each([
  [
    "feature kind",
    (module: string) => registerFeatureKind(kind("registryTest", module)),
    'Feature kind "registryTest"',
  ],
  [
    "format capability",
    (module: string) => registerFormatCapability({ id: "registryTest.a", label: "A", module }),
    'Format capability "registryTest.a"',
  ],
  [
    "project-file field",
    (module: string) => registerProjectFileField(field("registryTest", module)),
    'Project-file field "registryTest"',
  ],
  [
    "view-state part",
    (module: string) => registerViewStatePart({ key: "registryTest", module, order: 1000 }),
    'View-state part "registryTest"',
  ],
])("refuses a second %s of one name, naming both modules", (_, register, entry) => {
  register("one");
  // A feature kind brings a capability that would clash as well. The message names the kind, so
  // the kind has to be checked before its capabilities are registered.
  expect(() => register("two")).toThrow(`${entry} is registered twice (one, two)`);
});

it("takes the very same entries again", () => {
  // Built once and passed twice, because a kind is recognised as the same entry by being the same
  // object. The capability further down is a new object each time: there an equal module and label
  // are enough.
  const again = { ...kind("registryTestAgain"), formatCapabilities: [] };
  const fieldAgain = field("registryTestAgain", "one");
  for (let time = 0; time < 2; time += 1) {
    registerFeatureKind(again);
    registerProjectFileField(fieldAgain);
    registerFormatCapability({ id: "registryTest.again", label: "Again", module: "one" });
  }
  expect(getFeatureKind("registryTestAgain")).toBe(again);
});

it("registers no kind whose capabilities are refused", () => {
  // "Bad.id" fails for its capital letter, "single" for having no dot.
  expect(() => registerFeatureKind(kind("registryTestBad", "one", "Bad.id"))).toThrow(
    'Format capability id "Bad.id" is not of the form "area.field"',
  );
  expect(() => registerFeatureKind(kind("registryTestBad", "one", "single"))).toThrow('"single" is not of the form');
  // The label falls back to the kind's own name, which shows that nothing was stored; otherwise it
  // would be "Test step".
  expect(featureKindLabel("registryTestBad")).toBe("registryTestBad");
});

it("leaves the core fields of a project to the document", () => {
  // Refused by its key even though the field is well formed: only the document's own field object
  // may use it.
  expect(() => registerProjectFileField(field("viewState", "one"))).toThrow('"viewState" is a core project-file field');
});

it("adds the sketches that a step uses whole to the profiles that it names", () => {
  registerFeatureKind(kind("registryTestSketches"));
  const step = { id: "a", name: "", kind: "registryTestSketches", suppressed: false };
  // s1 appears once, with its regions, and s2 follows without any, which means the whole sketch.
  expect(sketchProfilesUsedByFeature(step)).toEqual([{ featureId: "s1", regions: ["a"] }, { featureId: "s2" }]);
  // The test kind has no booleanResult hook, so the operation alone decides, and "new" drops out.
  expect(["new", "join", "cut", "intersect"].filter((operation) => isBooleanResult({ ...step, operation }))).toEqual([
    "join",
    "cut",
    "intersect",
  ]);
});

it("moves a view-state part that its module registers again", () => {
  registerViewStatePart({ key: "registryTestA", module: "one", order: 1 });
  registerViewStatePart({ key: "registryTestB", module: "one", order: 2 });
  registerViewStatePart({ key: "registryTestA", module: "one", order: 3 });
  // A moved from 1 to 3 and so comes after B at 2. The two unregistered keys compare as equal, and
  // the stable sort leaves them in their given order.
  const ordered = orderViewState({ unknown: 0, registryTestA: 0, other: 0, registryTestB: 0 });
  expect(Object.keys(ordered)).toEqual(["registryTestB", "registryTestA", "unknown", "other"]);
});
