/*
 * Checks the small helpers around assemblies: keys and labels of parts, new ids, the owners of
 * bodies, rotation angles, and the names and materials for a bill of materials. Most cases use
 * hand-made records with only the needed fields, so no model is evaluated. The ownership case is
 * the largest, as it brings folders, copies and a suppressed step together.
 */
import { expect, it } from "vitest";

import { composePlacements, rotationSteps } from "#foundation/geometry/placement.ts";
import { rotationAnglesOf, roundStepValue } from "#foundation/geometry/rotation-angles.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import { bodyItemKey, folderItemKey } from "../items/item-keys.ts";

import type { AssemblyComponent } from "./assembly-document.ts";
import { appearanceMaterials, fastenerDesignation } from "./bill-of-materials.ts";
import { bodiesByComponentRef } from "./component-bodies.ts";
import { componentRefKey, componentRefLabel, parseComponentRefKey } from "./component-ref.ts";
import { assemblyElementIds, nextSuffixedId } from "./element-ids.ts";

const component = (id: string, folderId: string): AssemblyComponent => ({ id, name: `The ${id}`, folderId });
const step = (id: string, kind: string, fields = {}): FeatureRecord => ({
  id,
  name: id,
  kind,
  suppressed: false,
  ...fields,
});

/**
 * Without a material the field is absent altogether, not present as undefined.
 */
const paint = (material: string | undefined, more = {}): FeatureRecord =>
  step("p", "setAppearance", { bodyId: "body:a", color: "#ffffff", ...(material ? { material } : {}), ...more });

it.each([
  { kind: "component", componentId: "comp-1" },
  { kind: "instance", featureId: "a:b", index: 3 },
] as const)("reads the key of %j back", (ref) => {
  // The feature id holds a colon itself, so a reader that splits at the first one would lose part
  // of it.
  expect(parseComponentRefKey(componentRefKey(ref))).toEqual(ref);
});

it("takes no other text for the key of a part", () => {
  // In turn: no index, an empty index, a fraction, and a key of something other than a part.
  expect(["instance:a", "instance:a:", "instance:a:1.5", "body:a"].map(parseComponentRefKey)).toEqual([
    null,
    null,
    null,
    null,
  ]);
});

it("calls parts by their names, or else by their ids", () => {
  const assembly = { components: [component("lid", "f")] };
  const labelOf = (key: string): string | undefined => {
    const ref = parseComponentRefKey(key);
    return ref ? componentRefLabel(assembly, ref, new Map([["s1", "Feet"]])) : undefined;
  };
  // Copies count from 0 in keys but from 1 in labels, so index 4 reads #5. A component that is
  // gone and a step without a name fall back to their ids.
  expect(["component:lid", "component:gone", "instance:s1:0", "instance:s2:4"].map(labelOf)).toEqual([
    "The lid",
    "gone",
    "Feet #1",
    "s2 #5",
  ]);
});

it("numbers new elements by the first number that no element of any kind has", () => {
  // The list of joints is empty, yet a component, a pose and a coupling have taken joint-1 to
  // joint-3, so the next is joint-4.
  const ids = assemblyElementIds({
    components: [component("joint-1", "f")],
    joints: [],
    couplings: [{ id: "joint-3", name: "", gears: {} }],
    poses: [{ id: "joint-2", name: "", values: {} }],
  });
  expect([nextSuffixedId("joint", ids), nextSuffixedId("pose", ids)]).toEqual(["joint-4", "pose-1"]);
});

it("gives each body to the copy that made it, or else to the nearest component around it", () => {
  const components = [component("car", "car"), component("wheel", "wheel"), component("loop", "loop")];
  // "axle" is a plain folder between the wheel and the car, so the search has to go on past it.
  // "loop" and "round" hold each other, so a walk upwards from there must notice the circle to
  // end.
  const parent = {
    [folderItemKey("wheel")]: "axle",
    [folderItemKey("axle")]: "car",
    [folderItemKey("loop")]: "round",
    [folderItemKey("round")]: "loop",
    [bodyItemKey("body:tyre")]: "wheel",
    [bodyItemKey("body:bolt")]: "axle",
    [bodyItemKey("body:copy:5")]: "car",
  };
  const bodies = [
    { id: "body:tyre", createdBy: "tyre" },
    { id: "body:bolt", createdBy: "bolt" },
    { id: "body:copy:5", createdBy: "copy" },
    { id: "body:loose", createdBy: "loose" },
  ];
  // With two sources, body 5 is 2 * 2 + 1: the second source in the copy with index 2. That gives
  // "instance:copy:2", although the body's folder is the car.
  const copies = step("copy", "componentInstance", { source: { kind: "bodies", bodyIds: ["a", "b"] }, placements: [] });

  const parts = bodiesByComponentRef({ components }, { parent }, bodies, [copies]);
  expect(Object.fromEntries(parts.bodies)).toEqual({
    "component:car": ["body:bolt"],
    "component:wheel": ["body:tyre"],
    "component:loop": [],
    "instance:copy:2": ["body:copy:5"],
  });
  expect(parts.ownerOf.get("body:copy:5")).toBe("instance:copy:2");
  expect(parts.ownerOf.has("body:loose")).toBe(false);
  // The wheel's folder lies inside the car's by way of the axle, so the car carries it.
  expect([...parts.carriedBy]).toEqual([["component:wheel", "component:car"]]);

  // A suppressed step owns no copies, so the same body falls back to the folder around it.
  const withoutCopies = bodiesByComponentRef({ components }, { parent }, bodies, [{ ...copies, suppressed: true }]);
  expect(withoutCopies.ownerOf.get("body:copy:5")).toBe("component:car");
});

// At an `ry` of 90 or -90 the other two turns share one axis and only their combination can be
// read from the matrix. The last two cases have an `rx` of 0, which settles how it is divided.
it.each([
  { rx: 30, ry: -40, rz: 170 },
  { rx: -120, ry: 5, rz: 0 },
  { rx: 0, ry: 90, rz: 25 },
  { rx: 0, ry: -90, rz: -60 },
])("finds the turns $rx°, $ry°, $rz° in their matrix", (turns) => {
  const { m } = composePlacements(rotationSteps({ ...turns, pivot: [0, 0, 0], dx: 0, dy: 0, dz: 0 }));
  // Writes the nine numbers of `m` column by column, with a last row of 0, 0, 0, 1 and no shift.
  const matrix = [m[0], m[3], m[6], 0, m[1], m[4], m[7], 0, m[2], m[5], m[8], 0, 0, 0, 0, 1];
  const { rx, ry, rz } = rotationAnglesOf(matrix);
  expect([rx, ry, rz].map((angle) => roundStepValue(angle, 6))).toEqual([turns.rx, turns.ry, turns.rz]);
});

it("stores no negative zero in steps", () => {
  // `toEqual` tells -0 from 0, so plain rounding of -1e-10 would fail here.
  expect([roundStepValue(-1e-10), roundStepValue(1.23456, 2)]).toEqual([0, 1.23]);
});

it.each([
  [{ part: "screw", size: "M3", length: 12 }, "M3×12 ISO 4762", "Socket Head Cap Screw"],
  [{ part: "nut", size: "M3", length: 12 }, "M3 ISO 4032", "Hex Nut"],
  [{ part: "rivet", size: "3" }, "3", "rivet"],
])("lists %j as %s", (fastener, designation, description) => {
  // The nut's length is left out of its designation. The rivet has no entry of its own and shows
  // its size and part as they are.
  expect(fastenerDesignation(fastener)).toEqual({ designation, description });
});

it("takes the material that a body was given last", () => {
  // The third step names no material and the fourth is suppressed, so neither replaces "petg".
  const features = [paint("pla"), paint("petg"), paint(undefined), paint("abs", { suppressed: true })];
  expect([...appearanceMaterials(features)]).toEqual([["body:a", "petg"]]);
});
