/*
 * Answers a request for the sketches of a document by joining two reads: the stored features and
 * their evaluation. A sketch that is a step of its own is described from its feature, with the
 * evaluation worked in by followSources; one that another step derived is described from the
 * evaluation alone. The handler builds the whole list first and narrows it to one featureId
 * afterwards, so a failed lookup can still offer the ids that exist.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { sketchIdsUsedByFeature } from "#foundation/model/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { boundaryIds } from "#foundation/model/profiles/sketch-profile.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { parseDerivedSketchId } from "#foundation/model/sketch/ids.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import type { Sketch, SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { followSources } from "#foundation/sketch-solver/follow-sources.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandler, ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";

/** What a client learns of a closed region. */
interface SketchRegionSummary {
  readonly key: string;
  /** In square millimetres. */
  readonly area: number;
  /** A point inside it, in the sketch's plane. */
  readonly sample: Vec2;
  /** In space; null where the sketch was not evaluated. */
  readonly center: Vec3 | null;
  /** How many it has. */
  readonly holes: number;
  /** The curves around it and its holes. */
  readonly entityIds: readonly string[];
}

/**
 * Keeps six decimals, so 12.34567891 becomes 12.345679.
 */
const roundedArea = (area: number): number => Math.round(area * 1e6) / 1e6;

export function describeSketchRegions(sketch: Sketch, evaluated?: EvaluatedSketch): readonly SketchRegionSummary[] {
  // Without an evaluation Map receives undefined and stays empty, so each centre below becomes
  // null. The same happens to a single region whose key the evaluation doesn't have.
  const centers = new Map(evaluated?.profiles.map(({ key, center }) => [key, center]));
  const current = followSources(sketch, evaluated).sketch;
  // The regions are found anew from the sketch, so they are listed even when it was never
  // evaluated; the evaluation adds just the centres. The Set drops ids that occur twice along the
  // boundaries.
  return sketchProfiles(current).map(({ key, area, sample, outer, holes }) => ({
    key,
    area: roundedArea(area),
    sample,
    center: centers.get(key) ?? null,
    holes: holes.length,
    entityIds: [...new Set(boundaryIds({ outer, holes }))],
  }));
}

/** The sketches that steps are built on; suppressed steps use none. */
const sketchesUsedByFeatures = (features: readonly FeatureRecord[]): ReadonlySet<string> =>
  new Set(features.filter(({ suppressed }) => !suppressed).flatMap(sketchIdsUsedByFeature));

type Consumed = ReadonlySet<string>;

function describeSketch(feature: SketchFeature, consumed: Consumed, evaluated?: EvaluatedSketch, error?: string) {
  const { id: featureId, name, plane } = feature;
  // Projections and patterns can be absent from a sketch; the defaults give the client empty
  // arrays instead.
  const {
    entities,
    constraints,
    dimensions,
    projections = [],
    patterns = [],
  } = followSources(feature, evaluated).sketch;
  // The `error` key is left out when there is no error, while `frame` stays and turns null. The
  // regions get the feature as stored, because describeSketchRegions follows the sources itself.
  return {
    featureId,
    name,
    plane,
    frame: evaluated?.frame ?? null,
    consumed: consumed.has(featureId),
    ...(error !== undefined && { error }),
    entities,
    constraints,
    dimensions,
    projections,
    patterns,
    regions: describeSketchRegions(feature, evaluated),
  };
}

/** A sketch that a step made by copying another; nothing for one that is a step itself. */
function describeDerivedSketch(
  { featureId, frame, profiles }: EvaluatedSketch,
  consumed: Consumed,
  features: readonly FeatureRecord[],
) {
  const derived = parseDerivedSketchId(featureId);
  if (!derived) return undefined;
  const maker = features.find(({ id }) => id === derived.featureId);
  // The index counts from 0, so the first sketch of a step "Copy" is called "Copy sketch 1". If
  // the maker isn't among the features, the name falls back to "Mirror" and `derivedFrom` is null.
  return {
    featureId,
    name: `${maker?.name ?? "Mirror"} sketch ${derived.index + 1}`,
    derivedFrom: maker?.id ?? null,
    frame,
    consumed: consumed.has(featureId),
    regions: profiles.map(({ key, area, center }) => ({ key, area: roundedArea(area), center })),
  };
}

/** Those of the History come first. */
async function listSketches(context: ApiHandlerContext, params: ApiParams) {
  const features = context.readFeatures(params);
  const { sketches, errors } = await context.readEvaluation(params);
  const evaluated = new Map(sketches.map((sketch) => [sketch.featureId, sketch]));
  const consumed = sketchesUsedByFeatures(features);
  // The evaluation also holds the sketches that are steps. describeDerivedSketch gives undefined
  // for those, which `?? []` turns into nothing, so they aren't listed twice.
  return [
    ...features
      .filter(isSketchFeature)
      .map((feature) => describeSketch(feature, consumed, evaluated.get(feature.id), errors[feature.id])),
    ...sketches.flatMap((sketch) => describeDerivedSketch(sketch, consumed, features) ?? []),
  ];
}

export const sketchesList: ApiHandler = async (context, params) => {
  const { featureId } = params;
  const sketches = await listSketches(context, params);
  if (!isString(featureId)) return sketches;
  // Filtering keeps the answer an array, so one sketch has the same shape as the full list.
  const found = sketches.filter((sketch) => sketch.featureId === featureId);
  if (found.length > 0) return found;
  throw new ApiError("notFound", `No sketch "${featureId}"`, {
    hint: "sketches.list without featureId lists every sketch.",
    details: { candidates: sketches.map((sketch) => sketch.featureId) },
  });
};
