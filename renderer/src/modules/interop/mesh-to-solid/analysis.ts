/*
 * Runs the analysis behind the mesh-to-solid dialog. Opening the dialog, changing an option or
 * altering the mesh starts a fresh run in the import worker, and the meshSolid entry of the
 * interop store holds the dialog with its latest state. The identity of that entry decides whether
 * a finished run still belongs to what is shown.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { sameArrays, type ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { documentStore } from "#store/document/document-store.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";

import { ImportCancelledError, importWorkerClient } from "../import-worker/client.ts";
import { interopStore, type MeshSolidAnalysis, type MeshSolidDialog } from "../interop-store.ts";

import { meshTriangleSoup } from "./mesh-solid-step.ts";
import { MESH_TO_SOLID_DEFAULTS, type MeshSolidRequest } from "./preparation/mesh-solid-preparation.ts";

const STOPPED = "The analysis was stopped by another import; change an option to run it again.";

export function openMeshToSolid(meshId: string): void {
  const mesh = referenceMeshById(meshId);
  if (!mesh) return;
  // The colour of the selection would drown that of the filled holes.
  documentStore.getState().clearSelection();
  // Needs no catch: analyse turns a failure of the worker into an error state of the dialog.
  void analyse(mesh, MESH_TO_SOLID_DEFAULTS);
}

export function setMeshSolidRequest(patch: Partial<MeshSolidRequest>): void {
  const { meshSolid } = interopStore.getState();
  const mesh = meshSolid && referenceMeshById(meshSolid.meshId);
  if (mesh) void analyse(mesh, { ...meshSolid.request, ...patch });
  else closeMeshToSolid();
}

export function closeMeshToSolid(): void {
  // Read before the entry is cleared. The worker also serves file imports, so it is cancelled only
  // while this analysis runs; otherwise closing the dialog could stop an import.
  const isRunning = interopStore.getState().meshSolid?.analysis.status === "running";
  interopStore.setState({ meshSolid: null });
  if (isRunning) importWorkerClient().cancel();
}

/** The mesh may be moved, rescaled or deleted while the dialog is open. */
export function followAnalysedMesh(before: readonly ReferenceMesh[]): void {
  const { meshSolid } = interopStore.getState();
  if (!meshSolid) return;
  const [was, is] = [before.find(({ id }) => id === meshSolid.meshId), referenceMeshById(meshSolid.meshId)];
  // Renaming or hiding the mesh starts nothing. The transform is compared by identity, so a new
  // object counts as a move. The empty patch repeats the analysis with the same options, or closes
  // the dialog if the mesh is gone.
  if (!(was && is && sameArrays(was, is) && was.transform === is.transform)) setMeshSolidRequest({});
}

async function analyse(mesh: ReferenceMesh, request: MeshSolidRequest): Promise<void> {
  const dialog: MeshSolidDialog = { meshId: mesh.id, meshName: mesh.name, request, analysis: { status: "running" } };
  interopStore.setState({ meshSolid: dialog });
  let analysis: MeshSolidAnalysis;
  try {
    analysis = { status: "ready", prepared: await importWorkerClient().prepareSolid(meshTriangleSoup(mesh), request) };
  } catch (error) {
    analysis = { status: "error", error: error instanceof ImportCancelledError ? STOPPED : errorText(error) };
  }
  // If the dialog was closed or a newer run has begun, the store holds something else and this
  // result is dropped.
  if (interopStore.getState().meshSolid === dialog) interopStore.setState({ meshSolid: { ...dialog, analysis } });
}
