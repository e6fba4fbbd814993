import { expect, it } from "vitest";

import type { FeatureRecord } from "../document/project-document.ts";

import { bodyMaterialIds, bodyOpacities } from "./body-appearance.ts";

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
  expect([...bodyMaterialIds(features, 1), ...bodyOpacities(features, 1)]).toEqual([
    ["a", "wood-oak"],
    ["a", 0.5],
  ]);
});

it("lists the bodies in the order in which they got what they have", () => {
  const features = [paint("a", { material: "pla" }), paint("b", { material: "petg" }), paint("a", { material: "pla" })];
  expect([...bodyMaterialIds(features).keys()]).toEqual(["b", "a"]);
});
