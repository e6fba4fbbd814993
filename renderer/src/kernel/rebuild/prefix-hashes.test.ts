/*
 * Checks that the names of model states change with the model and with nothing else. A list of
 * four steps is hashed, then hashed again with its second step altered, and the two rows of names
 * are compared place by place.
 */
import { describe, expect, it } from "vitest";

import { canonicalJson } from "./canonical-json.ts";
import { featurePrefixHashes, hashString } from "./prefix-hashes.ts";

const step = (id: string, fields: object = {}) => ({ id, name: id, kind: "widget", suppressed: false, ...fields });

const listWith = (change: object) => [step("a"), step("b", { size: [1, { x: 2 }], ...change }), step("c"), step("d")];

describe("names of model states", () => {
  it("writes equal values alike and different ones apart", () => {
    // An undefined field is dropped, while undefined or NaN in an array becomes null. Keys are
    // sorted at each depth.
    expect(canonicalJson({ b: [undefined, NaN, 1e21], a: undefined, "ä\n": { z: null, y: "\u2028" } })).toBe(
      `{"b":[null,null,1e+21],"ä\\n":{"y":"\u2028","z":null}}`,
    );
    expect(canonicalJson({ x: 1, y: 2 })).toBe(canonicalJson({ y: 2, x: 1 }));
  });

  it("hashes as published", () => expect(hashString("abc")).toBe("110670909284e7104fc2708ae947"));

  it.each([
    ["a new name", { name: "renamed" }, 4],
    ["a blank name, which bodies don't take over", { name: " " }, 1],
    ["another formula for the same size", { sizeExpression: "wall" }, 4],
    ["a suppressed step", { suppressed: true }, 1],
    ["a changed size", { size: [1, { x: 3 }] }, 1],
    ["where a part came from", { provenance: { origin: "file" } }, 4],
    ["a note of the repair", { repairNote: "closed" }, 4],
  ])("%s keeps the names of the first steps only as far as the model is the same", (_case, change, kept) => {
    const before = featurePrefixHashes(listWith({}));
    const after = featurePrefixHashes(listWith(change));
    // Each hash takes in the one before, so after the first difference all later names must differ
    // too.
    expect(after.map((hash, index) => hash === before[index])).toEqual(before.map((_, index) => index < kept));
    // With one name kept, 8 - 1 = 7 different ones remain.
    expect(new Set([...before, ...after]).size).toBe(8 - kept);
  });
});
