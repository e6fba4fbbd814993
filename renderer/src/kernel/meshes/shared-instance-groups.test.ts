/*
 * Checks which bodies sharedInstanceGroups puts together as placed copies of one part. The shapes
 * are empty, because the grouping compares them by identity and never looks at their geometry.
 * Each case passes another list of bodies and compares the groups, reduced to whether they hold
 * the bolt's shape and which ids occur.
 */
import { beforeAll, expect, it } from "vitest";

import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

import { sharedInstanceGroups } from "./shared-instance-groups.ts";

let oc: Oc;
beforeAll(async () => {
  oc = await loadKernelLibrary();
});

const shape = (): TopoDS_Shape => new oc.TopoDS_Shape();

it("groups copies with their original only while they are alike", () => {
  const [bolt, longerBolt] = [shape(), shape()];
  const copy = (id: string, sourceBodyId: string, sourceShape: TopoDS_Shape, x: number) => {
    // Column-major, so the shift along x stands in the thirteenth place.
    const placement = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, 0, 0, 1];
    const made = shape();
    const instance = { shape: made, sourceShape, sourceBodyId, featureId: "copies", index: x, placement };
    return { id, shape: made, instance } satisfies Pick<BodyRecord, "id" | "shape" | "instance">;
  };
  // Its shape is no longer the one its instance record names, as after an edit of the copy, so it
  // drops out.
  const drilled = { ...copy("drilled", "bolt", bolt, 3), shape: shape() };
  const [first, second] = [copy("first", "bolt", bolt, 1), copy("second", "bolt", bolt, 2)];

  const groupsOf = (...bodies: Parameters<typeof sharedInstanceGroups>[0]) =>
    sharedInstanceGroups(bodies).map((group) => [group.shape === bolt, [...group.occurrences.keys()]]);

  expect(groupsOf({ id: "bolt", shape: bolt }, first, second, drilled)).toEqual([[true, ["bolt", "first", "second"]]]);
  // The original is not exported, or has changed since.
  expect(groupsOf(first, second)).toEqual([[true, ["first", "second"]]]);
  expect(groupsOf({ id: "bolt", shape: longerBolt }, first, second)).toEqual([]);
  // The first copy settles the shape of the group; the third came from another shape and is left
  // out, while the second still joins.
  expect(groupsOf(first, copy("third", "bolt", longerBolt, 4), second)).toEqual([[true, ["first", "second"]]]);
  // A single occurrence shares nothing.
  expect(groupsOf(first)).toEqual([]);
});
