/*
 * Packs the bodies of the document into a 3MF and passes it to a slicer through the host, or
 * downloads it where the host has no slicers. Opening waits for the settled document first, while
 * buildHandoff3mf takes the state it is given; the slice store uses that to get the model it
 * slices. Foreseen outcomes come back as a message with a flag, and a rejected host call passes on
 * to the caller.
 */
import { fileStem } from "#foundation/basics/text/file-stem.ts";
import { exportMeshFile } from "#foundation/formats/mesh-files/export-mesh-file.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import { getHost } from "#interface/host/get-host.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import { itemsStore } from "#store/items-store.ts";

type Project = Pick<DocumentState, "features" | "referenceMeshes" | "projectName">;

/** With the names that the user gave them, and the credits of what they came from. */
export const bodiesAs3mf = (bodies: readonly ResultBody[], { features, referenceMeshes, projectName }: Project) =>
  exportMeshFile({
    format: "3mf",
    bodies: withItemNames(bodies, itemsStore.getState()),
    features,
    referenceMeshes,
    title: projectName,
  });

/** All bodies, hidden or not, and the reference meshes that are shown. */
const printedBodies = ({ evaluation, referenceMeshes }: DocumentState): readonly ResultBody[] => [
  ...evaluation.bodies,
  ...referenceMeshes.filter(({ hidden }) => !hidden).map(meshBodyOf),
];

export const buildHandoff3mf = (state: DocumentState): Uint8Array<ArrayBuffer> =>
  bodiesAs3mf(printedBodies(state), state);

/** Starts the slicer with the model; a browser can only download it. */
export async function openInSlicer(id: string | null): Promise<{ readonly ok: boolean; readonly message: string }> {
  // Bodies, features and title are all read from this one state, so edits made during the later
  // waits don't reach the file. Item names come from the items store at the moment of export.
  const state = await settledDocument();
  const bodies = printedBodies(state);
  if (bodies.length === 0) return { ok: false, message: "There is nothing to print yet." };
  const { slicers, files } = getHost();
  if (!slicers) {
    const name = `${fileStem(state.projectName, "Model")}.3mf`;
    await files.exportBinary(bodiesAs3mf(bodies, state), name, [{ name: "3MF", extensions: ["3mf"] }], "model/3mf");
    return { ok: true, message: "Downloaded the 3MF: open it in your slicer (direct handoff needs the desktop app)." };
  }
  // An id matters only to the host's slicers, so this check comes after the download, which works
  // without one.
  if (id === null) return { ok: false, message: "Register a slicer first (Slicers…)." };
  const answer = await slicers.open(id, bodiesAs3mf(bodies, state), state.projectName);
  return answer.ok ? { ok: true, message: `Opened in ${answer.slicer}.` } : { ok: false, message: answer.error };
}
