import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";

import type { ValidationContext } from "../document/validation-context.ts";
import type { EdgeRef } from "../references/face-and-edge-refs.ts";

import { objectChecks } from "./field-checks.ts";

/** A chain of curves that a sweep runs along or that guides a loft. */
export type PathRef =
  | { readonly kind: "edges"; readonly edges: readonly EdgeRef[] }
  /** The outer outline of a region. */
  | { readonly kind: "sketch"; readonly featureId: string; readonly region: string }
  | { readonly kind: "line"; readonly start: Vec3; readonly end: Vec3 }
  /** Ids of entities that join end to end, in any order. */
  | { readonly kind: "sketchCurves"; readonly featureId: string; readonly curves: readonly string[] };

export function checkPathRef(value: unknown, path: string, context: ValidationContext): void {
  const check = objectChecks(value, path, context);
  const kinds = ["edges", "sketch", "line", "sketchCurves"] as const;
  switch (check.oneOf("kind", kinds, 'expected "edges", "sketch", "line" or "sketchCurves"')) {
    case "edges":
      return check.edgeList("edges");
    case "sketch":
      check.str("featureId");
      return check.value("region", (region, at) => isString(region) || context.fail(at, "expected a region key"));
    case "line":
      check.vec3("start");
      return check.vec3("end");
    case "sketchCurves":
      check.str("featureId");
      return check.nonEmptyStrList("curves", "curve ids");
  }
}

export const pathSketchIds = (path: PathRef): readonly string[] => ("featureId" in path ? [path.featureId] : []);
