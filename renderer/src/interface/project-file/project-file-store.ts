/*
 * Holds the state of this window's project file and joins the actions that open, save, build and
 * recover it into one store. The action groups share one mutable runtime, so what one of them sets
 * there, such as the thumbnail, is seen by the others. Once startAutosave has run, edits of the
 * document reach followChanges, which keeps the dirty flag and the recovery copy in step with
 * them.
 */
import { getHost } from "#interface/host/get-host.ts";
import type { Host } from "#interface/host/host.ts";
import { documentStore, type DocumentStore } from "#store/document/document-store.ts";
import { createStore, endingAll, type Store } from "#store/observable.ts";

import { createChangeWatcher } from "./change-watcher.ts";
import { guardedRequests } from "./guarded-requests.ts";
import { templateActions } from "./new-from-template.ts";
import { openActions } from "./open-project.ts";
import { hasOpenToolChange } from "./open-tool-change.ts";
import { UNTITLED } from "./project-file-name.ts";
import type { ProjectFileRuntime } from "./project-file-runtime.ts";
import type { ProjectFileState } from "./project-file-state.ts";
import { projectText, projectTextParts } from "./project-text.ts";
import { recoveryActions } from "./recover-project.ts";
import { createRecoveryCopies } from "./recovery-copies.ts";
import { saveActions } from "./save-project.ts";
import { isNamedByFile } from "./take-name-of-file.ts";

export function createProjectFileStore(document: DocumentStore, host: () => Host): Store<ProjectFileState> {
  return createStore((set, get) => {
    const changes = createChangeWatcher(document);
    // The runtime is declared further down, so this must not be called before the store has been
    // built. While isBuilding is set, changes neither count as unsaved nor get a recovery copy.
    const isChanged = (): boolean => changes.isChanged() && !runtime.isBuilding;
    const recovery = createRecoveryCopies(host, {
      exists: isChanged,
      // Runs when a copy is written, not when it is scheduled, so the copy holds the latest state.
      // It passes no thumbnail, and the copy stores null for it.
      text: () =>
        projectTextParts(document.getState(), { createdAt: get().createdAt, namedByFile: isNamedByFile(runtime) }),
    });
    const runtime: ProjectFileRuntime = {
      get,
      set,
      document,
      host,
      changes,
      recovery,
      wishes: 0,
      isBuilding: false,
      initialName: UNTITLED,
      thumbnail: null,
      followChanges() {
        // No copy holds what a running tool would make of the model, but it is lost with the window all the same.
        const dirty = isChanged() || hasOpenToolChange(document.getState());
        if (dirty !== get().dirty) set({ dirty });
        // With nothing but an open tool change, dirty is true and isChanged is false: the user is
        // still warned, but the copy is dropped.
        if (isChanged()) recovery.schedule();
        else void recovery.drop();
        // What waits for a decision about unsaved changes has nothing to wait for.
        if (!dirty) void get().confirmDiscard();
      },
    };

    return {
      filePath: null,
      dirty: false,
      createdAt: new Date().toISOString(),
      lastSavedAt: null,
      saving: false,
      busyMessage: null,
      loadError: null,
      pendingAction: null,
      recoveryOffer: null,
      ...guardedRequests(runtime),
      ...openActions(runtime),
      ...saveActions(runtime),
      ...templateActions(runtime),
      ...recoveryActions(runtime),
      // The message goes away even when the task throws, and the error still reaches the caller.
      async runBusy(busyMessage, task) {
        set({ busyMessage });
        try {
          return await task();
        } finally {
          set({ busyMessage: null });
        }
      },
      clearLoadError: () => set({ loadError: null }),
      projectText(projectName, { withPicture = false } = {}) {
        const state = document.getState();
        const { createdAt } = get();
        const thumbnail = withPicture ? runtime.thumbnail : null;
        // Another name goes into a shallow copy of the state, so the document keeps its own.
        return projectText(projectName === undefined ? state : { ...state, projectName }, { createdAt, thumbnail });
      },
      startAutosave() {
        // What is there at the start counts as saved; this has to come before the watching begins.
        changes.setSaved(changes.mark());
        return endingAll([
          changes.watch(runtime.followChanges),
          recovery.start(),
          host().window.askBeforeLeaving(() => get().dirty),
        ]);
      },
    };
  });
}

/** The file of the project in this window. */
export const projectFileStore = createProjectFileStore(documentStore, getHost);
