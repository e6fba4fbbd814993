import type { RigidTransform } from "#foundation/geometry/placement.ts";

import type { MovedReferences } from "../references/follow-references.ts";
import type { SketchFeature } from "../sketch/sketch.ts";

import type { Datum } from "./datum.ts";
import type { EvaluatedSketch } from "./evaluated-sketch.ts";
import type { ResultBody } from "./result-body.ts";

/** The geometry that a failure is about. */
export interface ErrorRefs {
  readonly bodyId: string;
  readonly faceKeys?: readonly string[];
  readonly edgeKeys?: readonly string[];
}

/** How transforms of the history placed an image: a row-major rotation and a translation. */
export type ImagePlacement = RigidTransform;

export interface EvaluationStats {
  readonly modelMs: number;
  readonly tessellateMs: number;
  readonly triangles: number;
  readonly reusedFeatures?: number;
  readonly evaluatedFeatures?: number;
  readonly reusedBodies?: number;
  readonly tessellatedBodies?: number;
  readonly heapBytes?: number;
  readonly cacheBytes?: number;
  /** Milliseconds by phase, the longest first; only when profiling was asked for. */
  readonly phases?: Readonly<Record<string, number>>;
}

/** The answer of the kernel to a list of steps; the records are keyed by step id. */
export interface EvaluationResult {
  readonly bodies: readonly ResultBody[];
  readonly sketches: readonly EvaluatedSketch[];
  readonly datums?: readonly Datum[];
  readonly placements?: Readonly<Record<string, ImagePlacement>>;
  /** Sketch steps as later steps of the history left them. */
  readonly editedSketches?: Readonly<Record<string, SketchFeature>>;
  readonly errors: Readonly<Record<string, string>>;
  readonly warnings: Readonly<Record<string, string>>;
  readonly errorRefs?: Readonly<Record<string, ErrorRefs>>;
  /** The faces and edges that look otherwise by now than the steps have them. */
  readonly movedReferences?: MovedReferences;
  readonly stats: EvaluationStats;
}

export const EMPTY_EVALUATION: EvaluationResult = {
  bodies: [],
  sketches: [],
  errors: {},
  warnings: {},
  stats: { modelMs: 0, tessellateMs: 0, triangles: 0 },
};
