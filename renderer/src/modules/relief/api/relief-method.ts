/*
 * Wraps relief functions into API methods and gives them their common checks. `reliefMethod` waits
 * until reliefs are loaded, guards against a change of project, asks for write access for commands
 * and supplies `runJob`. `editMethod` builds on it: it finds the relief, obtains an edit
 * description, runs that as a job and stores the result if the relief is still the same object.
 * The order of the checks around each wait matters, since the project or the relief can change in
 * the meantime.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod, ApiMethodSpec } from "#store/api/api-contribution.ts";

import { whenReliefsLoaded } from "../file/relief-saver.ts";
import type { ReliefEdit } from "../jobs/edit-relief.ts";
import { liveReliefs, putRelief, type LiveRelief } from "../relief-store.ts";

import { jobsOfCall, type JobsOfCall } from "./jobs-of-call.ts";
import { EDIT_RESULT, reliefIdSchema } from "./schemas.ts";

/**
 * `runJob` is tied to one call: it is aborted with the project or when the client loses its lease.
 */
export interface ReliefContext extends ApiHandlerContext {
  readonly runJob: JobsOfCall["run"];
}

/** Parameters as the method's schema has let them through. */
export type Params<Shape> = Shape & ApiParams;
export type ReliefParams<Shape = unknown> = Params<Shape & { readonly reliefId: string }>;

interface ReliefMethod extends Omit<ApiMethodSpec, "capability"> {
  /** May name the type of its parameters, since they have passed the schema. */
  run(this: void, context: ReliefContext, params: ApiParams): unknown;
}

/**
 * The kind alone decides the capability and the extra checks: a command needs write access,
 * anything else counts as reading.
 */
export function reliefMethod({ run, kind, ...spec }: ReliefMethod): ApiMethod {
  const isCommand = kind === "command";
  return {
    spec: { kind, capability: isCommand ? "document.write" : "document.read", ...spec },
    async handler(context: ApiHandlerContext, params: ApiParams, method: string) {
      // Reliefs are no steps of the History, so a transaction can't hold their changes.
      if (isCommand) context.ensureNoTx(method);
      // Subscribes to the edit lease, so every path from here on has to reach `jobs.end()`. The
      // transaction check above runs earlier and may throw without leaving a subscription behind.
      const jobs = jobsOfCall(context, method);
      try {
        // Another project may be opened during this wait, hence the check right after it. Write
        // access is also asked for only now, so that it holds when the method starts.
        await whenReliefsLoaded();
        jobs.ensureSameProject();
        if (isCommand) context.ensureWritable();
        // The `await` is needed here: without it, `finally` would end the lease subscription while
        // the method is still running.
        return await run({ ...context, runJob: jobs.run }, params);
      } finally {
        jobs.end();
      }
    },
  };
}

/**
 * Searches only live reliefs, by the id of their mesh; the error lists the ids that would have
 * worked.
 */
export function requireRelief(id: string): LiveRelief {
  const reliefs = liveReliefs();
  const found = reliefs.find(({ mesh }) => mesh.id === id);
  if (found) return found;
  throw new ApiError("notFound", `No relief "${id}"`, {
    hint: "relief.list returns the relief ids.",
    details: { candidates: reliefs.map(({ mesh }) => mesh.id) },
  });
}

/**
 * The relief id is the mesh id, and the body id is derived from it. Heights and volume are rounded
 * to 4 decimals for the answer only.
 */
export function reliefSummary({ relief: { nx, ny, px, base }, evaluation, mesh: { id, name } }: LiveRelief) {
  const { min, max, mean, unknown, inside, volume, triangles, clamped } = evaluation;
  const heights = { min: roundTo(min, 4), max: roundTo(max, 4), mean: roundTo(mean, 4) };
  const solid = { volumeMm3: roundTo(volume, 4), triangles, clamped };
  return { reliefId: id, bodyId: meshBodyId(id), name, nx, ny, px, base, heights, unknown, inside, ...solid };
}

interface EditMethod {
  readonly summary: string;
  readonly params: Readonly<Record<string, JsonSchema>>;
  readonly required?: readonly string[];
  /** The names of what the answer counts. */
  readonly counts?: string;
  /**
   * May answer directly or with a promise, as `editMethod` awaits either. An error thrown here
   * ends the call before a job is started.
   */
  edit(
    this: void,
    params: ReliefParams,
    target: LiveRelief,
    context: ApiHandlerContext,
  ): ReliefEdit | Promise<ReliefEdit>;
}

/** A method that changes one relief. The stored one is replaced only once the changed one has made a solid. */
export const editMethod = ({ summary, params, required = [], counts, edit }: EditMethod): ApiMethod =>
  reliefMethod({
    kind: "command",
    summary,
    params: objectSchema({ reliefId: reliefIdSchema, ...params }, ["reliefId", ...required]),
    result: counts === undefined ? EDIT_RESULT : `${EDIT_RESULT} + {${counts}}`,
    async run(context, given: ReliefParams) {
      const target = requireRelief(given.reliefId);
      const { relief } = target;
      // The inner `await` finishes first, so the job starts only with a complete edit. `relief`
      // was taken before both waits and serves as the reference for the comparison below.
      const finished = await context.runJob({ type: "edit", relief, edit: await edit(given, target, context) });
      // Looked up again because the relief may have been deleted or replaced during the job.
      // Comparing object identity detects a replacement, so a result computed from old heights
      // doesn't overwrite newer ones.
      const now = requireRelief(given.reliefId);
      if (now.relief !== relief) throw new ApiError("conflict", `The relief "${given.reliefId}" was changed meanwhile`);
      // Stores the result with the mesh as it is now, not as it was before the job. The counts are
      // spread last and would win over a summary field of the same name.
      return { ...reliefSummary(putRelief(finished, now.mesh)), ...finished.extra };
    },
  });
