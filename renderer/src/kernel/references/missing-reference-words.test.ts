/*
 * Checks that the ids in a missing-reference error are replaced by the step names people gave, and
 * that all other text is kept. Each row goes through `rewordErrors` together with the same four
 * steps.
 */
import { expect, it } from "vitest";

import { rewordErrors } from "./missing-reference-words.ts";

const step = (id: string, name: string) => ({ id, name, kind: "any", suppressed: false });
/**
 * Ids ending in 9 in the rows below are absent here on purpose, which gives "a deleted step".
 */
const FEATURES = [
  step("feature-plane-1", "Plane 1"),
  step("feature-sketch-2", "Sketch 1"),
  step("feature-extrude-3", "Base"),
  step("feature-fillet-4", "Fillet 1"),
];

// The name `3/4" plate` holds a quotation mark: the match runs on past it, since a space and a
// letter follow, and ends at the last one. An edge side of `?` has no creator, so only the other
// side's step is named.
it.each([
  ['construction plane "feature-plane-1"', 'construction plane "Plane 1"'],
  ['construction axis "feature-axis-9"', "construction axis of a deleted step"],
  ['sketch "feature-sketch-2"', 'sketch "Sketch 1"'],
  ['sketch "feature-sketch-2:sketch:1"', 'mirrored sketch 2 of "Sketch 1"'],
  ['sketch "feature-mirror-9:sketch:1"', "sketch of a deleted step"],
  ['body "body:feature-extrude-3"', 'body of "Base"'],
  ['body "body:feature-extrude-3:2"', 'body of "Base"'],
  ['body "body:feature-extrude-9"', "body of a deleted step"],
  ['face "feature-fillet-4:round:0" on "Body 2"', 'a fillet face of "Body 2" created by "Fillet 1"'],
  ['face "feature-fillet-9:round:0" on "Body 2"', 'a fillet face of "Body 2" created by a deleted step'],
  ['face "feature-extrude-3:end:0#2" on "3/4" plate"', 'the end face of "3/4" plate" created by "Base"'],
  ['face "imported:side:1"', "a face"],
  ['edge "feature-extrude-3:end:0|feature-extrude-3:side:0:l1" on "Body 1"', 'an edge of "Body 1" created by "Base"'],
  [
    'edge "feature-extrude-3:end:0|feature-fillet-4:round:0~2"',
    'an edge between faces created by "Base" and "Fillet 1"',
  ],
  ['edge "?|feature-fillet-4:round:0"', 'an edge between faces created by "Fillet 1"'],
  ['profile "l1+l2" of "Sketch 1"', 'a profile of "Sketch 1"'],
  ['line "l1" of "Sketch 1"', 'a line of "Sketch 1"'],
  ['path curve "l1" of "Sketch 1"', 'a path curve of "Sketch 1"'],
  ["something else", "something else"],
])("says for the missing %s: %s", (missing, words) => {
  // `b` has the same words without "Missing reference: ", so it must come back unchanged.
  const errors = { a: `Path failed: Missing reference: ${missing}`, b: `Take ${missing}` };
  expect(rewordErrors(errors, FEATURES)).toEqual({ ...errors, a: `Path failed: Missing reference: ${words}` });
});
