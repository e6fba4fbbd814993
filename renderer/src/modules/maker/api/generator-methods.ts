/*
 * Provides generator.add, which appends one generator step to the history. Inside the staged write
 * the handler settles the kind, refuses unknown parameters, builds the feature against the
 * features and evaluation it was handed, and returns the extended list with diagnostics. An
 * ApiError thrown on the way leaves the handler without a staged write to return.
 */
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { TRANSACTIONAL_COMMAND } from "#store/api/method-kinds.ts";

import { makerDiagnostics } from "../diagnostics/maker-diagnostics.ts";
import type { PartParams } from "../generator/part-kind.ts";
import { GENERATOR_KINDS } from "../generator/part-kinds.ts";
import { isMakerStep } from "../maker-step.ts";

import { appended, NEW_STEP_PARAMS } from "./add-step.ts";
import { buildGeneratorFeature } from "./build-generator-feature.ts";
import { GENERATOR_API_KINDS } from "./generator-kinds.ts";
import { PLACEMENT_ARGUMENTS } from "./shared-params.ts";

/**
 * `hasOwn` keeps inherited names such as "toString" from passing as arguments.
 */
const isArgument = (key: string): boolean => key === "name" || Object.hasOwn(PLACEMENT_ARGUMENTS, key);

/**
 * Reports the first unknown key only, but lists all allowed ones in the details. The hint depends
 * on the mistake: `rotatoin` points to the description of the kind, while `name` inside `params`
 * is told to move one level up.
 */
function refuseUnknownParams(kind: string, params: PartParams): void {
  // Names that belong to the request itself are taken out, so they are refused inside `params`
  // even if the schema lists them.
  const allowed = Object.keys(GENERATOR_API_KINDS[kind]?.params.properties ?? {}).filter((key) => !isArgument(key));
  const key = Object.keys(params).find((each) => !allowed.includes(each));
  if (key === undefined) return;
  throw new ApiError("invalidParams", `params.${key} is not a ${kind} parameter`, {
    hint: isArgument(key)
      ? `"${key}" is an argument of generator.add itself, next to "kind" and "params" — not inside params.`
      : `featureKinds.${kind} in api.describe (orvk_methods {kind: "${kind}"}) lists them.`,
    details: { allowed },
  });
}

export const GENERATOR_METHODS: Readonly<Record<string, ApiMethod>> = {
  "generator.add": {
    spec: {
      ...TRANSACTIONAL_COMMAND,
      summary:
        "Adds a parametric generator as one History step on a plane: `gear` (spur gear), `knob`, `pinHinge` (print-in-place, two bodies), `livingHinge`, `snapFit`, `grommet`; `params` per featureKinds.<kind> (defaults from library.list.generators). Editable later with feature.edit.",
      params: objectSchema(
        { kind: { enum: GENERATOR_KINDS }, params: { type: "object" }, ...PLACEMENT_ARGUMENTS, ...NEW_STEP_PARAMS },
        ["kind"],
      ),
      result: "{featureId, kind, name, diagnostics, revision, committed}",
    },
    handler: (context: ApiHandlerContext, request) =>
      context.write("generator.add", (features, evaluation) => {
        const kind = GENERATOR_KINDS.find((each) => each === request.kind);
        if (!kind) throw new ApiError("invalidParams", `kind: expected one of ${GENERATOR_KINDS.join(", ")}`);
        const params = isRecord(request.params) ? request.params : {};
        // Comes before the build, so a refused request has not yet allocated a feature id.
        refuseUnknownParams(kind, params);
        const step = buildGeneratorFeature(context, kind, request, params, { features, evaluation });
        // Uses the evaluation that the step was placed with. `diagnostics` is false if the built
        // step is no maker step.
        return appended(features, step, { diagnostics: isMakerStep(step) && makerDiagnostics(step, evaluation) });
      }),
  },
};
