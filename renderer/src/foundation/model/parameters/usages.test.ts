/*
 * Checks that the places reading a name are found in sketch dimensions, step fields and
 * parameters, and that a name merely contained in another one doesn't count.
 */
import { beforeAll, expect, test } from "vitest";

import { registerFeatureKind } from "../document/feature-kinds.ts";
import { extrudeKind } from "../feature-kinds/document/extrude.ts";

import { expressionReferences, parameterExpressionReferences } from "./usages.ts";

beforeAll(() => registerFeatureKind(extrudeKind));

test("every place that reads a parameter is found", () => {
  const features = [
    {
      id: "s1",
      name: "Sketch 1",
      kind: "sketch",
      suppressed: false,
      dimensions: [
        { id: "m1", name: "d1", expression: "2 * w" },
        { id: "m2", name: "w", expression: "width + S.w" },
      ],
    },
    { id: "e1", name: "Pad", kind: "extrude", suppressed: false, distanceExpression: "max(w, 1)", noteExpression: "w" },
  ];
  // "width + S.w" contains the letter but reads only `width` and `S.w`, so the dimension called w
  // is missing here. So is `noteExpression`: a property ending in "Expression" isn't reported for
  // that alone.
  expect(expressionReferences(features, "w")).toEqual([
    { kind: "sketchDimension", featureId: "s1", featureName: "Sketch 1", field: "d1" },
    { kind: "feature", featureId: "e1", featureName: "Pad", field: "distanceExpression" },
  ]);

  const half = {
    id: "p1",
    name: "half",
    unit: "mm",
    value: 1,
    expression: "w / 2",
    maxExpression: "w",
    step: 1,
  } as const;
  // The parameter w itself isn't listed, as it has no expression, and the plain number in `step`
  // reads nothing.
  expect(parameterExpressionReferences([half, { id: "p2", name: "w", unit: "", value: 2 }], "w")).toEqual([
    { kind: "parameter", featureId: "p1", featureName: "half", field: "expression" },
    { kind: "parameter", featureId: "p1", featureName: "half", field: "maxExpression" },
  ]);
});
