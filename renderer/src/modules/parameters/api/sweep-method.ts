/*
 * Runs the model over a range of parameter values and reports on the samples, leaving the document
 * as it is. Params are read into a SweepRequest, the planner turns that into samples or refuses,
 * and the runner then calls back into the handler to evaluate features and run checks. Features
 * and parameters are taken before the wait for the kernel, so the plan and its samples start from
 * the same document.
 */
import { nonEmptyStringSchema, numberSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { recordsIn } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import { followModel } from "#foundation/sketch-solver/follow-model.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod, ApiMethodSpec } from "#store/api/api-contribution.ts";
import { documentCheckRunner } from "#store/checks/document-check-runner.ts";

import {
  DEFAULT_SWEEP_SAMPLES,
  MAX_SWEEP_PARAMETERS,
  MAX_SWEEP_SAMPLES,
  MAX_SWEEP_SAMPLES_PER_PARAMETER,
  planParameterSweep,
  type SweepRequest,
  type SweptParameter,
} from "../sweep/plan-sweep.ts";
import { runParameterSweepSamples } from "../sweep/run-samples.ts";

import { PARAMETERS_HINT } from "./apply-parameter-edit.ts";

/**
 * Bounds and the explicit list are all optional, as a parameter with a stored range needs neither.
 */
const swept = objectSchema(
  {
    parameterId: nonEmptyStringSchema,
    min: numberSchema,
    max: numberSchema,
    values: { type: "array", items: numberSchema, minItems: 1, maxItems: MAX_SWEEP_SAMPLES },
  },
  ["parameterId"],
);

const spec: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary: `Tests a parameter range without changing the document: evaluates the model at each parameter's min / nominal / max (\`mode: "range"\`) or at \`samples\` evenly spaced values (\`mode: "samples"\`), one parameter at a time (\`combine: "each"\`, the others nominal) or every combination (\`combine: "all"\`), at most ${MAX_SWEEP_SAMPLES} samples. Each sample is planned like \`parameter.edit\` (sketches re-solved, formulas re-resolved) and rebuilt by the kernel at background priority. Per sample: \`outcome\` (\`rebuilt\` | \`refused\` — the values cannot be applied, e.g. a sketch conflict, see \`reason\`/\`featureId\` | \`failed\` — the kernel failed), \`errors\` (featureId, featureName, message of every failing step), \`bodies\`, \`volume\` and \`checks\` (the document's stored checks on that sample; null when no checks module is installed). Parameters without a stored range need \`min\`/\`max\` here; values must lie within a stored range. Steps below the History rollback bar are not evaluated.`,
  params: objectSchema(
    {
      parameters: { type: "array", items: swept, minItems: 1, maxItems: MAX_SWEEP_PARAMETERS },
      mode: { enum: ["range", "samples"], default: "range" },
      samples: {
        type: "integer",
        minimum: 2,
        maximum: MAX_SWEEP_SAMPLES_PER_PARAMETER,
        default: DEFAULT_SWEEP_SAMPLES,
        description: "Values per parameter in `samples` mode, min and max included.",
      },
      combine: { enum: ["each", "all"], default: "each" },
    },
    ["parameters"],
  ),
  result:
    "{axes: [{parameterId, name, unit, nominal, values}], samples: [{index, values: {name: value}, nominal, outcome, ok, errors: [{featureId, featureName, message}], reason?, featureId?, featureName?, bodies, volume, checks, ms}], passed, failed, total, cancelled, checksAvailable}",
};

/**
 * A bound of 0 is kept because the test is on the type, not on truth. Missing bounds stay out,
 * which leaves the planner to use the stored range.
 */
const readSwept = ({ parameterId, min, max, values }: ApiParams): SweptParameter => ({
  parameter: String(parameterId),
  ...(isFiniteNumber(min) && { min }),
  ...(isFiniteNumber(max) && { max }),
  ...(Array.isArray(values) && { values: values.map(Number) }),
});

/**
 * An unknown or missing mode or combine falls back to the schema's default, `range` and `each`; a
 * missing samples is left to the planner.
 */
const readRequest = ({ parameters, mode, samples, combine }: ApiParams): SweepRequest => ({
  parameters: recordsIn(parameters).map(readSwept),
  mode: mode === "samples" ? mode : "range",
  ...(isFiniteNumber(samples) && { samples }),
  combine: combine === "all" ? combine : "each",
});

export const SWEEP_METHOD: ApiMethod = {
  spec,
  async handler(context: ApiHandlerContext, params) {
    const { kernel } = context;
    const { parameters, rollbackBefore } = context.state();
    const features = context.readFeatures(params);
    const plan = planParameterSweep(parameters, readRequest(params));
    if (!plan.ok) {
      // The code is picked by how the message begins, so rewording "No parameter" in the planner
      // would turn notFound into invalidParams.
      throw plan.message.startsWith("No parameter")
        ? new ApiError("notFound", plan.message, { hint: PARAMETERS_HINT })
        : new ApiError("invalidParams", plan.message);
    }
    await context.kernelReady();
    // With no checks module installed there is no runner, and runChecks then stays falsy instead
    // of being a function.
    const [runner, signal] = [documentCheckRunner(), { aborted: false }];
    // Counts this sweep's evaluations and has no link to the document's revision.
    let revision = 0;
    return runParameterSweepSamples({ features, parameters }, plan, {
      rollbackBefore,
      signal,
      // The counter is raised before use, so the kernel gets 1, 2, 3 and so on, and each sample's
      // request differs from the one before it on the background channel.
      evaluate(steps) {
        revision += 1;
        const followed = followModel(steps, context.state());
        return kernel.evaluate({ channel: "background", revision, features: followed }).outcome;
      },
      runChecks: runner && ((model) => runner.run({ ...model, kernel, signal })),
    });
  },
};
