/** A kernel client for tests: it schedules like the real one, and tests decide when and how its work ends. */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { KernelAdapter } from "#kernel/client/kernel-adapter.ts";
import type { EvaluationRequest, KernelClient, KernelQuery } from "#kernel/client/kernel-client.ts";
import type { KernelProgress, KernelStatus } from "#kernel/library/kernel-status.ts";

interface RunningWork {
  readonly request: EvaluationRequest;
  readonly onProgress: (progress: KernelProgress) => void;
  readonly resolve: (result: EvaluationResult) => void;
  readonly reject: (error: Error) => void;
}

const READY: KernelStatus = { status: "ready", message: "CAD kernel ready", progress: 1, loadMs: 5 };

const notScripted = (): Promise<never> => Promise.reject(new Error("The test did not script this answer"));

export class ScriptedKernel extends KernelAdapter implements KernelClient {
  /** What the kernel began to compute, in order. */
  readonly requests: EvaluationRequest[] = [];
  evaluateSteps: (features: readonly FeatureRecord[]) => EvaluationResult = scriptedResult;
  exportStep: KernelClient["exportStep"] = notScripted;
  exportIges: KernelClient["exportIges"] = notScripted;
  exportMesh: KernelClient["exportMesh"] = notScripted;
  measureDistance: KernelClient["measureDistance"] = notScripted;
  measureClearance: KernelClient["measureClearance"] = notScripted;
  brepIndex: KernelClient["brepIndex"] = notScripted;
  compareBodies: KernelClient["compareBodies"] = notScripted;
  query: KernelClient["query"] = notScripted;
  #work: RunningWork | null = null;

  constructor(status: KernelStatus = READY) {
    super();
    this.setStatus(status);
  }

  /** Ends what is running, with the result of its steps or with a failure, and lets everybody react. */
  async finish(failure?: Error): Promise<void> {
    await everybodyReacted();
    const work = this.#work;
    if (!work) throw new Error("The kernel has nothing to do");
    this.#work = null;
    if (failure) work.reject(failure);
    else work.resolve(this.evaluateSteps(work.request.features));
    await everybodyReacted();
  }

  /** Computes until nobody asks for more. */
  async finishAll(): Promise<void> {
    await everybodyReacted();
    if (!this.#work) return;
    await this.finish();
    return this.finishAll();
  }

  report(progress: KernelProgress): void {
    this.#work?.onProgress(progress);
  }

  /** Such as after a restart. */
  becomeReady(): void {
    this.setStatus(READY);
  }

  override setStatus(status: KernelStatus): void {
    super.setStatus(status);
  }

  override setQuery(query: KernelQuery | null): void {
    super.setQuery(query);
  }

  protected run(request: EvaluationRequest, onProgress: (progress: KernelProgress) => void): Promise<EvaluationResult> {
    this.requests.push(request);
    return new Promise((resolve, reject) => {
      this.#work = { request, onProgress, resolve, reject };
    });
  }

  protected abortRunning(): void {
    this.#work = null;
    this.setStatus({ status: "loading", message: "Restarting CAD kernel…", progress: null, loadMs: null });
  }

  protected stepPatienceMs = (): number => Infinity;

  protected onIdle(): void {}
}

/** Everything that follows from what has happened so far. */
export const everybodyReacted = (): Promise<void> => new Promise((resolve) => void setImmediate(resolve));

/**
 * Every step but a sketch makes a box, or changes that of its `targetBodyId`; one with a text in `fails` fails with it.
 * All records are new, and bodies from the same steps have the same `meshId`.
 */
export function scriptedResult(features: readonly FeatureRecord[]): EvaluationResult {
  const errors: Record<string, string> = {};
  const makers = new Map<string, FeatureRecord[]>();
  for (const feature of features) {
    const { id, kind, suppressed, fails, targetBodyId } = feature;
    if (suppressed || kind === "sketch") continue;
    const bodyId = typeof targetBodyId === "string" ? targetBodyId : `body:${id}`;
    if (typeof fails === "string") errors[id] = fails;
    else makers.set(bodyId, [...(makers.get(bodyId) ?? []), feature]);
  }
  const sketches = features.filter(({ kind, suppressed }) => kind === "sketch" && !suppressed);
  return {
    bodies: [...makers].map(([id, steps]) => box(id, steps)),
    sketches: sketches.map(({ id: featureId }) => ({ featureId, frame: XY, profiles: [], curves: [] })),
    errors,
    warnings: {},
    stats: { modelMs: 1, tessellateMs: 1, triangles: makers.size },
  };
}

const XY = { origin: [0, 0, 0], u: [1, 0, 0], v: [0, 1, 0], normal: [0, 0, 1] } as const;

const box = (id: string, steps: readonly FeatureRecord[]): ResultBody => ({
  id,
  name: steps[0]?.name ?? id,
  color: "#B8BCC2",
  createdBy: steps[0]?.id ?? id,
  meshId: JSON.stringify(steps, (key, value: unknown) => (key === "name" ? undefined : value)),
  min: [0, 0, 0],
  max: [10, 20, 30],
  volume: 6000,
  valid: true,
  mesh: {
    positions: new Float32Array(9),
    normals: new Float32Array(9),
    indices: new Uint32Array([0, 1, 2]),
    triangleFaces: new Uint32Array(1),
  },
  faces: [],
  edges: [],
});
