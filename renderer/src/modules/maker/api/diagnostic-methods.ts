/*
 * Offers two read-only queries on maker steps: one compares a pair of gears, the other reports on
 * a single step. Both handlers await the evaluation, read the features under the same request
 * parameters, check that the named steps are of the right kind, and leave the calculation to the
 * diagnostics functions. A wrong id or kind ends in an ApiError before anything is calculated.
 */
import { nonEmptyStringSchema, objectSchema, readScopeSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { MAKER_KINDS } from "#foundation/model/feature-kinds/maker/maker-kinds.ts";
import { gearPairDiagnostics } from "#foundation/model/maker/gear-pair.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { findFeature } from "#interface/agent-api/session/find-feature.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { QUERY } from "#store/api/method-kinds.ts";

import { makerDiagnostics } from "../diagnostics/maker-diagnostics.ts";
import { placedDistance } from "../generator/mating-gear.ts";
import { isMakerStep } from "../maker-step.ts";

/**
 * Tells two failures apart: an id that is not in the history is "notFound", a step of another kind
 * is "invalidParams". `argument` puts "a" or "b" in front of the message, so the caller knows
 * which of the two ids to correct.
 */
function requireGear(features: readonly FeatureRecord[], argument: string, id: string): GearFeature {
  const step = features.find((feature) => feature.id === id);
  if (!step) {
    throw new ApiError("notFound", `${argument}: no step "${id}"`, {
      hint: "features.list returns the history with ids.",
    });
  }
  if (isMakerStep(step, "gear")) return step;
  throw new ApiError("invalidParams", `${argument}: "${step.name}" is a ${step.kind}, not a gear`);
}

export const DIAGNOSTIC_METHODS: Readonly<Record<string, ApiMethod>> = {
  "gear.pair": {
    spec: {
      ...QUERY,
      summary:
        "Diagnostics of two gear steps: reference and working centre distance, working pressure angle, contact ratio, backlash (also at the placed axis distance when both stand on parallel planes), ratio, undercut and notes. Passive: never changes anything.",
      params: objectSchema({ a: nonEmptyStringSchema, b: nonEmptyStringSchema, scope: readScopeSchema }, ["a", "b"]),
      result:
        "{compatible, referenceCenterDistance, workingCenterDistance, workingPressureAngle, contactRatio, backlash, ratio, actualCenterDistance?, actualBacklash?, undercut, notes}",
    },
    async handler({ readFeatures, readEvaluation }: ApiHandlerContext, params) {
      const evaluation = await readEvaluation(params);
      const features = readFeatures(params);
      // Checked in this order, so when both ids are wrong the error speaks of "a".
      const [a, b] = [requireGear(features, "a", String(params.a)), requireGear(features, "b", String(params.b))];
      // The distance comes from the evaluation, as it depends on where the two gears stand; the
      // rest is worked out from the steps themselves.
      return gearPairDiagnostics(a, b, placedDistance(evaluation, a, b));
    },
  },
  "maker.diagnostics": {
    spec: {
      ...QUERY,
      summary:
        "Passive diagnostics of a maker step: thread diameters as modelled and printability notes, gear geometry and undercut, snap-fit strain and forces, living-hinge strain, hinge clearances and walls.",
      params: objectSchema({ featureId: nonEmptyStringSchema, scope: readScopeSchema }, ["featureId"]),
      result: "{featureId, kind, label, error, warning, diagnostics}",
    },
    async handler({ readFeatures, readEvaluation }: ApiHandlerContext, params) {
      const evaluation = await readEvaluation(params);
      const step = findFeature(readFeatures(params), String(params.featureId));
      const { id: featureId, kind, name } = step;
      // Needed for the type as well: `makerDiagnostics` below is given the step narrowed to a
      // maker step.
      if (!isMakerStep(step)) throw new ApiError("invalidParams", `"${name}" is a ${kind}, not a maker step`);
      // `error` and `warning` are null when the evaluation holds none for this step, so both keys
      // are present in every answer. The diagnostics are worked out even for a step that has an
      // error.
      return {
        featureId,
        kind,
        label: MAKER_KINDS.find((each) => each.kind === kind)?.label,
        error: evaluation.errors[featureId] ?? null,
        warning: evaluation.warnings[featureId] ?? null,
        diagnostics: makerDiagnostics(step, evaluation),
      };
    },
  },
};
