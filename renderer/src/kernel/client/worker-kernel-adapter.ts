/*
 * Turns the calls of a kernel client into questions for one supervisor and unwraps the answers.
 * Each method builds a message, names the type of reply it expects and adds a phrase that the
 * supervisor puts into its error messages. Queueing, time limits, restarts and asking again after
 * a crash are all left to the supervisor. Evaluations come in through `run`, which also remembers
 * the last full document, so that a worker that took over can be given it again.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { KernelProgress, KernelStatus } from "#kernel/library/kernel-status.ts";
import type { BrepBodyIndex } from "#kernel/protocol/brep-index.ts";
import type {
  ExportedMesh,
  IgesExportOptions,
  MeshExportOptions,
  StepExportOptions,
} from "#kernel/protocol/export-options.ts";
import type {
  BodyPair,
  ClearanceRequest,
  ClearanceResult,
  ComparisonRequest,
  ComparisonResult,
  DistanceResult,
  DistanceTarget,
} from "#kernel/protocol/measuring.ts";
import type { KernelQuestion } from "#kernel/protocol/messages.ts";

import { KernelAdapter } from "./kernel-adapter.ts";
import type { EvaluationRequest, KernelClient, KernelQuery } from "./kernel-client.ts";
import type { KernelWorker } from "./worker-connection.ts";
import { WorkerSupervisor, type SupervisorOptions } from "./worker-supervisor.ts";

/** Marks the evaluation by which a new worker gets to know the document. */
const WARM_UP_REVISION = -1;
/** Of a step's time limit. Stopping it costs the kernel, which has to build all before it anew. */
const PATIENCE_SHARE = 1 / 12;

type Features = readonly FeatureRecord[];

/** The kernel that the window uses: it runs in a worker. */
export class WorkerKernelAdapter extends KernelAdapter implements KernelClient {
  readonly #supervisor: WorkerSupervisor;
  #lastDocument: EvaluationRequest | undefined;

  /**
   * The supervisor starts its first worker inside its own constructor, so the listeners have to be
   * complete before it is made.
   */
  constructor(createWorker: () => KernelWorker, options: SupervisorOptions = {}) {
    super();
    const listeners = {
      onStatus: (status: KernelStatus) => this.setStatus(status),
      onFreshWorker: () => {
        // Before the first full evaluation there is nothing to warm up with. The reply can also
        // set the supervisor's memory baseline: if the document needs 1.5 GiB, the worker counts
        // as oversized only beyond 3 GiB, not at the default 1 GiB.
        if (this.#lastDocument) this.evaluateInBackground({ ...this.#lastDocument, revision: WARM_UP_REVISION });
      },
      onQuery: (query: KernelQuery | null) => this.setQuery(query),
    };
    this.#supervisor = new WorkerSupervisor(createWorker, listeners, options);
  }

  exportStep(
    features: Features,
    bodyIds?: readonly string[],
    options?: StepExportOptions,
    signal?: AbortSignal,
  ): Promise<Uint8Array> {
    // Absent details are left out of the message altogether. An empty list of bodies is truthy, so
    // it is sent as such and differs from no list.
    const details = { ...(bodyIds && { bodyIds }), ...(options && { options }) };
    return this.#exportFile({ type: "exportStep", features, ...details }, "STEP export", signal);
  }

  exportIges(
    features: Features,
    bodyIds?: readonly string[],
    options?: IgesExportOptions,
    signal?: AbortSignal,
  ): Promise<Uint8Array> {
    const details = { ...(bodyIds && { bodyIds }), ...(options && { options }) };
    return this.#exportFile({ type: "exportIges", features, ...details }, "IGES export", signal);
  }

  async exportMesh(
    features: Features,
    options: MeshExportOptions,
    signal?: AbortSignal,
  ): Promise<readonly ExportedMesh[]> {
    // Unlike the options of the STEP and IGES exports, these are spread into the question itself,
    // beside `type` and `features`.
    const question: KernelQuestion = { type: "exportMesh", features, ...options };
    return (await this.#supervisor.ask(question, "the export tessellation", "meshResult", { signal })).bodies;
  }

  /**
   * Takes no signal, but can still end early with a `QueryCancelledError`, as when the project is
   * left.
   */
  async measureDistance(features: Features, a: DistanceTarget, b: DistanceTarget): Promise<DistanceResult> {
    const question: KernelQuestion = { type: "measureDistance", features, a, b };
    return (await this.#supervisor.ask(question, "the distance query", "measureResult")).result;
  }

  async measureClearance(features: Features, clearance: ClearanceRequest): Promise<ClearanceResult> {
    const question: KernelQuestion = { type: "measureClearance", features, request: withPlainPairs(clearance) };
    return (await this.#supervisor.ask(question, "the clearance query", "clearanceResult")).result;
  }

  async brepIndex(
    features: Features,
    bodyIds: readonly string[],
    signal?: AbortSignal,
  ): Promise<readonly BrepBodyIndex[]> {
    const value = await this.#askQuery({ type: "brepIndex", features, bodyIds }, "the B-rep query", signal);
    // The supervisor has only checked that the reply is a `queryResult`, which says nothing about
    // its value. An empty list passes.
    if (!isBrepIndex(value)) throw new Error("The B-rep query got the answer to another question");
    return value;
  }

  async compareBodies(
    features: Features,
    comparison: ComparisonRequest,
    signal?: AbortSignal,
  ): Promise<ComparisonResult> {
    const question: KernelQuestion = { type: "compareBodies", features, request: withPlainPairs(comparison) };
    const value = await this.#askQuery(question, "the body comparison", signal);
    if (!isComparison(value)) throw new Error("The body comparison got the answer to another question");
    return value;
  }

  /**
   * The value comes back unchecked, so the caller has to test its shape before use.
   */
  query(query: string, params: unknown, what: string): Promise<unknown> {
    return this.#askQuery({ type: "query", query, params }, what);
  }

  override leaveProject(): void {
    super.leaveProject();
    this.#supervisor.leaveProject();
  }

  override dispose(): void {
    super.dispose();
    // Rejects the jobs still pending; later questions are rejected too, since no connection is
    // left.
    this.#supervisor.dispose();
  }

  protected override async run(
    request: EvaluationRequest,
    onProgress: (progress: KernelProgress) => void,
  ): Promise<EvaluationResult> {
    const { channel, features, quality, commitCheck = [] } = request;
    const former = this.#lastDocument;
    // Edits that are tried first, as all of an agent's are, become the document without another evaluation.
    if (channel !== "background" && quality !== "preview") this.#lastDocument = request;
    // Optional fields are sent only when they say something; an empty `commitCheck` is dropped. A
    // request on the preview channel without preview quality goes out as a trial and is still
    // remembered above.
    const question: KernelQuestion = {
      type: "evaluate",
      features,
      ...(quality && { quality }),
      ...(commitCheck.length > 0 && { commitCheck }),
      ...(channel === "preview" && { isTrial: true }),
    };
    const { result } = await this.#supervisor.ask(question, "evaluating the document", "result", { onProgress });
    // Unless they fail, which may take as long again.
    const isRefused = commitCheck.some((step) => step in result.errors);
    // Goes back only if no later request took the place meanwhile. If A was remembered and B fails
    // one of its checked steps, A returns; if C arrived while B ran, C stays.
    if (isRefused && this.#lastDocument === request) this.#lastDocument = former;
    return result;
  }

  protected override abortRunning(): void {
    // The pending question in `run` rejects with "cancelled". If the present worker had received
    // it, that worker is replaced and the other jobs are sent to the next one.
    this.#supervisor.abortEvaluation();
  }

  protected override stepPatienceMs(): number {
    // A limit of 30,000 ms gives 2,500 ms of patience. While the worker reports no step there is
    // no limit, and the patience is endless.
    return PATIENCE_SHARE * (this.#supervisor.stepLimitMs ?? Infinity);
  }

  protected override onIdle(): void {
    // After other jobs the supervisor looks for an oversized worker by itself, but not after an
    // evaluation, so this call does it then.
    this.#supervisor.recycleIfIdle();
  }

  async #askQuery(question: KernelQuestion, what: string, signal?: AbortSignal): Promise<unknown> {
    return (await this.#supervisor.ask(question, what, "queryResult", { signal })).value;
  }

  async #exportFile(question: KernelQuestion, what: string, signal?: AbortSignal): Promise<Uint8Array> {
    return new Uint8Array((await this.#supervisor.ask(question, what, "exportResult", { signal })).bytes);
  }
}

/** Callers may hand over richer records than the worker needs. */
const withPlainPairs = <Request extends { readonly pairs: readonly BodyPair[] }>(request: Request): Request => ({
  ...request,
  pairs: request.pairs.map(({ a, b }) => ({ a, b })),
});

// All queries share one kind of reply; what is inside comes from our own worker.
const isBrepIndex = (value: unknown): value is readonly BrepBodyIndex[] => Array.isArray(value);
/**
 * Tells the two kinds of value apart: a B-rep index is a bare array without `pairs`, and a
 * comparison is no array. The entries themselves are not examined.
 */
const isComparison = (value: unknown): value is ComparisonResult => isRecord(value) && Array.isArray(value.pairs);
