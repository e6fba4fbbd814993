import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import { copyBodyId, type FeatureRecord } from "../../document/project-document.ts";
import { validateAxisRef, type AxisRef } from "../../references/axis-refs.ts";
import { fieldChecks, type FieldChecks } from "../field-checks.ts";

import {
  checkCopyNumbers,
  checkCopySeats,
  copyNumber,
  withCopyNumbers,
  type NumbersCopies,
} from "./copies/copy-numbers.ts";
import { checkBodyIds, listCapability } from "./listed-items.ts";

/** More than any pattern makes. */
const MOST_INSTANCES = 1000;

/** One direction of a linear pattern; the source counts as its first instance. */
export interface PatternRow {
  readonly direction: AxisRef;
  readonly count: number;
  readonly spacing: number;
}

export interface LinearPattern extends PatternRow {
  readonly kind: "linear";
  /** With "total", every spacing is from the first instance to the last. */
  readonly spacingMode?: "spacing" | "total";
  readonly second?: PatternRow;
  readonly third?: PatternRow;
}

export interface CircularPattern {
  readonly kind: "circular";
  readonly axis: AxisRef;
  readonly count: number;
  /** In degrees: of all instances together, or with the mode "spacing" between neighbours. */
  readonly angle: number;
  readonly angleMode?: "total" | "spacing";
  /** The copies move round the circle without turning. */
  readonly uniform?: boolean;
}

/** Independent copies of bodies and sketches. */
export interface PatternFeature extends FeatureRecord, NumbersCopies {
  readonly kind: "pattern";
  readonly bodyIds: readonly string[];
  readonly sketchIds?: readonly string[];
  readonly pattern: LinearPattern | CircularPattern;
  /** The number in the name of each copied sketch, by its place in the grid, once these are out of order. */
  readonly sketchNumbers?: Readonly<Record<string, number>>;
}

export const isPattern = (step: FeatureRecord | undefined): step is PatternFeature => step?.kind === "pattern";

/** The number of an instance along each direction; the source has 0 in all. */
export type GridPlace = readonly [i: number, j: number, k: number];

/** Of a copy of the body in this position. Files hold these ids: they stay the same when counts change. */
export function patternCopyId(patternId: string, position: number, [i, j, k]: GridPlace): string {
  if (k > 0) return copyBodyId(patternId, 1e12 + ((200 * position + k) * 200 + j) * 200 + i);
  return copyBodyId(patternId, j > 0 ? 1e6 + (200 * position + j) * 200 + i : 200 * position + i);
}

/** Those of the copies, row by row; none with counts that no pattern can have. */
export function patternPlaces(pattern: PatternFeature["pattern"]): readonly GridPlace[] {
  const { second, third } = pattern.kind === "linear" ? pattern : {};
  const counts = [pattern.count, second?.count ?? 1, third?.count ?? 1] as const;
  const total = counts[0] * counts[1] * counts[2];
  if (!counts.every((count) => Number.isInteger(count) && count > 0) || total > MOST_INSTANCES) return [];
  return Array.from({ length: total - 1 }, (_, index): GridPlace => {
    const row = Math.floor((index + 1) / counts[0]);
    return [(index + 1) % counts[0], row % counts[1], Math.floor(row / counts[1])];
  });
}

export const patternKind: FeatureKindDefinition<PatternFeature> = {
  kind: "pattern",
  module: "modeling",
  label: "Pattern",
  bodyList: (step) => {
    const places = patternPlaces(step.pattern);
    return {
      ids: step.bodyIds,
      withIds: (bodyIds) => ({ ...withCopyNumbers(step, step.bodyIds, bodyIds), bodyIds }),
      copyIds: (bodyId, position) =>
        places.map((place) => patternCopyId(step.id, copyNumber(step, bodyId, position), place)),
    };
  },
  formatCapabilities: [
    {
      id: "pattern.twoDirections",
      label: "Two-direction pattern",
      usedBy: ({ pattern }) => pattern.kind === "linear" && pattern.second !== undefined,
    },
    {
      id: "pattern.totalLength",
      label: "Pattern by total length",
      usedBy: ({ pattern }) => pattern.kind === "linear" && pattern.spacingMode === "total",
    },
    {
      id: "pattern.angleSpacing",
      label: "Circular pattern by spacing angle",
      usedBy: ({ pattern }) => pattern.kind === "circular" && pattern.angleMode === "spacing",
    },
    {
      id: "pattern.uniform",
      label: "Circular pattern keeping orientation",
      usedBy: ({ pattern }) => pattern.kind === "circular" && pattern.uniform === true,
    },
    {
      id: "pattern.third",
      label: "Three-direction pattern",
      usedBy: ({ pattern }) => pattern.kind === "linear" && pattern.third !== undefined,
    },
    listCapability("pattern", "sketchIds", "Pattern of sketches"),
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkCopyNumbers(check);
    checkCopySeats(check);
    checkCopyNumbers(check, "sketchNumbers");
    check.optionalNonEmptyStrList("sketchIds");
    checkBodyIds(check, ["sketchIds"]);
    const pattern = check.object("pattern");
    pattern.num("count");
    const kind = pattern.oneOf("kind", ["linear", "circular"], 'expected "linear" or "circular"');
    if (kind === "linear") checkLinear(pattern);
    else checkCircular(pattern);
  },
};

function checkLinear(check: FieldChecks): void {
  checkRow(check);
  check.optionalOneOf("spacingMode", ["spacing", "total"], 'expected "spacing" or "total"');
  for (const row of ["second", "third"]) if (check.has(row)) checkRow(check.object(row));
  if (check.has("third") && !check.has("second")) check.refuse("third", "a third direction needs a second one");
}

function checkRow(check: FieldChecks): void {
  check.value("direction", validateAxisRef);
  check.num("count");
  check.num("spacing");
}

function checkCircular(check: FieldChecks): void {
  check.value("axis", validateAxisRef);
  check.num("angle");
  check.optionalOneOf("angleMode", ["total", "spacing"], 'expected "total" or "spacing"');
  check.optionalBool("uniform");
}
