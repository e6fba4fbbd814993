import { isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { EMPTY_SKETCH, sketchGeometry, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { featureParams } from "../references/descriptions.ts";

import { addSketchShape, type AddedShape } from "./add-sketch-shape.ts";
import { checkFeatureParams } from "./check-params.ts";
import { withParams, type FeatureParams } from "./feature-params.ts";
import { holeParams } from "./hole-params.ts";
import { keptReferencesOf } from "./kept-references.ts";
import { resolveParamExpressions } from "./param-expressions.ts";
import { resolveFeatureReferences } from "./resolve-feature-references.ts";
import { takeOffOverruling } from "./take-off-overruling.ts";
import { threadParams } from "./thread-params.ts";

/** What the parameters of a step may name. */
export interface TranslationScope {
  /** The steps that the change builds on, and what they make. */
  readonly features: readonly FeatureRecord[];
  readonly evaluation: EvaluationResult;
  readonly paramValues: ReadonlyMap<string, number>;
}

export interface TranslatedFeature {
  readonly feature: FeatureRecord;
  /** What became of each shape in `profiles`; for sketches only. */
  readonly shapes: readonly AddedShape[];
}

interface TranslatedParams {
  readonly params: FeatureParams;
  readonly shapes: readonly AddedShape[];
}

/** Kinds with fields that follow from others. */
const COMPLETED_BY = new Map([
  ["hole", holeParams],
  ["thread", threadParams],
]);

/** Turns what a client says of a step into what the step stores; `stored` is the step that is being edited. */
export function translateParams(
  kind: string,
  given: FeatureParams,
  { features, evaluation, paramValues }: TranslationScope,
  stored?: FeatureRecord,
): TranslatedParams {
  const spelledOut = withPlane(kind, given);
  const before = stored && featureParams(stored);
  checkFeatureParams(kind, spelledOut, before);
  const complete = COMPLETED_BY.get(kind)?.(spelledOut, before) ?? takeOffOverruling(kind, spelledOut);
  const { params, shapes } =
    kind === "sketch" ? drawShapes(complete, [...paramValues.keys()]) : { params: complete, shapes: [] };
  const computed = resolveParamExpressions(kind, params, { features, paramValues, stepId: stored?.id });
  const scope = { evaluation, features, ...(stored && { kept: keptReferencesOf(stored) }) };
  return { params: resolveFeatureReferences(kind, computed, scope), shapes };
}

/** These kinds also take the name of a world plane. */
const KINDS_WITH_PLANE_NAMES: ReadonlySet<string> = new Set(["sketch", "mirror", "split", "primitive"]);

const withPlane = (kind: string, params: FeatureParams): FeatureParams =>
  KINDS_WITH_PLANE_NAMES.has(kind) && isString(params.plane)
    ? { ...params, plane: { kind: "plane", plane: params.plane, offset: 0 } }
    : params;

/** Replaces `profiles` by the geometry that it stands for, beside what the client gives itself. */
function drawShapes({ profiles, ...params }: FeatureParams, reservedNames: readonly string[]): TranslatedParams {
  const drawn = withParams({ id: "", name: "", kind: "sketch", suppressed: false, ...EMPTY_SKETCH }, params);
  if (!Array.isArray(profiles) || !isSketchFeature(drawn)) return { params, shapes: [] };
  const shapes: AddedShape[] = [];
  const { entities, constraints, dimensions } = drawn;
  let sketch: Sketch = { entities, constraints, dimensions, reservedNames };
  for (const shape of profiles) {
    const next = addSketchShape(sketch, shape);
    sketch = next.sketch;
    shapes.push(next.added);
  }
  // The new curves have the ids of former ones, which may have been projected or copied.
  const links = params.entities === undefined ? { projections: undefined, patterns: undefined } : {};
  return { params: { ...links, ...params, ...sketchGeometry(sketch) }, shapes };
}
