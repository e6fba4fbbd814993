/*
 * Puts a real kernel session behind the client interface, so that a test gets computed answers and
 * not prepared ones. Exports, measurements and comparisons go straight to the session, and
 * evaluations reach it through run. The session is opened first and then belongs to one client.
 */
import type { EvaluationRequest, KernelClient } from "#kernel/client/kernel-client.ts";
import type { KernelSession, KernelSessionOptions } from "#kernel/session/kernel-session.ts";

import { openKernelSession } from "./kernel-session.ts";
import { ScriptedKernel } from "./scripted-kernel.ts";

/** A kernel client whose answers come from the CAD library, without a test's help. */
class ModelKernel extends ScriptedKernel {
  readonly #session: KernelSession;
  override exportStep: KernelClient["exportStep"] = (features, bodyIds, options) =>
    this.#session.exportStep(features, bodyIds, options);
  override exportMesh: KernelClient["exportMesh"] = (features, options) => this.#session.exportMesh(features, options);
  override measureDistance: KernelClient["measureDistance"] = (features, a, b) =>
    this.#session.measureDistance(features, a, b);
  override measureClearance: KernelClient["measureClearance"] = (features, request) =>
    this.#session.measureClearance(features, request);
  override brepIndex: KernelClient["brepIndex"] = (features, bodyIds) => this.#session.brepIndex(features, bodyIds);
  override compareBodies: KernelClient["compareBodies"] = (features, request) =>
    this.#session.compareBodies(features, request);

  /**
   * The fields above are set right after super, before the session is; that works because their
   * functions read it only when called.
   */
  constructor(session: KernelSession) {
    super();
    this.#session = session;
  }

  /**
   * A request without a quality is evaluated as "final", and one without a commitCheck gets an
   * empty list.
   */
  protected override run({ features, commitCheck = [], quality = "final" }: EvaluationRequest) {
    return this.#session.evaluate(features, { commitCheck, quality });
  }
}

export const openModelKernel = async (options?: KernelSessionOptions): Promise<ScriptedKernel> =>
  new ModelKernel(await openKernelSession(options));
