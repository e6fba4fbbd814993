/*
 * Exports solids and reference meshes together as a mesh file, and runs exporters that other
 * modules registered. The settings are first reduced to those that apply to the format and the
 * document; then bodies are gathered by scope, brought to the resolution and saved, exploded if a
 * view is in effect. Both exports answer false or throw when nothing was saved.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { buildExportAnimation } from "#foundation/formats/gltf/build-export-animation.ts";
import type { MeshExportRequest } from "#foundation/formats/mesh-files/export-request.ts";
import { meshExportFormats, type MeshFormat } from "#foundation/formats/mesh-files/mesh-formats.ts";
import { requireBodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import { getHost } from "#interface/host/get-host.ts";
import { saveMeshFile } from "#interface/model-export/export-model.ts";
import { bodiesInScope } from "#interface/model-export/export-scope.ts";
import { withResolution } from "#interface/model-export/with-resolution.ts";
import { transformContextOf } from "#store/assembly/transform-context-of.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import type { FileExporter } from "#store/exports/file-exporters.ts";
import { notify } from "#store/notices.ts";
import { selectedOfKind } from "#store/tools/selected-references.ts";

import { interopKernel } from "../interop-kernel.ts";

import { exportStore, type ModelExportSettings } from "./export-store.ts";

/**
 * STL and OBJ are written without an exploded arrangement; the other formats can carry one.
 */
export const takesArrangement = (format: MeshFormat): boolean => format !== "stl" && format !== "obj";

/** What the dialog doesn't offer with the other settings counts as off, whatever it was left at. */
export function settingsInEffect(
  settings: ModelExportSettings,
  { assemblyDocument }: Pick<DocumentState, "assemblyDocument">,
): ModelExportSettings {
  // The view must still exist in the document. With GLB, an existing view and both `animate` and
  // `perItem` on, `perItem` goes off; with STL the view and the animation go off and `perItem`
  // stays.
  const isArranged =
    takesArrangement(settings.format) && assemblyDocument.explodeViews.some(({ id }) => id === settings.explodeView);
  const animate = isArranged && settings.format === "glb" && settings.animate;
  return {
    ...settings,
    explodeView: isArranged ? settings.explodeView : null,
    animate,
    perItem: settings.perItem && !animate,
  };
}

/** Answers whether the file was saved, and tells the user so. */
export async function exportMeshes(settings: ModelExportSettings, signal?: AbortSignal): Promise<boolean> {
  // Stores the settings as chosen, not as reduced below, so options that don't suit this format
  // are still there for the next one.
  exportStore.setState({ modelExportSettings: settings });
  const state = await settledDocument();
  const { format, scope, unit, resolution, perItem, explodeView, animate } = settingsInEffect(settings, state);
  const selected = new Set(selectedOfKind(state, "mesh").map(({ meshId }) => meshId));
  // A selected mesh is exported even if it is hidden; with another scope only the visible ones
  // are.
  const meshes = state.referenceMeshes.filter(({ id, hidden }) => (scope === "selected" ? selected.has(id) : !hidden));
  const features = activeFeatures(state.features, state.rollbackBefore);
  const solids = await withResolution(bodiesInScope(state, scope), resolution, features, interopKernel(), signal);
  if (solids.length + meshes.length === 0) throw new Error("No bodies to export.");
  // Cancelling while the solids were being prepared must not lead to a save.
  signal?.throwIfAborted();
  return saveMeshFile(state, [...solids, ...meshes.map(meshBodyOf)], {
    format,
    unit,
    perItem,
    title: state.projectName,
    notice: `${meshExportFormats[format].label} exported.`,
    ...(explodeView !== null && exploded(state, explodeView, animate)),
  });
}

/**
 * Gives either an animation or fixed transforms, never both, to be spread into the export request.
 */
function exploded(
  state: DocumentState,
  viewId: string,
  animate: boolean,
): Pick<MeshExportRequest, "transforms" | "animation"> {
  const context = transformContextOf(state);
  return animate
    ? { animation: buildExportAnimation({ explode: viewId }, context) }
    : { transforms: requireBodyTransforms({ kind: "explode", viewId }, context) };
}

/** The same for a format that another module brought. */
export async function runFileExporter(
  exporter: FileExporter,
  request: Parameters<FileExporter["run"]>[0],
  signal: AbortSignal,
): Promise<boolean> {
  // Asked again at the time of the run, so an exporter that can't work throws its reason before it
  // starts.
  const reason = exporter.unavailableReason();
  if (reason !== null) throw new Error(reason);
  const { bytes, fileName, extension, mediaType, notes = [] } = await exporter.run(request, signal);
  signal.throwIfAborted();
  const filters = [{ name: exporter.label, extensions: [extension] }];
  // Null means that no file was saved, so no notice may follow.
  if ((await getHost().files.exportBinary(bytes, fileName, filters, mediaType)) === null) return false;
  notify(
    `${exporter.label} exported${notes.length > 0 ? ` (${countText(notes.length, "note")} in the package)` : ""}.`,
  );
  return true;
}
