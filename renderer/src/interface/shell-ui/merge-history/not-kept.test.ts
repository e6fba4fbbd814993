import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { notKeptText } from "./not-kept.ts";

const step = (id: string, kind: string, fields: object = {}): FeatureRecord => ({
  id,
  name: id,
  kind,
  suppressed: false,
  ...fields,
});

it("names what would be missed after a merge", () => {
  const bodies = [step("e", "extrude"), step("i", "importStep")];
  const sketch = step("s", "sketch", { plane: { kind: "construction", featureId: "p" } });
  expect(notKeptText([...bodies, step("p", "constructionPlane"), sketch])).toBe("");
  const others = [
    step("x", "decal", { suppressed: true }),
    step("p", "constructionPlane"),
    step("a", "constructionAxis"),
    step("b", "constructionAxis"),
    step("r", "referenceImage"),
    step("d", "decal"),
    step("m", "importStep", { provenance: { title: "Gear" } }),
  ];
  expect(notKeptText([...bodies, ...others])).toBe(
    "1 suppressed step, 1 construction plane, 2 construction axes, 1 reference image, 1 decal, 1 source and licence",
  );
});
