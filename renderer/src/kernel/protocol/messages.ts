/*
 * Defines the messages that pass between the window and the kernel worker. Each request has a
 * literal `type` that tells the union apart and a `jobId` that ties progress, results and failures
 * to it. Requests about the model carry their steps as the type parameter `Features`: full records
 * by default, and the numbered form while they travel. Status and step limit messages belong to no
 * job and so have no `jobId`.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { CrashedStep } from "#kernel/library/kernel-errors.ts";
import type { KernelProgress, KernelStatus } from "#kernel/library/kernel-status.ts";
import type { StepLimit } from "#kernel/library/step-watch.ts";

import type { ExportedMesh, IgesExportOptions, MeshExportOptions, StepExportOptions } from "./export-options.ts";
import type {
  ClearanceRequest,
  ClearanceResult,
  ComparisonRequest,
  DistanceResult,
  DistanceTarget,
} from "./measuring.ts";
import type { SentResult } from "./result-transport.ts";

export type EvaluationQuality = "final" | "preview";

/**
 * `Type` is a literal, so a check of `type` narrows a union of jobs to one member.
 */
interface Job<Type extends string> {
  readonly type: Type;
  /** Chosen by the window, counted from 1; the answer names it. */
  readonly jobId: number;
}

/** A job that first rebuilds the whole list of steps. */
interface ModelJob<Type extends string, Features> extends Job<Type> {
  /**
   * Kept generic so that the transport can swap the list for its shorter form and leave the other
   * fields of the request as they are.
   */
  readonly features: Features;
}

export interface EvaluateRequest<Features = readonly FeatureRecord[]> extends ModelJob<"evaluate", Features> {
  /** Absent means "final". */
  readonly quality?: EvaluationQuality;
  readonly commitCheck?: readonly string[];
  readonly isTrial?: boolean;
}

export interface StepExportRequest<Features = readonly FeatureRecord[]> extends ModelJob<"exportStep", Features> {
  readonly bodyIds?: readonly string[];
  readonly options?: StepExportOptions;
}

export interface IgesExportRequest<Features = readonly FeatureRecord[]> extends ModelJob<"exportIges", Features> {
  readonly bodyIds?: readonly string[];
  readonly options?: IgesExportOptions;
}

/**
 * The options lie flat beside the steps, unlike those of the STEP and IGES exports, so both
 * tolerances are required on the request itself.
 */
export type MeshExportRequest<Features = readonly FeatureRecord[]> = ModelJob<"exportMesh", Features> &
  MeshExportOptions;

/**
 * Both sides are resolved against the model of `features`, so body ids, face keys and edge keys
 * have to belong to that list of steps.
 */
export interface DistanceRequest<Features = readonly FeatureRecord[]> extends ModelJob<"measureDistance", Features> {
  readonly a: DistanceTarget;
  readonly b: DistanceTarget;
}

export interface ClearanceJob<Features = readonly FeatureRecord[]> extends ModelJob<"measureClearance", Features> {
  readonly request: ClearanceRequest;
}

export interface BrepIndexRequest<Features = readonly FeatureRecord[]> extends ModelJob<"brepIndex", Features> {
  /**
   * Required here, whereas the export requests may leave it out.
   */
  readonly bodyIds: readonly string[];
}

export interface ComparisonJob<Features = readonly FeatureRecord[]> extends ModelJob<"compareBodies", Features> {
  readonly request: ComparisonRequest;
}

/**
 * Has no `features`, so the sender and the receiver of steps pass it through untouched; both test
 * for that key.
 */
export interface NamedQueryRequest extends Job<"query"> {
  readonly query: string;
  readonly params: unknown;
}

/**
 * Intersected with the whole union below, so any request, a named query included, can carry the
 * list.
 */
interface EarlierCrashes {
  /** These fail without being tried again. */
  readonly crashedSteps?: readonly CrashedStep[];
}

/** From the window to the worker. */
export type KernelRequest<Features = readonly FeatureRecord[]> = EarlierCrashes &
  (
    | EvaluateRequest<Features>
    | StepExportRequest<Features>
    | IgesExportRequest<Features>
    | MeshExportRequest<Features>
    | DistanceRequest<Features>
    | ClearanceJob<Features>
    | BrepIndexRequest<Features>
    | ComparisonJob<Features>
    | NamedQueryRequest
  );

/**
 * The condition always holds; it is there to make the type distribute over the union. A plain
 * `Omit` on the union would keep only the keys that all requests share and lose fields such as
 * `quality` or `query`.
 */
type WithoutJobId<Request> = Request extends unknown ? Omit<Request, "jobId"> : never;

/** A request that has no job yet. */
export type KernelQuestion = WithoutJobId<KernelRequest>;

/** Tells the window when the worker has grown too large. */
interface HeapSize {
  /**
   * Optional, so a reader has to allow for an answer without a size.
   */
  readonly heapBytes?: number;
}

/**
 * These kinds share one member of the response union, with a message and perhaps a heap size. A
 * failure outside them arrives as "failed" or "fatal".
 */
export type SideJobFailure = "exportFailed" | "meshFailed" | "measureFailed" | "queryFailed";

/** From the worker to the window. */
export type KernelResponse =
  | { readonly type: "status"; readonly status: KernelStatus }
  | { readonly type: "stepLimit"; readonly limit: StepLimit | null }
  | (Job<"progress"> & { readonly progress: KernelProgress })
  | (Job<"result"> & { readonly result: SentResult })
  | (Job<"failed"> & { readonly message: string })
  | (Job<"fatal"> & { readonly message: string; readonly step?: CrashedStep })
  | (Job<"exportResult"> & HeapSize & { readonly bytes: ArrayBuffer })
  | (Job<"meshResult"> & HeapSize & { readonly bodies: readonly ExportedMesh[] })
  | (Job<"measureResult"> & HeapSize & { readonly result: DistanceResult })
  | (Job<"clearanceResult"> & HeapSize & { readonly result: ClearanceResult })
  | (Job<"queryResult"> & HeapSize & { readonly value: unknown })
  | (Job<SideJobFailure> & HeapSize & { readonly message: string });
