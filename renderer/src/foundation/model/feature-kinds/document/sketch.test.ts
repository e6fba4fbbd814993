/*
 * Checks the order and the paths of refusals for a sketch step, using one step whose geometry is
 * always broken and whose plane varies.
 */
import { expect, it } from "vitest";

import { FEATURE_CONTEXT } from "../../document/validation-contexts.ts";
import { EMPTY_SKETCH } from "../../sketch/sketch.ts";

import { sketchKind } from "./sketch.ts";

it("refuses a sketch at the full path of its first problem, the plane before the geometry", () => {
  // The empty entity has no id, so a second problem waits behind the plane.
  const step = { ...EMPTY_SKETCH, id: "s", name: "Sketch 1", kind: "sketch", suppressed: false, entities: [{}] };
  const validate = (plane: unknown) => () => sketchKind.validate({ ...step, plane }, "features[2]", FEATURE_CONTEXT);
  expect(validate(undefined)).toThrow("Invalid project file at features[2].plane: expected an object");
  expect(validate({ kind: "plane", plane: "XY", offset: 0 })).toThrow(
    "Invalid project file at features[2].entities[0].id: expected a non-empty, non-reserved string",
  );
});
