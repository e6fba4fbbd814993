/*
 * Table-driven tests run the step definitions through the same few helpers. A row names a kind and
 * the fields that differ from a minimal valid step; the helpers merge the two and call that kind's
 * definition. The tables cover accepted steps, refusals with their exact path and message, the
 * format capabilities a step calls for, and what an extrude reports about its profile. A new kind
 * needs an entry both in the definitions and in the minimal fields before rows can use it.
 */
import { describe, expect, it } from "vitest";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { FEATURE_CONTEXT } from "../../document/validation-contexts.ts";

import { setAppearanceKind } from "./appearance.ts";
import { chamferKind, filletKind } from "./blends.ts";
import { booleanKind, moveKind } from "./boolean-and-move.ts";
import { extrudeKind } from "./extrude.ts";
import { importStepKind, meshSolidKind } from "./imports.ts";
import { shellKind } from "./shell.ts";

/**
 * A plane signature has no `curve` field, which is what lets the face below stand in as a wrong
 * edge reference in the refusal table.
 */
const signature = { surface: "plane", normal: [0, 0, 1], centroid: [0, 0, 0], area: 4, adjacentFaces: 4 };
const face = { bodyId: "body:a", key: "f", signature };
const edge = {
  bodyId: "body:a",
  key: "e",
  signature: { curve: "line", midpoint: [0, 0, 0], length: 4, direction: [1, 0, 0] },
};

/**
 * `satisfies` checks each entry against the general definition type yet keeps the literal keys, so
 * that `Kind` becomes the union of exactly these names and a misspelt kind in a table fails to
 * compile.
 */
const definitions = {
  extrude: extrudeKind,
  fillet: filletKind,
  chamfer: chamferKind,
  shell: shellKind,
  boolean: booleanKind,
  move: moveKind,
  setAppearance: setAppearanceKind,
  importStep: importStepKind,
  meshSolid: meshSolidKind,
} satisfies Readonly<Record<string, FeatureKindDefinition>>;
type Kind = keyof typeof definitions;
type Fields = Readonly<Record<string, unknown>>;

/** What a valid step of each kind needs at least. */
const needed: Readonly<Record<Kind, Fields>> = {
  extrude: { profile: { kind: "sketch", featureId: "s" }, distance: -5, symmetric: false, operation: "new" },
  fillet: { edges: [edge], radius: 1 },
  chamfer: { edges: [edge], distance: 1 },
  shell: { bodyId: "body:a", faces: [face], thickness: 2 },
  boolean: { operation: "subtract", targetBodyId: "body:a", toolBodyIds: [] },
  move: { bodyId: "body:a", dx: 1, dy: 2, dz: 3 },
  setAppearance: { bodyId: "body:a", color: "#abCDef" },
  importStep: { data: "QQ==", fileName: "a.step" },
  meshSolid: { data: "QQ==", fileName: "a.stl", triangles: 0 },
};

/**
 * Later spreads win: the changes of a row replace the minimal fields, which in turn follow the
 * common ones. A change replaces a whole field, so a row that alters `profile` has to spell out
 * all of it. A field set to undefined counts as absent for the checks.
 */
const step = (kind: Kind, changes: Fields): FeatureRecord => ({
  id: "f1",
  name: "Step",
  kind,
  suppressed: false,
  ...needed[kind],
  ...changes,
});
/**
 * The fixed path stands for the first step of a project, and the expected messages below start
 * with it.
 */
const validate = (kind: Kind, changes: Fields): void =>
  definitions[kind].validate(step(kind, changes), "features[0]", FEATURE_CONTEXT);

/**
 * Shared by both tables: it makes an empty edge list acceptable in one, and in the other it is the
 * sound rule at index 0, so that the refusal has to name index 1.
 */
const convex = { kind: "convex", bodyId: "body:a" };

// Besides ordinary optional fields, these rows pin down tolerance: a field that no check knows
// (`unknown: null`) is let through, an empty `regions` list is fine, a taper of 80 sits exactly on
// the limit, and a material id outside the catalogue is kept.
describe("what a file may hold", () => {
  it.each<[Kind, changes: Fields]>([
    ["extrude", { profile: { kind: "sketch", featureId: "s", regions: [] }, taper: 80, distance2: 0 }],
    ["extrude", { extent: { kind: "toObject", target: { kind: "body", bodyId: "body:b" } }, unknown: null }],
    ["fillet", { edges: [], rules: [convex], overflow: "notch" }],
    ["chamfer", { rules: [], mode: "distanceAngle", angle: 30 }],
    ["shell", { faceThickness: [{ face, thickness: 3 }], direction: "outside" }],
    ["boolean", { keepTools: true }],
    ["move", {}],
    ["setAppearance", { opacity: 1, material: "not-in-the-catalogue", faces: [{ face }] }],
    ["importStep", { format: "iges", repair: true, provenance: { origin: "file" } }],
    ["meshSolid", { merge: "tolerant" }],
  ])("%s with %j", (kind, changes) => {
    expect(() => validate(kind, changes)).not.toThrow();
  });
});

// Some rows hold two faults to fix the order of the checks. An extrude with a null profile and the
// distance `"5"` is refused at the profile, and a move with null for both `dy` and `bodyId` is
// refused at `dy`.
describe("what a file may not hold", () => {
  it.each<[Kind, changes: Fields, refusal: string]>([
    ["extrude", { profile: null, distance: "5" }, "profile: expected an object"],
    ["extrude", { profile: { kind: "edge" } }, 'profile.kind: expected "sketch" or "face"'],
    [
      "extrude",
      { profile: { kind: "sketch", featureId: "s", regions: [1] } },
      "profile.regions: expected an array of region keys",
    ],
    [
      "extrude",
      { profile: { kind: "sketch", featureId: "s", whole: "l1" } },
      "profile.whole: expected an array of curve ids",
    ],
    ["extrude", { distance: null }, "distance: expected a number"],
    ["extrude", { operation: "union" }, 'operation: expected "new", "join", "cut" or "intersect"'],
    ["extrude", { targetBodyIds: [] }, "targetBodyIds: expected a non-empty array of body ids"],
    ["extrude", { extent: { kind: "up" } }, 'extent.kind: expected "distance", "throughAll" or "toObject"'],
    ["extrude", { extent: { kind: "toObject" } }, "extent.target: expected an object"],
    ["extrude", { extent: { kind: "toObject", target: {} } }, 'extent.target.kind: expected "face" or "body"'],
    ["extrude", { distance2: -1 }, "distance2: expected a number ≥ 0"],
    ["extrude", { taper: -80.5 }, "taper: expected a number of degrees between -80 and 80"],
    ["fillet", { edges: [], rules: [] }, "edges: expected a non-empty array"],
    ["fillet", { edges: [edge, face] }, "edges[1].signature.curve: unknown curve kind"],
    [
      "fillet",
      { edges: [], rules: [convex, { kind: "round" }] },
      'rules[1].kind: expected "faceEdges", "concave" or "convex"',
    ],
    ["fillet", { overflow: "wrap", radius: null }, 'overflow: expected "smooth", "cliff", "notch"'],
    ["chamfer", { mode: null }, 'mode: expected "equal", "twoDistances", "distanceAngle"'],
    ["shell", { faces: [] }, "faces: expected a non-empty array"],
    ["shell", { faceThickness: [{ face }] }, "faceThickness[0].thickness: expected a number"],
    ["boolean", { operation: "join" }, 'operation: expected "union", "subtract" or "intersect"'],
    ["boolean", { toolBodyIds: [null] }, "toolBodyIds: expected an array of strings"],
    ["move", { dy: null, bodyId: null }, "dy: expected a number"],
    ["setAppearance", { color: "#abc" }, 'color: expected a "#RRGGBB" string'],
    ["setAppearance", { opacity: 0 }, "opacity: expected a number in (0, 1]"],
    ["setAppearance", { faces: null }, "faces: expected an array"],
    ["setAppearance", { faces: [{ face, material: "PLA" }] }, "faces[0].material: expected a material id"],
    ["importStep", { data: "" }, "data: expected a non-empty string"],
    ["importStep", { repair: false }, "repair: expected true"],
    ["importStep", { provenance: { origin: "web" } }, 'provenance: origin: expected "file" or "user"'],
    ["meshSolid", { triangles: -1 }, "triangles: expected a non-negative number"],
  ])("%s with %j", (kind, changes, refusal) => {
    // A string given to `toThrow` matches any part of the message, so the prefix and path are
    // pinned, but text following the expected refusal would go unnoticed.
    expect(() => validate(kind, changes)).toThrow(`Invalid project file at features[0].${refusal}`);
  });
});

// Rows state the ids in the order in which the definition lists its capabilities, since the
// comparison is sensitive to order. A taper of 0 and an undefined body list need none, the same as
// leaving the fields out.
it.each<[Kind, changes: Fields, capabilities: readonly string[]]>([
  ["extrude", { taper: 0, targetBodyIds: undefined }, []],
  ["extrude", { taper: 1, targetBodyIds: ["body:b"] }, ["extrude.taper", "extrude.targetBodyIds"]],
  ["fillet", { sizeMode: "chord", overflow: "smooth" }, ["fillet.chordWidth", "fillet.overflow"]],
  ["fillet", { continuity: "g2", corner: "setback" }, ["fillet.g2", "fillet.setbackCorner"]],
  ["setAppearance", { material: "pla", faces: [{ face, material: "resin" }] }, []],
  ["setAppearance", { material: "pla-silk" }, ["setAppearance.materialLibrary"]],
  ["setAppearance", { faces: [{ face, material: "gold" }] }, ["setAppearance.materialLibrary"]],
  [
    "importStep",
    { repair: true, plainSplines: true, wholeParts: true },
    ["importStep.repair", "importStep.plainSplines", "importStep.wholeParts"],
  ],
  ["meshSolid", { merge: "tolerant", cylinders: true }, ["meshSolid.tolerantPlanes", "meshSolid.cylinders"]],
])("%s with %j needs %j of its readers", (kind, changes, capabilities) => {
  // Widened to the general type, because the union of specific definitions would not accept a
  // plain step record in `usedBy`.
  const definition: FeatureKindDefinition = definitions[kind];
  // A kind that declares no capabilities gives undefined here, which does not equal an empty list;
  // rows therefore only suit kinds that declare some.
  const used = definition.formatCapabilities?.filter((capability) => capability.usedBy(step(kind, changes)));
  expect(used?.map(({ id }) => id)).toEqual(capabilities);
});

// A sketch profile is reported with its regions only where it names them. A face profile uses no
// sketch and instead marks the result as a change to a body.
it.each<[profile: Fields, uses: readonly unknown[], changesBody: boolean]>([
  [{ kind: "sketch", featureId: "s", regions: ["a"] }, [{ featureId: "s", regions: ["a"] }], false],
  [{ kind: "sketch", featureId: "s" }, [{ featureId: "s" }], false],
  [{ kind: "face", face }, [], true],
])("an extrude of %j uses the sketch profiles %j", (profile, uses, changesBody) => {
  // The general type makes both callbacks optional, hence the optional calls; were one removed,
  // the result would be undefined and the comparison would fail.
  const kind: FeatureKindDefinition = extrudeKind;
  expect(kind.sketchProfilesUsedBy?.(step("extrude", { profile }))).toEqual(uses);
  expect(kind.booleanResult?.(step("extrude", { profile }))).toBe(changesBody);
});
