/*
 * Checks the text that lists what a merge would lose, once with nothing to report and once with a
 * loss of each built-in sort. The steps carry just the fields that the counting reads.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";

import { notKeptText } from "./not-kept.ts";

const step = (id: string, kind: string, fields: object = {}): FeatureRecord => ({
  id,
  name: id,
  kind,
  suppressed: false,
  ...fields,
});

const evaluated = (featureId: string) => ({
  featureId,
  frame: principalPlaneFrame("XY", 0),
  profiles: [],
  curves: [],
});

it("names what would be missed after a merge", () => {
  const bodies = [step("e", "extrude"), step("i", "importStep"), step("t", "thread", { modelled: true })];
  const sketch = step("s", "sketch", { plane: { kind: "construction", featureId: "p" } });
  // Plane "p" is not missed because sketch "s" lies on it; the import has no provenance, and the
  // thread is modelled.
  expect(notKeptText([...bodies, step("p", "constructionPlane"), sketch], { sketches: [evaluated("s")] })).toBe("");
  const others = [
    step("x", "decal", { suppressed: true }),
    step("p", "constructionPlane"),
    step("a", "constructionAxis"),
    step("b", "constructionAxis"),
    step("r", "referenceImage"),
    step("d", "decal"),
    step("c", "thread", { modelled: false }),
    step("n", "fastener"),
    step("w", "fastener"),
    step("m", "importStep", { provenance: { title: "Gear" } }),
  ];
  // The suppressed decal counts as a suppressed step alone, which leaves one decal. No step has
  // the id "mirror:sketch:1", so that sketch is a copy.
  expect(notKeptText([...bodies, ...others], { sketches: [evaluated("mirror:sketch:1")] })).toBe(
    "1 suppressed step, 1 copied sketch, 1 construction plane, 2 construction axes, 1 reference image, 1 decal, 1 cosmetic thread, 2 designations of standard parts, 1 source and licence",
  );
});
