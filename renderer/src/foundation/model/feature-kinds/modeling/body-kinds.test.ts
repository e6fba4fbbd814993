/*
 * Runs the validators and capability tests of several modelling kinds on small steps. Each case
 * lays a few fields over the minimal valid step in `NEEDED`, and `validated` passes the result
 * through the registered definition, so a refusal surfaces as a thrown error. The tables then
 * compare the error's text or the ids of the capabilities in use, and the last test looks at the
 * sketches that a split uses.
 */
import { expect, it } from "vitest";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import { FEATURE_CONTEXT } from "../../document/validation-contexts.ts";
import { ALL_FEATURE_KINDS } from "../all-kinds.ts";

type Fields = Readonly<Record<string, unknown>>;

const signature = { surface: "plane", normal: [0, 0, 1], centroid: [0, 0, 0], area: 4, adjacentFaces: 4 };
const face = { bodyId: "body:a", key: "f", signature };
const plane = { kind: "plane", plane: "XY", offset: 0 };
const axis = { kind: "world", axis: "Z" };
/**
 * One direction of a linear pattern, spread into the pattern itself and reused whole as its second
 * and third direction.
 */
const row = { direction: axis, count: 2, spacing: 1 };
const point = { kind: "point", point: [0, 0, 0] };
/**
 * The later `kind` replaces that of `point`, while the coordinates stay.
 */
const vertex = { ...point, kind: "meshVertex", meshId: "m", vertex: 2 };
/**
 * Fits both as the profile of a split and as a sketch reference in `from` of an align.
 */
const profile = { kind: "sketch", featureId: "s" };

/** What a valid step of each kind needs at least. */
const NEEDED = {
  mirror: { bodyIds: ["a"], plane, keepOriginal: true },
  pattern: { bodyIds: ["a"], pattern: { kind: "linear", ...row } },
  split: { bodyId: "a", plane },
  rotateAxis: { bodyIds: ["a"], axis, angle: 1, copy: false },
  align: { bodyId: "", face, target: face, flip: false, center: true, offset: 0 },
  primitive: { shape: "sphere", plane, center: [0, 0, 0], radius: 1, operation: "new" },
  constructionPlane: { definition: { kind: "threePoints", points: [point, point, point] } },
  constructionAxis: { definition: { kind: "twoPoints", a: point, b: point } },
  replaceBody: { bodyId: "a", withBodyId: "b" },
};
/**
 * Taken from the keys of `NEEDED`, so a table row can only name a kind that has a minimal step
 * there.
 */
type Kind = keyof typeof NEEDED;

/**
 * Throws for an unregistered kind. That message lacks the `step.` path, so a refusal case can't
 * pass by mistake because of it.
 */
function definitionOf(kind: Kind): FeatureKindDefinition {
  const definition = ALL_FEATURE_KINDS.find((candidate) => candidate.kind === kind);
  if (!definition) throw new Error(`No kind ${kind}`);
  return definition;
}

/**
 * Later spreads win and nothing is merged deeply: `{ face: undefined }` blanks out a needed field,
 * and a given `pattern` replaces the whole one. The step is returned only if validation didn't
 * throw.
 */
function validated(kind: Kind, fields: Fields) {
  const step = { id: "x", name: "Step", suppressed: false, kind, ...NEEDED[kind], ...fields };
  definitionOf(kind).validate(step, "step", FEATURE_CONTEXT);
  return step;
}

// Each row spoils one thing, and its text starts with the path of the field below the step.
it.each<[Kind, Fields, string]>([
  ["mirror", { bodyIds: [], faces: [] }, "bodyIds: expected at least one body, sketch or face"],
  [
    "pattern",
    { pattern: { kind: "linear", ...row, third: row } },
    "pattern.third: a third direction needs a second one",
  ],
  ["pattern", { bodyIds: [] }, "bodyIds: expected a non-empty array of strings"],
  [
    "split",
    { elements: [{ kind: "curves", featureId: "s", curves: [] }] },
    "elements[0].curves: expected a non-empty array of curve ids",
  ],
  ["rotateAxis", { sketchRegions: [7] }, "sketchRegions[0].featureId: expected a string"],
  ["align", { face: undefined }, "face: expected an object"],
  ["align", { shift: [1, 2, 3] }, "shift: expected two numbers"],
  ["primitive", { shape: "cone", height: 1 }, "radius2: expected a number"],
  ["primitive", { width: -1 }, "width: expected a number ≥ 0"],
  [
    "constructionPlane",
    { definition: { kind: "threePoints", points: [point, point] } },
    "definition.points: expected three points",
  ],
  [
    "constructionAxis",
    { definition: { kind: "twoPoints", a: point, b: { ...vertex, vertex: 2.5 } } },
    "definition.b.vertex: expected a vertex index",
  ],
  ["replaceBody", { withBodyId: "a" }, "withBodyId: expected another body"],
  ["replaceBody", { faceKeys: { a: "" } }, "faceKeys: expected face keys (strings)"],
])("refuses a %s with %j", (kind, fields, problem) => {
  // `toThrow` with a string looks for it anywhere in the message.
  expect(() => validated(kind, fields)).toThrow(`step.${problem}`);
});

// The ids must come in the order in which the kind declares its capabilities. A sketch as `from`
// therefore gives `align.from` before `align.sketch`, and zero values such as `shift: [0, 0]` give
// none.
it.each<[Kind, Fields, string[]]>([
  [
    "pattern",
    { bodyIds: [], sketchIds: ["s"], pattern: { kind: "linear", ...row, second: row, third: row } },
    ["pattern.twoDirections", "pattern.third", "pattern.sketchIds"],
  ],
  ["pattern", { pattern: { kind: "circular", axis, count: 2, angle: 9, uniform: false, angleMode: "total" } }, []],
  ["split", { bodyIds: ["a"], keepOriginal: false }, []],
  ["split", { bodyIds: ["b"], profile }, ["split.profile", "split.bodyIds"]],
  ["rotateAxis", { bodyIds: [], faces: [face], edges: [] }, ["rotateAxis.faces"]],
  ["align", { shift: [0, 0], turn: 0 }, []],
  ["align", { face: undefined, from: profile, shift: [0, 2] }, ["align.from", "align.sketch", "align.shift"]],
  ["constructionPlane", {}, []],
  ["constructionAxis", { definition: { kind: "twoPoints", a: point, b: vertex } }, ["construction.mesh"]],
])("a %s with %j asks of a reader %j", (kind, fields, ids) => {
  const step = validated(kind, fields);
  // For a kind without capabilities this is undefined, which doesn't equal the empty list, so such
  // a kind can't stand in this table.
  const used = definitionOf(kind).formatCapabilities?.filter((capability) => capability.usedBy(step));
  expect(used?.map(({ id }) => id)).toEqual(ids);
});

const sketchesOf = (fields: Fields) => definitionOf("split").sketchIdsUsedBy?.(validated("split", fields));

// In the second case the profile on "s" is still in the step, but only "t" from the elements
// counts.
it("a split uses up the sketches of its elements, and then not that of its profile", () => {
  expect(sketchesOf({ profile })).toEqual(["s"]);
  expect(sketchesOf({ profile, elements: [{ kind: "curves", featureId: "t", curves: ["c"] }] })).toEqual(["t"]);
});
