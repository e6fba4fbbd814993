/*
 * Describes what passes between the relief client and its worker: a job goes out with a `jobId`,
 * and progress, a result or an error comes back. The `type` of a job returns on its result, which
 * is how the client knows that the answer fits.
 */
import type { ApiErrorPayload } from "#interface/agent-api/errors/api-error.ts";
import type { JobProgressMessage } from "#store/worker-jobs/job-messages.ts";

import type { ReliefFileRecord } from "../file/relief-field.ts";
import type { MeshBoolean } from "../jobs/combine-meshes.ts";
import type { ReliefComparison } from "../jobs/compare-relief.ts";
import type { NewRelief } from "../jobs/create-relief.ts";
import type { ReliefEdit } from "../jobs/edit-relief.ts";
import type { FinishedRelief } from "../jobs/finish-relief.ts";
import type { Relief } from "../relief.ts";
import type { DisplayMesh } from "../solid/display-mesh.ts";
import type { ReliefSolid } from "../solid/evaluate-relief.ts";

export type ReliefJob =
  | { readonly type: "create"; readonly draft: NewRelief }
  | { readonly type: "edit"; readonly relief: Relief; readonly edit: ReliefEdit }
  | { readonly type: "rebuild"; readonly record: ReliefFileRecord }
  | ({ readonly type: "compare" } & ReliefComparison)
  | ({ readonly type: "boolean" } & MeshBoolean);

/**
 * Needs a member for each `type` of `ReliefJob`: `ResultOf` in the client picks the result by that
 * tag, and would be `never` without one.
 */
export type ReliefResult =
  | ({ readonly type: "create" } & FinishedRelief)
  | ({ readonly type: "edit" } & FinishedRelief)
  | ({ readonly type: "rebuild" } & ReliefSolid)
  | { readonly type: "compare"; readonly deviation: Readonly<Record<string, number>> }
  | { readonly type: "boolean"; readonly mesh: DisplayMesh; readonly volume: number };

export type ReliefRequest = ReliefJob & { readonly jobId: number };

/**
 * The client's `decode` takes whatever is neither progress nor done for a failure, so a further
 * kind needs a branch there.
 */
export type ReliefReply =
  | JobProgressMessage
  | { readonly type: "done"; readonly jobId: number; readonly result: ReliefResult }
  | { readonly type: "failed"; readonly jobId: number; readonly error: ApiErrorPayload };
