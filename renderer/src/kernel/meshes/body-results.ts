import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { FaceMetricsCache } from "#kernel/measures/face-metrics-cache.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { EvaluationQuality } from "#kernel/protocol/messages.ts";

import { resultBody } from "./body-geometry.ts";
import { BodyResultCache } from "./body-result-cache.ts";
import { FaceMeshCache } from "./face-mesh-cache.ts";
import { InstanceResults } from "./instance-results.ts";
import { meshTolerance, TESSELLATION_QUALITY, type MeshTolerance, type QualityTable } from "./mesh-tolerance.ts";
import { meshForExport, tessellateBody, type TessellationServices } from "./tessellate-body.ts";

const DEFAULT_BUDGET_BYTES = 128 * 1024 * 1024;
/** The faces that are remembered even for the smallest model. */
const MIN_FACE_LIMIT = 256;

export interface BodyResultStats {
  readonly meshBytes: number;
  readonly meshes: number;
  readonly faceMeshes: number;
  /** Since the session began. */
  readonly facesMeshed: number;
}

export interface BodyResultOptions {
  /** Replaces the tolerances of final meshes. */
  readonly relativeTolerance?: number;
  readonly angularTolerance?: number;
  readonly budgetBytes?: number;
}

export interface BodyResult {
  readonly body: ResultBody;
  /** Its mesh is one that an earlier evaluation showed. */
  readonly reused: boolean;
}

/** Turns the bodies of evaluations into what the window shows, and remembers as much of it as the budget allows. */
export class BodyResults {
  readonly #services: TessellationServices;
  readonly #metrics: FaceMetricsCache;
  readonly #quality: QualityTable;
  readonly #faceMeshes: FaceMeshCache;
  readonly #cache: BodyResultCache;
  readonly #instances: InstanceResults;
  readonly #passing = new WeakSet<BodyMesh>();
  /** Beyond every number of the sessions before, since results of both are compared. */
  #lastMeshId = Date.now();
  #facesMeshed = 0;

  constructor(services: TessellationServices, metrics: FaceMetricsCache, options: BodyResultOptions = {}) {
    const { final, preview } = TESSELLATION_QUALITY;
    const { relativeTolerance = final.relative, angularTolerance = final.angular } = options;
    const budgetBytes = (options.budgetBytes ?? DEFAULT_BUDGET_BYTES) / 2;
    this.#services = services;
    this.#metrics = metrics;
    this.#quality = { final: { ...final, relative: relativeTolerance, angular: angularTolerance }, preview };
    this.#faceMeshes = new FaceMeshCache(services.oc, budgetBytes);
    this.#cache = new BodyResultCache(budgetBytes);
    this.#instances = new InstanceResults(
      (shape) => services.measures.boundsOf(shape),
      () => this.#nextMeshId(),
    );
  }

  /**
   * Bodies are asked for in the order of their creation, since copies are made from the results of those before.
   * The result is remembered if the shape lives on after the evaluation.
   */
  resultOf(
    body: BodyRecord,
    quality: EvaluationQuality,
    bodies: ReadonlyMap<string, BodyRecord>,
    livesOn: boolean,
  ): BodyResult {
    const copy = this.#instances.resultOf(body, bodies);
    // Both have the same triangles.
    if (copy) this.#passing.delete(copy.source.mesh);
    const result = copy ?? this.ownResultOf(body, quality, livesOn);
    this.#instances.remember(body, result.body);
    return result;
  }

  /** For a file: meshed apart, at a tolerance of its own. */
  exportMesh(body: BodyRecord, tolerance: MeshTolerance): BodyMesh {
    return meshForExport(this.#services, body, tolerance);
  }

  /** Whether the mesh was made for one evaluation, as for most previews, and may be given away after it. */
  isPassing(mesh: BodyMesh): boolean {
    return this.#passing.has(mesh);
  }

  /** Ends an evaluation, and drops what is over the budget. The checkpoints hold that many faces. */
  evict(bodies: Iterable<BodyRecord>, checkpointFaces: number): void {
    const current = [...bodies];
    const faces = current.reduce((sum, body) => sum + body.faces.length, checkpointFaces);
    const limit = Math.max(MIN_FACE_LIMIT, 2 * faces);
    this.#instances.endEvaluation();
    this.#faceMeshes.evict(limit);
    this.#metrics.evict(limit);
    this.#cache.evict(new Set(current.map((body) => body.shape)));
  }

  /** Has to be called when a shape is freed. */
  drop(shape: TopoDS_Shape): void {
    this.#cache.drop(shape);
  }

  clear(): void {
    this.#cache.clear();
    this.#faceMeshes.clear();
    this.#metrics.clear();
  }

  stats(): BodyResultStats {
    return {
      meshBytes: this.#cache.byteSize + this.#faceMeshes.byteSize,
      meshes: this.#cache.size,
      faceMeshes: this.#faceMeshes.size,
      facesMeshed: this.#facesMeshed,
    };
  }

  /** Never made from the result of another body. */
  ownResultOf(body: BodyRecord, quality: EvaluationQuality, livesOn: boolean): BodyResult {
    const { measures } = this.#services;
    const asked = meshTolerance(measures.diagonalOf(body.shape), this.#quality[quality]);
    const known = this.#cache.find(body, asked);
    const result = known ?? tessellateBody(this.#services, this.#faceMeshes, body, asked, this.#nextMeshId());
    if (!known) {
      this.#facesMeshed += result.facesMeshed;
      if (livesOn) this.#cache.store(body, result);
      else this.#passing.add(result.geometry.mesh);
    }
    // Asked anew each time, since a known shape may have got a stricter verdict since.
    const strict = result.sharesFaces ? "faces" : "full";
    const valid = measures.isSolid(body.shape, quality === "preview" ? "closure" : strict);
    return { body: resultBody(body, { ...result.geometry, valid }), reused: known !== undefined };
  }

  #nextMeshId(): string {
    this.#lastMeshId += 1;
    return `m${this.#lastMeshId}`;
  }
}
