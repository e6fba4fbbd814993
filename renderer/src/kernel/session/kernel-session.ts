/*
 * Rebuilds a model from its steps and answers from it with evaluated bodies, files, meshes or
 * measurements. Calls that need the model queue on a CallChain, then pass through rebuildHistory,
 * which reuses checkpoints, and #use, which works inside an arena and afterwards frees the shapes
 * that no checkpoint holds. They share the caches in #services, so two rebuilds must not
 * interleave. The context is built once, and #current ties it to the state that a step is
 * changing. The helpers #read and #use expect to run inside a queued call.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
import { bodiesToExport, stepExportBodies, tooFineToMesh } from "#kernel/exchange/exports.ts";
import { FullLibrary } from "#kernel/full-library/client.ts";
import { needsFullLibrary } from "#kernel/full-library/needs-full-library.ts";
import { isDeleted, unpinShape, withArena } from "#kernel/library/arena.ts";
import type { CrashedStep } from "#kernel/library/kernel-errors.ts";
import type { KernelCapabilities, KernelProgress } from "#kernel/library/kernel-status.ts";
import type { MeshLibrary } from "#kernel/library/mesh-library.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { probeFormatCapabilities } from "#kernel/library/probe-format-capabilities.ts";
import { StepWatch } from "#kernel/library/step-watch.ts";
import { FaceMetricsCache } from "#kernel/measures/face-metrics-cache.ts";
import { ShapeMeasures } from "#kernel/measures/shape-measures.ts";
import { BodyResults, type BodyResultOptions, type BodyResultStats } from "#kernel/meshes/body-results.ts";
import type { MeshTolerance } from "#kernel/meshes/mesh-tolerance.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { endPhaseTimes, startPhaseTimes, timePhase } from "#kernel/model/phase-times.ts";
import type { BrepBodyIndex } from "#kernel/protocol/brep-index.ts";
import type {
  ExportedMesh,
  IgesExportOptions,
  MeshExportOptions,
  StepExportOptions,
} from "#kernel/protocol/export-options.ts";
import type {
  ClearanceRequest,
  ClearanceResult,
  ComparisonRequest,
  ComparisonResult,
  DistanceResult,
  DistanceTarget,
} from "#kernel/protocol/measuring.ts";
import type { EvaluationQuality } from "#kernel/protocol/messages.ts";
import { CheckpointCache, type CheckpointCacheStats } from "#kernel/rebuild/checkpoint-cache.ts";
import { describeModel, type DescribingServices } from "#kernel/rebuild/describe-model.ts";
import { evaluateFeature } from "#kernel/rebuild/evaluate-feature.ts";
import { rebuildHistory, type RebuildResult, type RebuildServices } from "#kernel/rebuild/rebuild-history.ts";
import { StepMemory } from "#kernel/rebuild/step-memory.ts";
import { StoppedSteps } from "#kernel/rebuild/stopped-steps.ts";
import { ShapeInfos } from "#kernel/topology/shape-info.ts";

import { CallChain } from "./call-chain.ts";
import { makeContext, topologyMemo } from "./make-context.ts";
import { requireOperation, type ModelOperations, type QueriedModel } from "./model-operations.ts";

type Features = readonly FeatureRecord[];

type BodyIds = readonly string[];

/** For one body in a file. Those that people make take seconds; a wildly twisted one could go on for an hour. */
const MESHING_LIMIT_MS = 120_000;

export interface KernelSessionOptions {
  readonly meshes?: BodyResultOptions;
  /** For the shapes of earlier states of the model. */
  readonly cacheBudgetBytes?: number;
  /**
   * Each operation is optional; asking for an absent one fails that call alone, before anything is
   * rebuilt.
   */
  readonly operations?: ModelOperations;
  readonly fullLibrary?: FullLibrary;
}

export interface EvaluateOptions {
  /** "final" when absent. */
  readonly quality?: EvaluationQuality;
  /**
   * Ids of the steps about to be committed. If one of them leaves a body that is no valid solid,
   * that is an error of the step and not just a warning.
   */
  readonly commitCheck?: readonly string[];
  /** Whether the model is only tried, before it becomes the document or instead. */
  readonly isTrial?: boolean;
  /**
   * Called for each step that is applied, not for those reused, and then for the meshing.
   */
  readonly onProgress?: (progress: KernelProgress) => void;
  /** Whether the last state is kept for later calls; by default that of a final evaluation is. */
  readonly cacheTail?: boolean;
  /** Adds the times of the phases to the answer. */
  readonly profile?: boolean;
}

export interface KernelCacheInfo extends CheckpointCacheStats, BodyResultStats {
  readonly heapBytes: number;
}

/** Owns everything that the CAD library holds in this worker, and runs one call after the other. */
export class KernelSession {
  /**
   * Public because the listener is set from outside, once the session exists. Rebuilds and mesh
   * exports both announce their long work here.
   */
  readonly watch = new StepWatch();
  readonly #oc: Oc;
  readonly #operations: ModelOperations;
  readonly #calls: CallChain;
  readonly #context: KernelContext;
  readonly #services: RebuildServices & DescribingServices;
  /**
   * Holds crashed steps as well as mesh exports that took too long, the latter under the key that
   * exportMesh makes.
   */
  readonly #stoppedSteps = new StoppedSteps();
  /** What the evaluators are changing at the moment. */
  #current: EvaluationState | null = null;

  /**
   * Wires up the services, which need one another: the same shape infos, topology memo and
   * measures go to the context, the meshes and the rebuild, so that dropping a shape in one place
   * drops it for all.
   */
  constructor(oc: Oc, meshLibrary: MeshLibrary, options: KernelSessionOptions = {}) {
    const shapes = new ShapeInfos();
    const topologyOf = topologyMemo(oc, shapes);
    const metrics = new FaceMetricsCache(oc);
    const measures = new ShapeMeasures(shapes, metrics, topologyOf, timePhase);
    // Reads #current when it is called, not now, so one context serves every state. With no state
    // yet the message is dropped.
    const warn = (message: string) => this.#current?.warn(message);
    const { fullLibrary = new FullLibrary() } = options;
    const context = makeContext({
      oc,
      fullLibrary,
      meshLibrary,
      shapes,
      topologyOf,
      measures,
      warn,
      noteMoved: (reference) => this.#current?.noteMoved(reference),
      watch: this.watch,
    });
    const { edgeKeysOf, triangulate } = context;
    const tessellation = { oc, triangulate, topologyOf, edgeKeysOf, measures, timed: timePhase };

    this.#oc = oc;
    this.#operations = options.operations ?? {};
    this.#calls = new CallChain(oc);
    this.#context = context;
    this.#services = {
      oc,
      shapes,
      topologyOf,
      measures,
      results: new BodyResults(tessellation, metrics, options.meshes),
      cache: new CheckpointCache((shape) => this.#freeShape(shape), options.cacheBudgetBytes),
      // Starts to get the full library as soon as a step needs it, without waiting for it here.
      prepareFor(features) {
        if (features.some(needsFullLibrary)) void fullLibrary.prepare();
      },
      stoppedSteps: this.#stoppedSteps,
      watch: this.watch,
      memory: new StepMemory(),
      // The state must be set before the evaluator runs, as its warnings and moved references go
      // to #current.
      evaluateFeature: (feature, state) => {
        this.#current = state;
        return evaluateFeature(feature, state, context);
      },
    };
  }

  /**
   * Rebuilds the history, describes the resulting bodies with their meshes, and adds statistics.
   * An ordinary failure of a step ends up in the errors of the result; the promise rejects when
   * the call itself fails, as after a breakdown of the library.
   */
  evaluate(features: Features, options: EvaluateOptions = {}): Promise<EvaluationResult> {
    const {
      quality = "final",
      cacheTail = quality === "final",
      commitCheck = [],
      onProgress,
      profile,
      isTrial,
    } = options;
    const { cache, results } = this.#services;
    const evaluation = isTrial ? "trial" : "document";
    return this.#calls.run(async () => {
      if (profile) startPhaseTimes();
      // Taken inside the queued call, so the time spent waiting for earlier calls does not count.
      const start = performance.now();
      const rebuild = await rebuildHistory(features, { cacheTail, onProgress, evaluation }, this.#services);
      const rebuilt = performance.now();
      // The description has to be made within #use: once that returns, shapes without a checkpoint
      // are freed.
      const { stats, ...description } = await this.#use(rebuild, () =>
        describeModel(features, rebuild, { quality, commitCheck, onProgress }, this.#services),
      );
      // Covers the whole of #use, and so also the freeing of shapes after the meshing.
      const tessellateMs = performance.now() - rebuilt;
      results.evict(rebuild.state.bodies.values(), cache.stats().faces);
      // Read after the eviction, so that the sizes are those of what is still kept.
      const { heapBytes, bytes, meshBytes } = this.cacheInfo();
      return {
        ...description,
        stats: {
          modelMs: rebuilt - start,
          tessellateMs,
          reusedFeatures: rebuild.reused,
          evaluatedFeatures: rebuild.evaluated,
          ...stats,
          heapBytes,
          cacheBytes: bytes + meshBytes,
          ...(profile && { phases: endPhaseTimes() }),
        },
      };
    });
  }

  /** Whether the caller may give the mesh of an evaluated body away. */
  isPassing(mesh: BodyMesh): boolean {
    return this.#services.results.isPassing(mesh);
  }

  exportStep(features: Features, bodyIds?: BodyIds, options: StepExportOptions = {}): Promise<Uint8Array> {
    // The writer runs while the model is alive and within the arena; shapes must not be kept
    // beyond the call.
    return this.#ask("writeStep", features, (write, model, rebuild) => {
      const bodies = bodiesToExport(features, rebuild, bodyIds);
      return write(model, stepExportBodies(bodies, model.state.bodies, options), options);
    });
  }

  exportIges(features: Features, bodyIds?: BodyIds, options: IgesExportOptions = {}): Promise<Uint8Array> {
    return this.#ask("writeIges", features, (write, model, rebuild) => {
      const shapes = bodiesToExport(features, rebuild, bodyIds).map(({ shape }) => shape);
      return write(model, shapes, options);
    });
  }

  exportMesh(features: Features, options: MeshExportOptions): Promise<readonly ExportedMesh[]> {
    const { bodyIds, tolerance: linear, angularTolerance: angular } = options;
    return this.#calls.run(() =>
      this.#read(features, (_model, rebuild) =>
        bodiesToExport(features, rebuild, bodyIds).map((body) => {
          const { id, name, color } = body;
          // Names this piece of work by the hash of the last step, the body and both tolerances. A
          // change of any of them gives another key, so a coarser tolerance may be tried after a
          // finer one was stopped.
          const work = ["mesh", rebuild.hashes.at(-1), id, linear, angular].join(" ");
          return { id, name, color, mesh: this.#meshInTime(work, body, { linear, angular }) };
        }),
      ),
    );
  }

  /** The worker of a mesh that takes too long is ended; the next one is told, and refuses the same work. */
  #meshInTime(work: string, body: BodyRecord, tolerance: MeshTolerance): BodyMesh {
    // Checked before the watch begins, so that refused work costs no time and starts no limit.
    if (this.#stoppedSteps.get(work) !== undefined) throw new Error(tooFineToMesh(body.name, MESHING_LIMIT_MS));
    this.watch.begin(work, MESHING_LIMIT_MS);
    try {
      return this.#services.results.exportMesh(body, tolerance);
    } finally {
      // Also after a failure, or the limit would go on running for work that has ended.
      this.watch.end();
    }
  }

  measureDistance(features: Features, a: DistanceTarget, b: DistanceTarget): Promise<DistanceResult> {
    return this.#ask("measureDistance", features, (measure, model) => measure(model, a, b));
  }

  measureClearance(features: Features, request: ClearanceRequest): Promise<ClearanceResult> {
    return this.#ask("measureClearance", features, (measure, model) => measure(model, request));
  }

  brepIndex(features: Features, bodyIds: BodyIds): Promise<readonly BrepBodyIndex[]> {
    return this.#ask("brepIndex", features, (describe, model) => describe(model, bodyIds));
  }

  /**
   * Compares bodies within one model or between two. With stepsOfA of 3 and a list of 8 steps, the
   * first 3 build the model A and the other 5 the model that is compared with it; without it, all
   * 8 build a single model.
   */
  compareBodies(features: Features, request: ComparisonRequest): Promise<ComparisonResult> {
    const { stepsOfA } = request;
    // The second model is read with #read and not with #ask: a call queued from inside a running
    // one would wait for itself forever. Being nested, it also leaves the first model alive until
    // the comparison is done.
    return this.#ask("compareBodies", features.slice(stepsOfA ?? 0), (compare, model) =>
      stepsOfA === undefined
        ? compare(model, request)
        : this.#read(features.slice(0, stepsOfA), (modelOfA) => compare(model, request, modelOfA)),
    );
  }

  /** From now on the step fails without being tried, as long as it and the steps before it stay as they are. */
  avoidStep(step: CrashedStep): void {
    this.#stoppedSteps.add(step);
  }

  formatCapabilities(): KernelCapabilities {
    return probeFormatCapabilities(this.#oc, this.#context.fullLibrary.isAvailable);
  }

  /**
   * Does not wait its turn, so during a running call it tells the state of that moment. The heap
   * is the whole memory of the library, which can grow but never shrinks, whatever the caches
   * free.
   */
  cacheInfo(): KernelCacheInfo {
    const { cache, results } = this.#services;
    return { ...cache.stats(), ...results.stats(), heapBytes: this.#oc.wasmMemory.buffer.byteLength };
  }

  /** Waits its turn: a call that runs may hold on to what the caches keep alive. */
  clearCache(): Promise<void> {
    return this.#calls.run(() => {
      this.#services.memory.clear();
      this.#services.cache.clear();
      this.#services.results.clear();
    });
  }

  /** Runs one of the optional operations on the model. */
  #ask<Name extends keyof ModelOperations, Answer>(
    name: Name,
    features: Features,
    run: (
      operation: NonNullable<ModelOperations[Name]>,
      model: QueriedModel,
      rebuild: RebuildResult,
    ) => Answer | Promise<Answer>,
  ): Promise<Answer> {
    return this.#calls.run(() => {
      // Inside the queued call, so a missing operation rejects the promise instead of throwing at
      // the caller.
      const operation = requireOperation(this.#operations, name);
      return this.#read(features, (model, rebuild) => run(operation, model, rebuild));
    });
  }

  async #read<Answer>(
    features: Features,
    run: (model: QueriedModel, rebuild: RebuildResult) => Answer | Promise<Answer>,
  ): Promise<Answer> {
    const askedAt = performance.now();
    // Keeps the last state too, so that a second question about the same steps need not rebuild
    // it.
    const rebuild = await rebuildHistory(features, { cacheTail: true }, this.#services);
    const { results } = this.#services;
    // What an operation gets to work with. Its shapes and functions are meant for the time of the
    // call, as #use may free the shapes right after.
    const model: QueriedModel = {
      state: rebuild.state,
      context: this.#context,
      askedAt,
      shownBody: (body) => results.ownResultOf(body, "final", false).body,
      meshOf: (body, tolerance) => results.exportMesh(body, tolerance),
    };
    return this.#use(rebuild, () => run(model, rebuild));
  }

  /** Works with a rebuilt model, and then frees what no checkpoint keeps. */
  async #use<Answer>({ state, hashes }: RebuildResult, run: () => Answer | Promise<Answer>): Promise<Answer> {
    // The caches are looked up before the work, but what they hold is asked only afterwards, when
    // the answer is ready.
    const { cache, shapes } = this.#services;
    try {
      // The await matters: without it the cleanup below would run while an asynchronous answer
      // still uses the shapes.
      return await withArena(run);
    } finally {
      shapes.dropPassing();
      // A shape that a checkpoint holds is left to the cache, which frees it through the callback
      // from the constructor when it evicts it. Freeing it here would leave the checkpoint with a
      // deleted shape.
      for (const { shape } of state.bodies.values()) if (!cache.holds(shape)) this.#freeShape(shape);
      // The hashes of the present history are passed along so that its own states are spared, even
      // when they exceed the budget.
      cache.evict(new Set(hashes));
    }
  }

  /**
   * Forgets what was derived from the shape before deleting it, so that neither cache keeps an
   * entry for an object that is gone.
   */
  #freeShape(shape: TopoDS_Shape): void {
    const { shapes, results } = this.#services;
    shapes.drop(shape);
    results.drop(shape);
    unpinShape(shape);
    // Deleting an object twice is an error in the library's bindings, so one that is already gone
    // is passed over.
    if (!isDeleted(shape)) shape.delete();
  }
}
