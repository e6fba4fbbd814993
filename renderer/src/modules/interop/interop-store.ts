import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { ImportedDrawing } from "#foundation/formats/drawings/drawing-entity.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { createStore } from "#store/observable.ts";

import type { MeshSolidPreparation, MeshSolidRequest } from "./mesh-to-solid/preparation/mesh-solid-preparation.ts";

export interface ImportJob {
  readonly id: number;
  readonly title: string;
  readonly detail: string;
  /** Null while nobody knows. */
  readonly fraction: number | null;
  /** Who is at work, and so has to be stopped. */
  readonly stage: "worker" | "kernel";
}

export interface ImportReport {
  readonly title: string;
  /** A warning is about an import that was made. */
  readonly tone: "error" | "warning";
  readonly lines: readonly string[];
}

/** It waits to be told where its sketch goes. */
export interface PendingDrawing {
  readonly fileName: string;
  readonly drawing: ImportedDrawing;
  /** The planar face that was selected when it came. */
  readonly face: FaceRef | null;
}

/** Meshes of files without a unit that look too small for millimetres. */
export interface UnitOffer {
  readonly meshIds: readonly string[];
  readonly hint: DisplayUnit;
}

export type MeshSolidAnalysis =
  | { readonly status: "running" }
  | { readonly status: "ready"; readonly prepared: MeshSolidPreparation }
  | { readonly status: "error"; readonly error: string };

export interface MeshSolidDialog {
  readonly meshId: string;
  readonly meshName: string;
  readonly request: MeshSolidRequest;
  readonly analysis: MeshSolidAnalysis;
}

/** What can say where it came from. */
export type ProvenanceTarget =
  | { readonly kind: "mesh"; readonly meshId: string }
  | { readonly kind: "feature"; readonly featureId: string };

interface InteropState {
  readonly job: ImportJob | null;
  readonly report: ImportReport | null;
  readonly dxfPending: PendingDrawing | null;
  /** One for each hint; the first is asked. */
  readonly unitOffers: readonly UnitOffer[];
  readonly meshSolid: MeshSolidDialog | null;
  /** Whose source and licence are being edited. */
  readonly provenanceTarget: ProvenanceTarget | null;
}

export const NOTHING_UNDER_WAY: InteropState = {
  job: null,
  report: null,
  dxfPending: null,
  unitOffers: [],
  meshSolid: null,
  provenanceTarget: null,
};

/** What imports are doing, and what they ask the user. */
export const interopStore = createStore<InteropState>(() => NOTHING_UNDER_WAY);
