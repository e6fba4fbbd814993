/*
 * Checks that new ids and dimension names follow the highest number in use, and that ids of copied
 * sketches can be read and written back.
 */
import { expect, it } from "vitest";

import { derivedSketchId, idAllocator, nextDimensionName, parseDerivedSketchId } from "./ids.ts";
import type { Sketch } from "./sketch.ts";

/**
 * Of the point ids only p1 and p007 count: one number is beyond the safe integers, and "8x" is not
 * all digits.
 */
const SKETCH: Sketch = {
  entities: [
    { id: "p1", kind: "point", x: 0, y: 0 },
    { id: "p007", kind: "point", x: 0, y: 0 },
    { id: "p99999999999999999999", kind: "point", x: 0, y: 0 },
    { id: "p8x", kind: "point", x: 0, y: 0 },
  ],
  constraints: [],
  dimensions: [
    { id: "m1", name: "d2", kind: "distance", refs: ["p1", "p007"], value: 0 },
    { id: "m2", name: "width", kind: "distance", refs: ["p1", "p007"], value: 0 },
    { id: "m3", name: "d10", kind: "distance", refs: ["p1", "p007"], value: 0 },
  ],
  regionMemory: [{ key: "c4+l12@L#0", sample: [0, 0], area: 1, box: [0, 0, 1, 1] }],
  patterns: [{ id: "pat1", kind: "linear", sources: ["p1"], created: [], count: 2, lines: ["l1"] }],
};

it("gives ids that no record of the sketch has, nor a curve that bounded a region", () => {
  const allocate = idAllocator(SKETCH);
  // The second "p" gives p9 because the allocator remembers p8. The region key alone holds c4 and
  // l12, hence c5 and l13.
  expect(["p", "pat", "p", "j", "c", "l"].map(allocate)).toEqual(["p8", "pat2", "p9", "j1", "c5", "l13"]);
  // Numbers are compared as numbers, so d10 beats d2.
  expect(nextDimensionName(SKETCH)).toBe("d11");
});

it.each([
  ["feature-mirror-3:sketch:12", { featureId: "feature-mirror-3", index: 12 }],
  ["a:sketch:1:sketch:0", { featureId: "a:sketch:1", index: 0 }],
  [":sketch:4", { featureId: "", index: 4 }],
  ["feature-mirror-3:sketch:", undefined],
  ["feature-sketch-1", undefined],
])("reads %s as the id of a copied sketch, or not", (id, derived) => {
  expect(parseDerivedSketchId(id)).toEqual(derived);
  // Writing the parsed parts must give the same text again; for an unreadable id both sides are
  // undefined.
  expect(derived && derivedSketchId(derived)).toBe(derived && id);
});
