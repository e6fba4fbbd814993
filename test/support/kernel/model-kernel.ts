import type { EvaluationRequest, KernelClient } from "#kernel/client/kernel-client.ts";
import type { KernelSession, KernelSessionOptions } from "#kernel/session/kernel-session.ts";

import { openKernelSession } from "./kernel-session.ts";
import { ScriptedKernel } from "./scripted-kernel.ts";

/** A kernel client whose answers come from the CAD library, without a test's help. */
class ModelKernel extends ScriptedKernel {
  readonly #session: KernelSession;
  override exportStep: KernelClient["exportStep"] = (...request) => this.#session.exportStep(...request);
  override exportMesh: KernelClient["exportMesh"] = (...request) => this.#session.exportMesh(...request);
  override measureDistance: KernelClient["measureDistance"] = (...request) => this.#session.measureDistance(...request);
  override measureClearance: KernelClient["measureClearance"] = (...request) =>
    this.#session.measureClearance(...request);
  override brepIndex: KernelClient["brepIndex"] = (...request) => this.#session.brepIndex(...request);
  override compareBodies: KernelClient["compareBodies"] = (...request) => this.#session.compareBodies(...request);

  constructor(session: KernelSession) {
    super();
    this.#session = session;
  }

  protected override run({ features, commitCheck = [], quality = "final" }: EvaluationRequest) {
    return this.#session.evaluate(features, { commitCheck, quality });
  }
}

export const openModelKernel = async (options?: KernelSessionOptions): Promise<ScriptedKernel> =>
  new ModelKernel(await openKernelSession(options));
