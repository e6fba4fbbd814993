/*
 * Describes the motion methods of the agent API: parameters, results and the rights they need.
 * Small schema pieces are built first and shared by the specs, so the same parameter reads alike
 * in each method. The result texts are plain strings that no type ties to the handlers, so they
 * have to be changed together with what the handlers return. Defaults written here are partly
 * repeated in the handlers.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  expectedRevisionSchema as expectedRevision,
  flagSchema,
  listSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
  readScopeSchema as scope,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { EASE_KINDS } from "#foundation/model/motion/motion-study.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { QUERY, COMMAND } from "#store/api/method-kinds.ts";

import { DEFAULT_DURATION } from "../study-edits.ts";
import { DEFAULT_STEP } from "../sweep/sweep-motion.ts";

/**
 * Two minutes. It is the default budget of a sweep; a search for limits gets twice as much, 240
 * 000 ms, for its two directions.
 */
export const SWEEP_BUDGET_MS = 120_000;

const text = (description: string): JsonSchema => ({ ...nonEmptyStringSchema, description });
const number = (description: string): JsonSchema => ({ ...numberSchema, description });
const dofValues = (description: string): JsonSchema => ({
  type: "object",
  additionalProperties: numberSchema,
  description,
});

const study = text("A motion study’s id or name.");
/**
 * Times before 0 are refused. It carries no default, as most methods that use it require it;
 * `motion.show` adds its own.
 */
const t: JsonSchema = { type: "number", minimum: 0, description: "Time, s." };
/**
 * Also without a default, so that only creation offers one and an update without a duration does
 * not seem to reset it.
 */
const duration: JsonSchema = { ...positiveNumberSchema, description: "Seconds." };
const tracks = listSchema(defRef("MotionTrack"));
const dof = text('A joint id, "{id}.turn" or "{id}.travel" of a cylindrical joint, or a coupling id.');
/**
 * Shared by the sweep and the search for limits, whose handlers read them through the same
 * `sweepOptionsOf`. With `minClearance` at 0.5, a gap of 0.4 mm is a violation; at the default 0,
 * it is not.
 */
const SWEEP_PARAMS: Readonly<Record<string, JsonSchema>> = {
  pose: dofValues("Values of the other DOFs during the sweep (default: rest)."),
  minClearance: {
    type: "number",
    minimum: 0,
    default: 0,
    description: "A gap below this is a violation, mm (0: only contact and overlap).",
  },
  step: {
    ...positiveNumberSchema,
    default: DEFAULT_STEP,
    description: "The finest relative travel between two tested samples, mm.",
  },
};

/**
 * `ease` may be left out, and it belongs to the stretch after its key, not the one before.
 */
const key = objectSchema(
  {
    t,
    value: number("The DOF value, deg or mm."),
    ease: { enum: EASE_KINDS, description: "From this key to the next (default linear)." },
  },
  ["t", "value"],
);

/**
 * Definitions that other schemas refer to by name, as `tracks` does with `MotionTrack`; renaming a
 * key breaks those references. Through `oneOf`, a track has either keys or a formula, and one with
 * both or neither is refused. As an example of a formula, "360 * t / 8" gives 90 degrees at t = 2.
 */
export const MOTION_DEFS: Readonly<Record<string, JsonSchema>> = {
  MotionTrack: {
    description:
      'Drives one DOF (joint id, "{id}.turn" and "{id}.travel" of a cylindrical joint, coupling id) over time: by keys, sorted by t, the first value holding before and the last after them, or by a formula of t (s) and the document parameters with + - * /, sin, cos, tan (of degrees), asin, acos, atan, atan2, sqrt, abs, sign, floor, ceil, round, min, max, mod, clamp, pow and pi(), such as "360 * t / 8" (one turn every 8 s) or "45 * sin(90 * t)".',
    oneOf: [
      objectSchema({ dof: nonEmptyStringSchema, keys: listSchema(key, 1) }, ["dof", "keys"]),
      objectSchema({ dof: nonEmptyStringSchema, expr: nonEmptyStringSchema }, ["dof", "expr"]),
    ],
  },
  MotionStudy: objectSchema(
    { id: nonEmptyStringSchema, name: { type: "string" }, duration, loop: { type: "boolean" }, tracks },
    ["id", "name", "duration", "tracks"],
  ),
};

/**
 * Matches what `studyEdit` returns for create, update and record; a deletion gives an id in place
 * of the study and so has its own text.
 */
const EDITED = "{study: MotionStudy, revision}";
/**
 * Goes into the summary of each method that edits the document. `guardWrite` enforces the part
 * about transactions.
 */
const ONE_STEP = "one undo step; not inside a transaction";
const VIOLATION = 'at, lastClear, distance, relation: "clear" | "contact" | "overlap", overlapVolume, pointA, pointB';
/**
 * Describes the whole report that `roundSweepResult` passes on, and the search for limits refers
 * to it for its two sweeps.
 */
const SWEEP = `{label, unit: "deg" | "mm" | "s" | "", from, to, minClearance, step, proven, lowerBound, minDistance, firstViolation: {a, b, ${VIOLATION}} | null, pairs: [{a, b, minDistance, minAt, violation, lowerBound, provenByBoxes, provenByDistance, sampledIntervals, samples}], bodies, exactCalls, ms, cancelled, truncated}`;

/**
 * The problems are added to each study for the answer; they are not part of the `MotionStudy`
 * schema.
 */
export const LIST_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary: "The motion studies with the problems of their formulas, the DOFs that they can drive, and what is playing.",
  params: objectSchema({}),
  result:
    "{revision, studies: [MotionStudy with problems: [{dof, message}]], dofs: [{id, kind, unit, limits}], playing: {study, time, playing} | null}",
};

/**
 * No field is required, so an empty call is valid by this schema.
 */
export const CREATE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary: `Adds a motion study: a saved animation of the joints that changes no body (${ONE_STEP}).`,
  params: objectSchema({
    id: nonEmptyStringSchema,
    name: nonEmptyStringSchema,
    duration: { ...duration, default: DEFAULT_DURATION },
    loop: flagSchema,
    tracks,
    expectedRevision,
  }),
  result: EDITED,
};

/**
 * Only `study` is required. Tracks are not merged: to change one of three, all three have to be
 * sent, or the other two are lost.
 */
export const UPDATE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary: `Changes a motion study; \`tracks\` replace the old ones as a whole (${ONE_STEP}).`,
  params: objectSchema(
    { study, name: nonEmptyStringSchema, duration, loop: { type: "boolean" }, tracks, expectedRevision },
    ["study"],
  ),
  result: EDITED,
};

/**
 * The id comes back even if the study was given by name.
 */
export const DELETE_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary: `Deletes a motion study (${ONE_STEP}).`,
  params: objectSchema({ study, expectedRevision }, ["study"]),
  result: "{study: id, revision}",
};

/**
 * Values for unknown DOFs make the whole call fail. The time is required, as there is no fallback
 * to that of the player.
 */
export const RECORD_KEY_SPEC: ApiMethodSpec = {
  ...COMMAND,
  summary: `Records DOF values as keys at a time; a DOF without a track gets one that starts at rest, formula tracks stay (${ONE_STEP}).`,
  params: objectSchema({ study, t, values: dofValues("By DOF id (default: the current pose)."), expectedRevision }, [
    "study",
    "t",
  ]),
  result: EDITED,
};

/**
 * A query, so it needs no write access and leaves the player alone, unlike `motion.show`. The
 * default of `transforms` has its counterpart in the handler, which leaves the matrices out only
 * for an explicit false.
 */
export const EVALUATE_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Where a study puts the bodies at a time: the numbers that the view and exports use. DOFs without a track are at rest. Changes nothing, not the view either.",
  params: objectSchema({ study, t, transforms: { type: "boolean", default: true }, scope }, ["study", "t"]),
  result:
    "{study, t, studyTime, values, transforms?: {bodyId: column-major 4×4}, bounds: {min, max} | null, bodies: [{id, min, max}], problems}",
};

/**
 * A command, because it changes what the user sees, but with the right to the view instead of the
 * document. The default time 0 is repeated in the handler.
 */
export const SHOW_SPEC: ApiMethodSpec = {
  kind: "command",
  capability: "view.write",
  summary:
    "Opens a study in the user’s motion bar, paused at a time. View state only: the former pose comes back when the bar is closed.",
  params: objectSchema({ study, t: { ...t, default: 0 } }, ["study"]),
  result: "{study, t, values}",
};

/**
 * The schema requires neither `dof` nor `study`, so the choice between them is not checked at this
 * level. An answer without a violation is no proof by itself: `proven`, `cancelled` and
 * `truncated` have to be read with it.
 */
export const SWEEP_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Clearance over motion: sweeps one DOF or one study and finds the first pose where two bodies touch, overlap or come closer than `minClearance`. `proven` says that every pose is clear; without it and without a violation only the samples are, and with `cancelled` or `truncated` the rest is unknown. Bodies that do not move against each other are not measured.",
  params: objectSchema({
    dof,
    study,
    from: number("Range start, deg, mm or s (default: the lower limit, 0 for a turn, 0 s)."),
    to: number("Range end (default: the upper limit, 360 for a turn, the study’s duration)."),
    ...SWEEP_PARAMS,
    sampleEvery: {
      ...positiveNumberSchema,
      description: "The coarsest sampling in parameter units: intervals this short are not split further.",
    },
    bodyIds: { ...listSchema(nonEmptyStringSchema, 2), description: "Only these bodies (default: all)." },
    budgetMs: {
      type: "integer",
      minimum: 100,
      default: SWEEP_BUDGET_MS,
      description: "Stop after this long; the result then says `cancelled`.",
    },
    scope,
  }),
  result: SWEEP,
};

/**
 * Reading is enough to search, so that is the capability named here; the handler asks for
 * `document.write` itself once `apply` is true. There is no `budgetMs`, as the time is fixed. The
 * range has to reach to both sides of rest, which is why `from` is below 0 and `to` above it.
 */
export const FIND_LIMITS_SPEC: ApiMethodSpec = {
  kind: "command",
  capability: "document.read",
  summary: `Sweeps a DOF from rest up and down to the first contact and proposes the last clear values as its limits; \`apply\` sets them (needs document.write; ${ONE_STEP}).`,
  params: objectSchema(
    {
      dof,
      from: number("Lower end of the search, < 0 (default: −360 for a turn, else the lower limit)."),
      to: number("Upper end of the search, > 0 (default: 360 for a turn, else the upper limit)."),
      ...SWEEP_PARAMS,
      apply: flagSchema,
      expectedRevision,
    },
    ["dof"],
  ),
  result: "{dof, unit, limits: [lo, hi], contact: {lo, hi}, applied, revision, sweeps: {lo, hi} as of motion.sweep}",
};
