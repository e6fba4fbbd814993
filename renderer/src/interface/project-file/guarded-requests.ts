import { uiStore } from "#interface/shell-ui/ui-store.ts";
import type { ProjectFileText } from "#store/project-file/project-file-actions.ts";

import { hasOpenToolChange } from "./open-tool-change.ts";
import type { ProjectFileRuntime } from "./project-file-runtime.ts";
import type { PendingAction, ProjectFileState } from "./project-file-state.ts";
import { failureText } from "./read-project-text.ts";

type GuardedRequests = Pick<
  ProjectFileState,
  | "requestNew"
  | "requestOpen"
  | "requestOpenFile"
  | "requestTemplate"
  | "requestRecovery"
  | "requestCloseWindow"
  | "confirmDiscard"
  | "cancelPending"
  | "saveThenProceed"
>;

interface PendingRequest {
  readonly action: PendingAction;
  readonly proceed: () => Promise<void>;
}

/** What would lose unsaved changes waits until the user has decided about them. */
export function guardedRequests({ get, set, document, host, recovery }: ProjectFileRuntime): GuardedRequests {
  let pending: PendingRequest | null = null;
  const setPending = (next: PendingRequest | null): PendingRequest | null => {
    const former = pending;
    pending = next;
    set({ pendingAction: next?.action ?? null });
    return former;
  };
  const askFirst = (request: PendingRequest): void => {
    get().cancelPending();
    setPending(request);
  };
  const guarded = async (action: PendingAction, proceed: () => Promise<void>): Promise<void> => {
    if (get().dirty) askFirst({ action, proceed });
    else await proceed();
  };

  const load = async (loader: () => Promise<ProjectFileText | null>): Promise<ProjectFileText | null> => {
    try {
      return await loader();
    } catch (error) {
      set({ loadError: failureText(error, "Could not open this project") });
      return null;
    }
  };
  const open = async (file: ProjectFileText | null): Promise<void> => {
    if (file) await get().openFromResult(file);
  };
  /** For the user's answer. A project that was just saved is newer than a text that was read from its file before. */
  const openUnlessSaved = async (file: ProjectFileText | null): Promise<void> => {
    const { dirty, filePath } = get();
    if (dirty || filePath === null || file?.path !== filePath) await open(file);
    else uiStore.getState().setHomeOpen(false);
  };
  const requestFile = async (action: PendingAction, loader: () => Promise<ProjectFileText | null>): Promise<void> => {
    if (get().dirty) {
      askFirst({ action, proceed: async () => openUnlessSaved(await load(loader)) });
      return;
    }
    const file = await load(loader);
    // An agent may have changed the document while the user was choosing.
    if (file && get().dirty) askFirst({ action, proceed: () => openUnlessSaved(file) });
    else await open(file);
  };

  const closeWindow = async (): Promise<void> => {
    // What the user gave up must not be offered at the next start.
    await recovery.drop();
    await host().window.respondClose(true);
  };

  return {
    requestNew: () =>
      guarded("new", async () => {
        get().newProject();
      }),
    requestOpen: () => requestFile("open", () => host().files.openProject()),
    requestOpenFile: (loader) => requestFile("openFile", loader),
    requestTemplate: (id) =>
      guarded("template", async () => {
        await get().newFromTemplate(id);
      }),
    requestRecovery: () => guarded("open", () => get().restoreRecovery()),
    requestCloseWindow: () => guarded("close", closeWindow),
    async confirmDiscard() {
      await setPending(null)?.proceed();
    },
    cancelPending() {
      if (setPending(null)?.action === "close") void host().window.respondClose(false);
    },
    async saveThenProceed() {
      const request = setPending(null);
      if (!request) return;
      // Nobody can press "Done" afterwards. Where the tool can't finish, its change is still unsaved, and the user goes on.
      if (hasOpenToolChange(document.getState())) document.getState().commit();
      if ((await get().save()) && !get().dirty) await request.proceed();
      else if (request.action === "close") await host().window.respondClose(false);
    },
  };
}
