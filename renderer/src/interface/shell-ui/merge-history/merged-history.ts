/*
 * Builds the feature list and parameters that replace a History once its bodies have been written
 * to a file. The import step comes first, because the appearance steps after it name bodies that
 * it brings in; the kept sketches follow, on planes of their own. `planMerge` calls this twice,
 * first without bodies and then with the matched ones, so a build must change nothing in its
 * input. Anything kept is first cut loose from the steps, names or sketches that are about to
 * vanish.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { bodyMaterialIds, bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { expressionRefs, hasReferences } from "#foundation/model/expressions/compile.ts";
import { createImportStepFeature } from "#foundation/model/feature-kinds/document/create-import-step.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { sketchNameIdentifier } from "#foundation/model/parameters/sketch-dimension-names.ts";
import { PARAMETER_EXPRESSIONS } from "#foundation/model/parameters/usages.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { withGeometry, type SketchDimension, type SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { followSources, type FoundSources } from "#foundation/sketch-solver/follow-sources.ts";

import { matchFaceStyles, type MergedBody } from "./match-bodies.ts";
import { MergeRefusal } from "./merge-refusal.ts";
import { sketchPlacer } from "./place-sketches.ts";

export interface MergeOptions {
  /**
   * Suppressed sketches are dropped even when this is set.
   */
  readonly keepSketches: boolean;
  /**
   * When false, the parameters go, and so do the dimension expressions that refer to names.
   */
  readonly keepVariables: boolean;
}

export interface MergeInput {
  readonly features: readonly FeatureRecord[];
  readonly parameters: readonly Parameter[];
  readonly evaluation: EvaluationResult;
  readonly options: MergeOptions;
  /** Reads the file that holds the bodies; null when there are none. */
  readonly importStep: FeatureRecord | null;
  /** Known once that step has been evaluated. */
  readonly bodies: readonly MergedBody[];
  /**
   * `planMerge` passes a fresh series for each build: the same order of requests per kind yields
   * the same ids again.
   */
  readonly allocateId: (kind: string) => string;
}

export interface MergedHistory {
  readonly features: readonly FeatureRecord[];
  readonly parameters: readonly Parameter[];
  readonly keptSketchIds: readonly string[];
}

/** The step that takes the place of all that made the bodies; `data` is a STEP file in Base64. */
export const mergedImportStep = (id: string, data: string): FeatureRecord =>
  createImportStepFeature({
    id,
    name: "Merged History",
    data,
    fileName: "merged-history.step",
    wholeParts: true,
    repair: false,
  });

export function buildMergedHistory(input: MergeInput): MergedHistory {
  const { features, parameters, options, importStep } = input;
  const sketches = features.filter(isSketchFeature);
  const kept = options.keepSketches ? sketches.filter(({ suppressed }) => !suppressed) : [];
  // Suppressed sketches count as lost too, so parameters that read their dimensions are untied as
  // well.
  const lost = sketches.filter((sketch) => !kept.includes(sketch));
  return {
    features: [...(importStep ? [importStep] : []), ...appearanceSteps(input), ...sketchSteps(kept, input)],
    parameters: options.keepVariables ? withoutReferencesTo(lost, parameters) : [],
    keptSketchIds: kept.map(({ id }) => id),
  };
}

/**
 * The file keeps names and colours, but one colour for all copies of a body; what it can't keep is given to the bodies
 * anew.
 */
function appearanceSteps({ features, bodies, allocateId }: MergeInput): readonly FeatureRecord[] {
  const materials = bodyMaterialIds(features);
  const opacities = bodyOpacities(features);
  return bodies.flatMap((body) => {
    const { old, merged } = body;
    const material = materials.get(old.id);
    const opacity = opacities.get(old.id);
    const faces = matchFaceStyles(body);
    // Letter case is no difference: "#FFAA00" and "#ffaa00" are one colour.
    const keptColour = old.color.toLowerCase() === merged.color.toLowerCase();
    // `planMerge` compares the number of steps with the draft's to see whether to evaluate again,
    // so a body that lacks nothing must add no step.
    if (keptColour && material === undefined && opacity === undefined && faces.length === 0) return [];
    return {
      id: allocateId("setAppearance"),
      name: `Appearance of ${old.name || merged.id}`,
      suppressed: false,
      kind: "setAppearance",
      bodyId: merged.id,
      color: old.color,
      ...(material !== undefined && { material }),
      ...(opacity !== undefined && { opacity }),
      ...(faces.length > 0 && { faces }),
    };
  });
}

function sketchSteps(
  kept: readonly SketchFeature[],
  { evaluation, options, allocateId }: MergeInput,
): readonly FeatureRecord[] {
  // One placer for all the sketches, since it remembers the planes already made and lets later
  // sketches share them.
  const place = sketchPlacer(allocateId);
  const edited = new Map(Object.entries(evaluation.editedSketches ?? {}));
  const evaluated = new Map(evaluation.sketches.map((sketch) => [sketch.featureId, sketch]));
  return kept.flatMap((feature) => {
    const shown = evaluated.get(feature.id);
    // Without an evaluated frame there is no place to hold the sketch at, so the whole merge is
    // refused instead of dropping it silently.
    if (!shown) throw new MergeRefusal(`The sketch "${feature.name}" could not be kept: the kernel did not place it.`);
    // The sketch as the evaluation edited it goes before the recorded one, so that it matches the
    // frame and sources in `shown`.
    const free = unlinked(edited.get(feature.id) ?? feature, shown);
    const sketch = options.keepVariables ? free : { ...free, dimensions: mapChanged(free.dimensions, withoutNames) };
    return place(sketch, shown.frame);
  });
}

/** The projected geometry stays where its sources were, and no longer follows them. */
function unlinked(sketch: SketchFeature, found: FoundSources): SketchFeature {
  if (!sketch.projections) return sketch;
  // The sources must be followed before the links are cut; afterwards nothing could bring the
  // geometry to its evaluated place.
  const { projections: _untied, ...free } = withGeometry(sketch, followSources(sketch, found).sketch);
  return { ...free, projections: [] };
}

function withoutNames(dimension: SketchDimension): SketchDimension {
  const { expression, ...rest } = dimension;
  // "width/2" refers to a name and goes, leaving the dimension's other fields; "10/2" can still be
  // computed and stays.
  return expression !== undefined && hasReferences(expression) ? rest : dimension;
}

/** Parameters keep the values that they read from dimensions of those sketches. */
function withoutReferencesTo(lost: readonly SketchFeature[], parameters: readonly Parameter[]): readonly Parameter[] {
  const identifiers = new Set(lost.map(({ name }) => sketchNameIdentifier(name)));
  // The search for a dot spares most texts the parsing. A name is cut at its last dot: "Base.d1"
  // belongs to the sketch identifier "Base".
  const readsLost = (text: string | undefined): boolean =>
    text?.includes(".") === true &&
    expressionRefs(text).some((name) => name.includes(".") && identifiers.has(name.slice(0, name.lastIndexOf("."))));
  return mapChanged(parameters, (parameter) => {
    const unreadable = PARAMETER_EXPRESSIONS.filter((field) => readsLost(parameter[field]));
    if (unreadable.length === 0) return parameter;
    // A shallow copy, since the parameter still belongs to the open document, which planning must
    // leave as it is.
    const changed: { -readonly [Field in keyof Parameter]: Parameter[Field] } = { ...parameter };
    for (const field of unreadable) delete changed[field];
    return changed;
  });
}
