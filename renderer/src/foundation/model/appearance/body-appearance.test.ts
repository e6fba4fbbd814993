/*
 * Checks what material and opacity bodies end up with after a list of steps. The cases cover steps
 * that replace or take away a value, steps that don't count, the order of the result, and the
 * values that copies inherit. The document model is registered once before them all, and the steps
 * are plain objects with only the fields that matter.
 */
import { expect, it } from "vitest";

import { registerDocumentModel } from "../document-model.ts";
import type { FeatureRecord } from "../document/project-document.ts";

import { bodyMaterialIds, bodyOpacities } from "./body-appearance.ts";

registerDocumentModel();

const paint = (bodyId: string, look: object, suppressed = false): FeatureRecord => ({
  id: "",
  name: "",
  kind: "setAppearance",
  suppressed,
  bodyId,
  color: "#FFFFFF",
  ...look,
});

it("gives each body what its last appearance step says", () => {
  // The suppressed step and the one of another kind leave "b" alone. The last step of "a" names no
  // material and is opaque, so it takes both values away. An unknown material doesn't cost "c" its
  // opacity.
  const features = [
    paint("a", { material: "wood-oak", opacity: 0.5 }),
    paint("b", { material: "pla", opacity: 0.3 }),
    paint("b", { material: "petg" }, true),
    { ...paint("b", { material: "petg" }), kind: "move" },
    paint("a", { opacity: 1 }),
    paint("c", { material: "no-such-material", opacity: 0.4 }),
  ];
  expect([...bodyMaterialIds(features)]).toEqual([["b", "pla"]]);
  expect([...bodyOpacities(features)]).toEqual([
    ["b", 0.3],
    ["c", 0.4],
  ]);
  // With an end of 1 only the first step counts.
  expect([...bodyMaterialIds(features, 1), ...bodyOpacities(features, 1)]).toEqual([
    ["a", "wood-oak"],
    ["a", 0.5],
  ]);
});

it("lists the bodies in the order in which they got what they have", () => {
  const features = [paint("a", { material: "pla" }), paint("b", { material: "petg" }), paint("a", { material: "pla" })];
  // Setting a key that a map already has would keep its old place, so this fails unless the key is
  // deleted first.
  expect([...bodyMaterialIds(features).keys()]).toEqual(["b", "a"]);
});

const step = (id: string, kind: string, fields: object) => ({ id, name: "", kind, suppressed: false, ...fields });

it("gives copies and pieces what their original had by then", () => {
  const [glass, oak] = [{ opacity: 0.3, material: "glass-clear" }, { material: "wood-oak" }];
  // The mirror comes before any paint and passes nothing on. "turned" copies a piece of the
  // pattern while that still has its glass, so the empty paint at the end clears the piece but not
  // its copy.
  const features = [
    step("early", "mirror", { bodyIds: ["body:a"], keepOriginal: true }),
    paint("body:a", glass),
    step("row", "pattern", { bodyIds: ["body:b", "body:a"], pattern: { kind: "linear", count: 2 } }),
    step("turned", "transform", { bodyId: "body:row:201", copy: true }),
    step("moved", "transform", { bodyId: "body:a", copy: false }),
    step("linked", "componentInstance", {
      source: { kind: "bodies", bodyIds: ["body:b", "body:a"] },
      placements: [{ translate: [1, 0, 0] }, { translate: [2, 0, 0] }],
    }),
    paint("body:a", oak),
    paint("body:row:201", {}),
  ];
  // The instance has two sources and "body:a" is the second, so its copies are 0 * 2 + 1 = 1 and 1
  // * 2 + 1 = 3.
  const copies = ["body:turned", "body:linked:1", "body:linked:3"];
  expect(Object.fromEntries(bodyOpacities(features))).toEqual(Object.fromEntries(copies.map((id) => [id, 0.3])));
  expect(Object.fromEntries(bodyMaterialIds(features))).toEqual({
    ...Object.fromEntries(copies.map((id) => [id, "glass-clear"])),
    "body:a": "wood-oak",
  });
});
