/*
 * Checks how face and edge keys are taken apart and ordered. Counters at the end are removed,
 * steps sort by their place in the project, and an edge key yields every pair of faces it may
 * mean.
 */
import { describe, expect, it } from "vitest";

import { edgeKeyReadings, keyOrder, splitEdgeKey, stripDuplicateSuffix } from "./topology-keys.ts";

describe("face keys", () => {
  // Only digits after the last "#" are a counter: "a#b" stays whole, and "a#1#2" loses just "#2".
  it.each([
    ["step-1:new#2", "step-1:new"],
    ["step-2:inner:step-1:side:0:l2", "step-2:inner:step-1:side:0:l2"],
    ["step-1:side:0:a#b", "step-1:side:0:a#b"],
    ["step-1:side:0:a#1#2", "step-1:side:0:a#1"],
  ])("compares %s without its own counter", (key, base) => {
    expect(stripDuplicateSuffix(key)).toBe(base);
  });

  it("puts keys of earlier steps first, then those of unknown steps, each in the order of the texts", () => {
    const order = new Map([
      ["z", 0],
      ["a", 1],
    ]);
    const keys = ["gone:end", "a:side:10", "z:top", "a:side:1", "a:Side", "away:end"];
    const sorted = keys.toSorted((a, b) => keyOrder(a, b, order));
    // Texts compare by character code, so "S" precedes "s". "gone" and "away" both rank at
    // Infinity and fall back to their texts.
    expect(sorted).toEqual(["z:top", "a:Side", "a:side:1", "a:side:10", "away:end", "gone:end"]);
  });
});

describe("edge keys", () => {
  it.each([
    ["a:end|a:side:l2", [["a:end", "a:side:l2"]]],
    [
      "a:end#1|a:side#2~13",
      [
        ["a:end#1", "a:side#2~13"],
        ["a:end#1", "a:side#2"],
      ],
    ],
    ["a:side:l2~0|a:side:l3", [["a:side:l2~0", "a:side:l3"]]],
    ["a:top", []],
  ])("reads %s", (key, readings) => {
    // A "~0" before the "|" belongs to the first face and gives no second reading.
    expect(edgeKeyReadings(key)).toEqual(readings);
    // Splitting always drops the edge's own counter, which is the last of the readings.
    expect(splitEdgeKey(key)).toEqual(readings.at(-1) ?? null);
  });
});
