/*
 * Checks how references to construction planes and axes are made from evaluated datums, and how an
 * axis is found again later. Both datums share one frame, so the results differ by kind alone.
 */
import { expect, it } from "vitest";

import type { Datum } from "../evaluation/datum.ts";

import { axisLineOf, constructionRefOf, type ConstructionAxisRef } from "./construction-refs.ts";
import { principalPlaneFrame } from "./plane-frame.ts";

const frame = principalPlaneFrame("XZ", 5);
const datum = (featureId: string, kind: Datum["kind"]): Datum => ({
  featureId,
  kind,
  frame,
  center: [1, 5, 1],
  size: 9,
});
const evaluation = { datums: [datum("p", "plane"), datum("a", "axis")] };
/**
 * An axis runs from its frame's origin along the normal: XZ at 5 gives [0, 5, 0] and [0, 1, 0].
 */
const line = { point: [0, 5, 0], dir: [0, 1, 0] };

it("refers to a construction plane or axis as it was evaluated", () => {
  const shown = { center: [1, 5, 1], size: 9 };
  expect(constructionRefOf(evaluation, "p")).toEqual({ kind: "construction", featureId: "p", frame, shown });
  expect(constructionRefOf(evaluation, "a")).toEqual({ kind: "construction", featureId: "a", line });
  expect([constructionRefOf(evaluation, "gone"), constructionRefOf({}, "a")]).toEqual([null, null]);
});

it("finds the axis where it is now, else where it was", () => {
  const stored = { point: [1, 1, 1], dir: [1, 0, 0] } as const;
  const ref = (featureId: string): ConstructionAxisRef => ({ kind: "construction", featureId, line: stored });
  // "p" exists but is a plane, so the stored line holds, as for a missing id.
  expect(["a", "p", "gone"].map((id) => axisLineOf(ref(id), evaluation))).toEqual([line, stored, stored]);
});
