/*
 * Carries out the conversion that the dialog has prepared: it closes the dialog, builds the
 * feature, adds it under a job of its own and then hides the mesh. The feature id is allocated
 * first, because the expected body, the hidden mesh and the warning are all tied to it.
 */
import { formatCount } from "#foundation/basics/text/count-text.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import { documentStore } from "#store/document/document-store.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";

import { addImportStep } from "../imports/add-import-step.ts";
import { startJob } from "../imports/import-job.ts";
import { reportDone, reportError } from "../imports/reports.ts";
import { interopStore } from "../interop-store.ts";

import { closeMeshToSolid } from "./analysis.ts";
import { createMeshSolidFeature } from "./mesh-solid-step.ts";
import { hideReplacedMesh } from "./replaced-meshes.ts";
import { describeMeshSolidResult } from "./result-words.ts";

/** Makes a step of what the dialog's analysis has prepared. */
export async function confirmMeshToSolid(): Promise<void> {
  const { meshSolid } = interopStore.getState();
  const mesh = meshSolid && referenceMeshById(meshSolid.meshId);
  if (!mesh || meshSolid.analysis.status !== "ready") return;
  const { prepared } = meshSolid.analysis;
  // The analysis is ready at this point, so closing just clears the entry and cancels nothing in
  // the worker.
  closeMeshToSolid();

  const { getState } = documentStore;
  const id = getState().allocateFeatureId("meshSolid");
  const step = createMeshSolidFeature(
    { id, name: nextFeatureName("Mesh to Solid", getState().features) },
    mesh,
    prepared,
  );
  const job = startJob(`Mesh to Solid: ${mesh.name}`, `Building ${formatCount(prepared.check.faces)} faces`);
  try {
    if (!(await addImportStep(job, step, [{ kind: "body", bodyId: featureBodyId(id) }]))) return;
    // Done only once the step has been added, so a failed or cancelled conversion leaves the mesh
    // in view. It comes before the job check: a newer job silences the message but doesn't keep
    // the mesh visible.
    hideReplacedMesh(mesh.id, id);
    const message = `Converted "${mesh.name}" to a solid: ${describeMeshSolidResult(prepared)}. The mesh is hidden.`;
    if (job.isCurrent()) reportDone(`Converted "${mesh.name}"`, message, [getState().evaluation.warnings[id]]);
  } catch (error) {
    reportError(`"${mesh.name}" cannot become a solid`, errorText(error));
  } finally {
    // Also reached by the early return above. If another job has taken over, this leaves that one
    // alone.
    job.end();
  }
}
