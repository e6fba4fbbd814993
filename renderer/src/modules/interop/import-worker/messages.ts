/*
 * Defines what passes between the import client and its worker: work goes out with a job number,
 * and progress, a failure or a result comes back with one. The `type` field tells the variants
 * apart on both sides.
 */
import type { ImportedDrawing } from "#foundation/formats/drawings/drawing-entity.ts";
import type { DrawingStep, DrawnSketch } from "#foundation/formats/drawings/to-sketch.ts";
import type { ImportedMeshFile } from "#foundation/formats/mesh-files/imported-mesh-file.ts";
import type { JobFailedMessage, JobProgressMessage } from "#store/worker-jobs/job-messages.ts";

import type { MeshSolidPreparation, MeshSolidRequest } from "../mesh-to-solid/preparation/mesh-solid-preparation.ts";

export type ImportWork =
  | { readonly type: "mesh"; readonly bytes: Uint8Array; readonly fileName: string }
  | { readonly type: "dxf" | "dwg"; readonly bytes: Uint8Array }
  | { readonly type: "sketch"; readonly step: DrawingStep }
  /** Nine numbers for each triangle. */
  | { readonly type: "solid"; readonly positions: Float32Array; readonly request: MeshSolidRequest };

export interface CheckedSketch extends DrawnSketch {
  /** What to tell of outlines that are all but closed. */
  readonly gapLines: readonly string[];
}

/**
 * There is no "dwg" here, as both drawing formats give an `ImportedDrawing`. A new result must not
 * be called "progress" or "failed", which `decode` takes for the other replies.
 */
export type ImportResult =
  | { readonly type: "mesh"; readonly result: ImportedMeshFile }
  | { readonly type: "dxf"; readonly drawing: ImportedDrawing }
  | ({ readonly type: "sketch" } & CheckedSketch)
  | ({ readonly type: "solid" } & MeshSolidPreparation);

/**
 * The number is added to each variant of the union, so `type` still narrows it.
 */
export type ImportWorkerRequest = ImportWork & { readonly jobId: number };
export type ImportWorkerReply = JobProgressMessage | JobFailedMessage | (ImportResult & { readonly jobId: number });
