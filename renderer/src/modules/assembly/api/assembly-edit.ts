/*
 * Holds what the assembly's API handlers share: the checks before a write, the wait before a read,
 * and a wrapper that joins both checks with the edit and its answer.
 */
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { ApiHandler, ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";

export function requireAssemblyWrite(context: ApiHandlerContext, method: string): void {
  context.ensureNoTx(method, "Commit or cancel the transaction first; an assembly edit is one undo step on its own.");
  context.ensureWritable();
}

export async function committedAssemblyScene(context: ApiHandlerContext): Promise<AssemblyScene> {
  // Only the wait matters here; the scene is read afterwards.
  await context.committedEvaluation();
  return currentAssemblyScene();
}

/** The handler of a method that commits a new assembly; its answer tells the new revision. */
export const assemblyEdit =
  (edit: (params: ApiParams, context: ApiHandlerContext) => object | Promise<object>): ApiHandler =>
  async (context, params, method) => {
    requireAssemblyWrite(context, method);
    // The revision is read once the edit has finished, and stands last so that no field of the
    // edit's answer replaces it.
    return { ...(await edit(params, context)), revision: context.revision() };
  };
