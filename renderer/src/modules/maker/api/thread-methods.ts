/*
 * Declares the thread methods of the API: a query for the size tables and two commands that add
 * steps. The query answers from constant tables and ignores its context. Each command passes its
 * request to a stage function, which returns a callback, and context.write runs that callback with
 * the features and evaluation to work on.
 */
import { defRef, numberSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { THREAD_FITS } from "#foundation/model/maker/print-fits.ts";
import { THREAD_FAMILIES, THREAD_SIZES, threadLabel, type ThreadSize } from "#foundation/model/maker/thread-sizes.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { QUERY, TRANSACTIONAL_COMMAND } from "#store/api/method-kinds.ts";

import { NEW_STEP_PARAMS } from "./add-step.ts";
import { booleanSchema } from "./shared-params.ts";
import { stageScrewOn } from "./stage-screw-on.ts";
import { stageThread } from "./stage-thread.ts";
import { THREAD_API_KINDS } from "./thread-kinds.ts";

const FAMILY_IDS = THREAD_FAMILIES.map(({ id }) => id);

/**
 * Copies the fields one by one, so a new column in the size table stays out of the answer until it
 * is added here and to the `result` text. `beta` is half the flank angle: 30 is reported as 60.
 * `fine` appears only when it is set.
 */
function sizeRow(row: ThreadSize) {
  const { family, size, pitch, beta, d, d2, d3, D1, D, fine, standard } = row;
  return {
    family,
    size,
    label: threadLabel(row),
    pitch,
    flankAngle: 2 * beta,
    d,
    d2,
    d3,
    D1,
    D,
    ...(fine && { fine }),
    standard,
  };
}

/**
 * The schema takes any non-empty string; whether it names a body is decided later, in
 * stageScrewOn. `as const` keeps "string" a literal type, which a schema's `type` needs.
 */
const bodyOrFace = (description: string) => ({
  oneOf: [{ type: "string", minLength: 1 } as const, defRef("FaceInput")],
  description,
});

/**
 * In thread.add the optional chaining answers the Record type, where a key may be absent.
 * Spreading undefined adds nothing, so renaming the `thread` kind would silently leave only the
 * new-step parameters.
 */
export const THREAD_METHODS: Readonly<Record<string, ApiMethod>> = {
  "thread.sizes": {
    spec: {
      ...QUERY,
      summary:
        "Thread sizes with ISO basic dimensions (pitch, d, d2, d3, D1, D, flank angle, standard) and the print-fit presets (radial allowance).",
      params: objectSchema({ family: { enum: FAMILY_IDS } }),
      result:
        "{families, sizes: [{family, size, label, pitch, flankAngle, d, d2, d3, D1, D, fine?, standard}], fits: [{id, label, allowance}]}",
    },
    // Without a family each row is compared with its own and passes; "pipe" keeps only the pipe
    // rows. The lists of families and fits are returned whole either way.
    handler: (_context: ApiHandlerContext, { family }) => ({
      families: FAMILY_IDS,
      sizes: THREAD_SIZES.filter((row) => row.family === (family ?? row.family)).map(sizeRow),
      fits: THREAD_FITS,
    }),
  },
  "thread.add": {
    spec: {
      ...TRANSACTIONAL_COMMAND,
      summary:
        "Adds a printable thread on a cylindrical face (external on a boss, internal in a hole; one History step `thread`). Without `size` the size that fits the cylinder is chosen. Use this instead of modelling helices by hand.",
      params: objectSchema({ ...THREAD_API_KINDS.thread?.params.properties, ...NEW_STEP_PARAMS }, ["face"]),
      result:
        "{featureId, kind, name, size, label, internal, pitch, allowance, crestDiameter, rootDiameter, pitchDiameter, cylinderDiameter, notes, revision, committed}",
    },
    handler: (context: ApiHandlerContext, request) => context.write("thread.add", stageThread(context, request)),
  },
  "thread.screwOn": {
    spec: {
      ...TRANSACTIONAL_COMMAND,
      summary:
        "Screws a part with a modelled thread (a nut, a screw) onto the modelled thread of another body (one History step `screwOn`): coaxial, with the thread phase measured on both B-reps, so the flanks clear by the play of the two print fits; `advance` mm engaged from the open end (default: the part's whole thread). Check the play with measure.clearance.",
      params: objectSchema(
        {
          part: bodyOrFace("The part that moves: its body id or a face of its thread (FaceInput)."),
          onto: bodyOrFace("The threaded part it goes onto: its body id or a face of its thread."),
          advance: numberSchema,
          flip: booleanSchema,
          otherEnd: booleanSchema,
          ...NEW_STEP_PARAMS,
        },
        ["part", "onto"],
      ),
      result: "{featureId, kind, name, part, onto, advance, revision, committed}",
    },
    // Bodies and faces aren't looked up when stageScrewOn returns, but only once write calls the
    // callback.
    handler: (context: ApiHandlerContext, request) => context.write("thread.screwOn", stageScrewOn(context, request)),
  },
};
