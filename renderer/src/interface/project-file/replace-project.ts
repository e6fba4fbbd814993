import { NAMED_BY_FILE_FIELD } from "#foundation/model/document/named-by-file-field.ts";
import type { FeatureRecord, ProjectDocument } from "#foundation/model/document/project-document.ts";
import { uiStore } from "#interface/shell-ui/ui-store.ts";
import { savedViewStateOf } from "#interface/shell-ui/view-state/view-state-parts.ts";
import type { LoadOptions } from "#store/document/document-state.ts";
import { loadSavedState } from "#store/project-file/saver-registry.ts";

import { openSketchStore } from "./open-sketch.ts";
import { UNTITLED } from "./project-file-name.ts";
import type { ProjectFileRuntime } from "./project-file-runtime.ts";

/**
 * Puts another project in place, with what the savers find in its file; null for a new one. Answers false when another
 * writer holds the document: then nothing has changed.
 */
export function replaceProject(
  runtime: ProjectFileRuntime,
  features: readonly FeatureRecord[],
  options: LoadOptions,
  file: ProjectDocument | null,
): boolean {
  const { document, changes, set } = runtime;
  const state = document.getState();
  return changes.whileLoading(() => {
    if (!state.loadDocument(features, options)) return false;
    // What was being drawn, and what was just said, belonged to the former document.
    openSketchStore.setState({ step: null });
    uiStore.getState().clearNotice();
    runtime.thumbnail = file?.thumbnail ?? null;
    runtime.isBuilding = false;
    runtime.initialName = file?.[NAMED_BY_FILE_FIELD.key] === true ? file.projectName : UNTITLED;
    set({
      // Whoever opens a file sets its path once every part of it is in place: until then nothing may be saved there.
      filePath: null,
      dirty: false,
      createdAt: file?.createdAt ?? new Date().toISOString(),
      lastSavedAt: null,
      loadError: null,
    });
    if (file) state.applyViewState(savedViewStateOf(file));
    loadSavedState(file);
    changes.setSaved(changes.mark());
    return true;
  });
}
