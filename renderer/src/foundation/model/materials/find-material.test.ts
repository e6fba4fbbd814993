/*
 * Checks looking up, counting and searching the material catalogue, and which colour a body is
 * shown in. The counts are exact, so adding or removing a material means updating them here.
 */
import { expect, it } from "vitest";

import { MATERIALS } from "./catalogue.ts";
import { getMaterial, isMaterialId, MATERIAL_CATEGORIES, searchMaterials } from "./find-material.ts";
import { BASIC_MATERIAL_IDS, materialColour } from "./material.ts";

it("finds a material by its id alone", () => {
  expect(getMaterial("metal")).toEqual({
    id: "metal",
    name: "Aluminium",
    category: "Metals",
    color: "#C9CDD2",
    ownColor: true,
    roughness: 0.35,
    metallic: 1,
    specular: 0.9,
    clearcoat: 0,
    transmission: 0,
    ior: 1.5,
    wrap: 0,
    density: 2.7,
    keywords: ["aluminum"],
  });
  // "constructor" would be found in a plain object through its prototype; a Map knows only its own
  // keys. The name "Aluminium" is no id either.
  for (const id of [undefined, "", "Aluminium", "constructor"]) expect(getMaterial(id)).toBeUndefined();
  expect([7, "pla-silk", ...BASIC_MATERIAL_IDS].map(isMaterialId)).toEqual([false, true, true, true, true, true]);
});

it("lists every material once, category by category", () => {
  // The counts below also add up to 125, so no id can occur twice.
  expect(new Set(MATERIALS.map(({ id }) => id)).size).toBe(125);
  const counts = MATERIAL_CATEGORIES.map((name) => MATERIALS.filter(({ category }) => category === name).length);
  expect(counts).toEqual([17, 12, 31, 13, 5, 10, 11, 8, 6, 3, 3, 6]);
});

// A blank query has no words to fail on and finds everything. Words match as parts of the joined
// name, category, keywords and id, in any order and case, so "ALU" finds "Aluminium".
it.each([
  [" ", 125, "pla"],
  ["pla", 33, "pla"],
  ["ALU", 8, "metal"],
  ["black  steel", 1, "steel-black-oxide"],
  ["carbon fiber", 1, "carbon-fibre"],
  ["anodised", 4, "aluminium-anodized-black"],
  ["anodized", 5, "aluminium-anodized-black"],
  ["metal", 32, "metal"],
  ["unobtainium", 0, undefined],
])("finds for %j %i materials", (query, count, first) => {
  const found = searchMaterials(query);
  expect(found).toHaveLength(count);
  expect(found[0]?.id).toBe(first);
});

// Gold brings its own colour, PLA leaves the body's, and so does having no material.
it("shows a body in its own colour unless the material has one", () => {
  expect(materialColour("#123456", getMaterial("pla"))).toBe("#123456");
  expect(materialColour("#123456", getMaterial("gold"))).toBe("#E1B94E");
  expect(materialColour("#123456", undefined)).toBe("#123456");
});
