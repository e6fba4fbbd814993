/*
 * Defines the step that places linked copies, and checks its stored form before other code relies
 * on its types. Validation goes through the source first and then the placements in order, and
 * reports a problem to the context with the path of the field. Later checks use values that
 * earlier ones have narrowed, so their order matters and a failed check has to end the validation
 * by throwing. For steps that passed, a type guard and a small reader give access to the source
 * bodies.
 */
import { vecLength, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";

import { checkElementId } from "../../assembly/element-ids.ts";
import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import { isStringList } from "../field-checks.ts";

export const MAX_SOURCE_BODIES = 200;
const MAX_PLACEMENTS = 1000;

type InstanceSource =
  | { readonly kind: "component"; readonly componentId: string; readonly bodyIds?: readonly string[] }
  | { readonly kind: "bodies"; readonly bodyIds: readonly string[] };

/** A copy is turned first, and then moved. */
export interface InstancePlacement {
  readonly translate: Vec3;
  readonly rotate?: {
    readonly axis: Vec3;
    /** In degrees. */
    readonly angle: number;
    readonly origin?: Vec3;
  };
}

/** Linked copies of a component or of bodies. Those of one placement follow one another among the step's bodies. */
export interface ComponentInstanceFeature extends FeatureRecord {
  readonly kind: "componentInstance";
  readonly source: InstanceSource;
  readonly placements: readonly InstancePlacement[];
}

export const componentInstanceKind: FeatureKindDefinition<ComponentInstanceFeature> = {
  kind: "componentInstance",
  module: "assembly",
  label: "Instance",
  booleanResult: () => false,
  validate({ source, placements }, path, context: ValidationContext) {
    validateSource(source, `${path}.source`, context);
    if (!Array.isArray(placements) || placements.length === 0) {
      context.fail(`${path}.placements`, "expected at least one placement");
    }
    // Exactly 1000 placements pass and 1001 are refused, before the loop spends time on single
    // entries.
    if (placements.length > MAX_PLACEMENTS) context.fail(`${path}.placements`, `at most ${MAX_PLACEMENTS} placements`);
    for (const [index, placement] of placements.entries()) {
      validatePlacement(placement, `${path}.placements[${index}]`, context);
    }
  },
};

export const isComponentInstance = (feature: FeatureRecord): feature is ComponentInstanceFeature =>
  feature.kind === "componentInstance";

/**
 * Empty just for a component source that names no bodies, since validation refuses an empty list.
 */
export const instanceSourceBodyIds = ({ source }: ComponentInstanceFeature): readonly string[] => source.bodyIds ?? [];

function validateSource(source: unknown, path: string, context: ValidationContext): void {
  if (!isRecord(source)) context.fail(path, "expected an object");
  const { kind, bodyIds } = source;
  if (kind === "component") {
    checkElementId(source.componentId, `${path}.componentId`, context);
    // A component may leave the list out. If it is there, it goes through the same checks as that
    // of a "bodies" source.
    if (bodyIds === undefined) return;
  } else if (kind !== "bodies") context.fail(`${path}.kind`, 'expected "component" or "bodies"');

  if (!isStringList(bodyIds) || bodyIds.length === 0 || bodyIds.includes("")) {
    context.fail(`${path}.bodyIds`, "expected a non-empty list of body ids");
  }
  // A set drops repeats, so ["b", "b"] gives a size of 1 against a length of 2 and is refused.
  if (new Set(bodyIds).size < bodyIds.length) context.fail(`${path}.bodyIds`, "a body is listed twice");
  if (bodyIds.length > MAX_SOURCE_BODIES) context.fail(`${path}.bodyIds`, `at most ${MAX_SOURCE_BODIES} bodies`);
}

function validatePlacement(placement: unknown, path: string, context: ValidationContext): void {
  if (!isRecord(placement)) context.fail(path, "expected an object");
  if (!isVec3(placement.translate)) context.fail(`${path}.translate`, "expected [x, y, z]");
  const { rotate } = placement;
  if (rotate === undefined) return;
  if (!isRecord(rotate)) context.fail(`${path}.rotate`, "expected {axis, angle, origin?}");
  if (!isVec3(rotate.axis)) context.fail(`${path}.rotate.axis`, "expected [x, y, z]");
  // An axis this short gives no usable direction. It needn't have unit length: [0, 0, 5] passes,
  // [0, 0, 0] doesn't.
  if (vecLength(rotate.axis) < 1e-9) context.fail(`${path}.rotate.axis`, "expected a non-zero axis");
  if (!isFiniteNumber(rotate.angle)) context.fail(`${path}.rotate.angle`, "expected degrees");
  // The origin may be left out, but null counts as given and is refused.
  if (rotate.origin !== undefined && !isVec3(rotate.origin)) {
    context.fail(`${path}.rotate.origin`, "expected [x, y, z]");
  }
}
