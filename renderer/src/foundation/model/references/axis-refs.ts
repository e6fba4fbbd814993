/*
 * Describes the axes that can be referred to and checks such references when they arrive as
 * unknown values. validateAxisRef leaves the work to checkAxisRef, which goes by `kind` and
 * reports a wrong member with its path; edges go to the context's own check. The value comes back
 * as the same object, now typed, so members that aren't checked stay on it.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";

import type { ValidationContext } from "../document/validation-context.ts";

import type { EdgeRef } from "./face-and-edge-refs.ts";

export type WorldAxis = "X" | "Y" | "Z";

/** Where an axis runs. */
export interface AxisLine {
  readonly point: Vec3;
  /** Of length 1. */
  readonly dir: Vec3;
}

export type AxisRef =
  | { readonly kind: "world"; readonly axis: WorldAxis; readonly origin?: Vec3 }
  | { readonly kind: "edge"; readonly edge: EdgeRef }
  | { readonly kind: "sketchLine"; readonly featureId: string; readonly entityId: string }
  | {
      readonly kind: "construction";
      readonly featureId: string;
      /**
       * Where the axis ran when it was referred to; axisLineOf falls back on it when the
       * evaluation has no axis of that id.
       */
      readonly line: AxisLine;
    };

/**
 * `satisfies` refuses a name outside WorldAxis but wouldn't notice one left out.
 */
export const WORLD_AXES = ["X", "Y", "Z"] as const satisfies readonly WorldAxis[];

export function axisVector(axis: WorldAxis): Vec3 {
  if (axis === "X") return [1, 0, 0];
  return axis === "Y" ? [0, 1, 0] : [0, 0, 1];
}

export function validateAxisRef(value: unknown, path: string, context: ValidationContext): AxisRef {
  checkAxisRef(value, path, context);
  return value;
}

function checkAxisRef(value: unknown, path: string, context: ValidationContext): asserts value is AxisRef {
  // The checks rely on `fail` never returning: the next line already reads a member.
  if (!isRecord(value)) context.fail(path, "expected an object");
  switch (value.kind) {
    case "world":
      // `some` compares with an unknown value, which `includes` of the typed tuple wouldn't
      // accept.
      if (!WORLD_AXES.some((axis) => axis === value.axis)) context.fail(`${path}.axis`, "expected X, Y or Z");
      if (value.origin !== undefined && !isVec3(value.origin)) context.fail(`${path}.origin`, "expected a Vec3");
      return;
    case "edge":
      context.edgeRef(value.edge, `${path}.edge`);
      return;
    case "sketchLine":
      if (!isString(value.featureId)) context.fail(`${path}.featureId`, "expected a string");
      if (!isString(value.entityId)) context.fail(`${path}.entityId`, "expected a string");
      return;
    case "construction": {
      if (!isString(value.featureId)) context.fail(`${path}.featureId`, "expected a string");
      const { line } = value;
      if (!isRecord(line) || !isVec3(line.point) || !isVec3(line.dir)) {
        context.fail(`${path}.line`, "expected {point, dir}");
      }
      return;
    }
    default:
      context.fail(`${path}.kind`, 'expected "world", "edge", "sketchLine" or "construction"');
  }
}
