/*
 * Describes the two long explode tasks to callers: the rights they need, their parameters and the
 * shape of their answers. The handlers in `task-methods.ts` read the parameters by the same names,
 * so a renamed key must change in both places.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  expectedRevisionSchema as expectedRevision,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

import { componentRefSchema, poseSchema as pose, viewRefSchema as view } from "./explode-schemas.ts";

/**
 * Two minutes. It is both the default told to callers and the value the handlers give to
 * `budgetSignal`, so the two cannot drift apart.
 */
export const TASK_BUDGET_MS = 120_000;

const budgetMs: JsonSchema = { type: "integer", minimum: 1000, default: TASK_BUDGET_MS };

/**
 * No parameter is required: without `view` a new view is made, and without `datum` the fixed part
 * is chosen by the rule in its description. The right to write the document is declared even
 * though a call with `apply: false` changes nothing.
 */
export const GENERATE_SPEC: ApiMethodSpec = {
  kind: "command",
  capability: "document.write",
  summary:
    "Generate steps: a disassembly order from blocking analysis — per part its exits (joint axis, principal axis, ±X/Y/Z), the parts each exit runs into (exact posed kernel clearance), fasteners first, a part only once nothing still in place blocks it; distances so no exploded part meets another. Writes the steps into `view` (or a new view; one undo step) unless `apply: false`.",
  params: objectSchema({
    view,
    name: { type: "string", description: "Name of the new view (when `view` is absent)." },
    datum: {
      ...componentRefSchema,
      description: "The part that stays (default: the grounded component, else the largest).",
    },
    gap: { ...positiveNumberSchema, description: "Clearance between exploded parts, mm." },
    pose,
    apply: { type: "boolean", default: true },
    budgetMs,
    expectedRevision,
  }),
  result:
    "{view?: ExplodeView, steps: [{name, components, direction, distance, forced?: {blockedBy}}], datum, notes, blocking: [{unit, exits: [{direction, blockedBy: [{unit, travel}]}]}], queries, applied, revision}",
};

/**
 * Here `view` is required, as there is nothing to check without one. The handler passes
 * `clashVolume` and `step` on only when they are numbers, so the defaults stated here have to
 * agree with those of the path check itself.
 */
export const CHECK_SPEC: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary:
    'Path check: no part passes through another anywhere along the view (continuous in the timeline — box and distance bounds, exact kernel overlap at ≤ `step` mm of travel). Violations name the step, the moving part and what blocks it ("PCB is blocked by Lid").',
  params: objectSchema(
    {
      view,
      pose,
      clashVolume: { ...positiveNumberSchema, default: 0.5, description: "mm³ beyond the rest overlap." },
      step: { ...positiveNumberSchema, default: 1, description: "mm of relative travel between exact samples." },
      budgetMs,
    },
    ["view"],
  ),
  result:
    "{ok, violations: [{step, stepName, moving, movingName, other, otherName, at, travel, volume, point, message}], baseline: [{a, b, volume}], pairsChecked, exactCalls, complete, cancelled, ms}",
};
