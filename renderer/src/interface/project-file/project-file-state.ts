import type { RecoveryCopy } from "#interface/host/desktop-bridge.ts";
import type { ProjectFileText, ProjectTextOptions } from "#store/project-file/project-file-actions.ts";

import type { OpenTemplateSession } from "./template-session.ts";

/** What waits until the user has said what becomes of unsaved changes. */
export type PendingAction = "new" | "open" | "openFile" | "template" | "close";

export interface ProjectFileFields {
  /** Null for a project that was never saved, and in the browser. */
  readonly filePath: string | null;
  /** The document has changes that are not in the file. */
  readonly dirty: boolean;
  /** ISO 8601 times, as is `lastSavedAt`. */
  readonly createdAt: string;
  readonly lastSavedAt: string | null;
  readonly saving: boolean;
  /** What the window is busy with, for the user to read. */
  readonly busyMessage: string | null;
  /** Why a project could not be opened, created, recovered or saved; stays until the user has read it. */
  readonly loadError: string | null;
  readonly pendingAction: PendingAction | null;
  /** Unsaved work of an earlier run. */
  readonly recoveryOffer: RecoveryCopy | null;
}

interface NewProjectOptions {
  /** Leaves the Home screen open. */
  readonly keepHome?: boolean;
}

export interface ProjectFileState extends ProjectFileFields {
  /** These six ask about unsaved changes first; `confirmDiscard`, `cancelPending` and `saveThenProceed` answer. */
  readonly requestNew: () => Promise<void>;
  readonly requestOpen: () => Promise<void>;
  /** The loader answers null when there is nothing to open after all. */
  readonly requestOpenFile: (load: () => Promise<ProjectFileText | null>) => Promise<void>;
  readonly requestTemplate: (id: string) => Promise<void>;
  /** The copy of a large project is found only after the user has begun to work. */
  readonly requestRecovery: () => Promise<void>;
  readonly requestCloseWindow: () => Promise<void>;
  readonly confirmDiscard: () => Promise<void>;
  readonly cancelPending: () => void;
  readonly saveThenProceed: () => Promise<void>;

  /** All that put another project in place answer false when they could not, and leave the document as it was. */
  readonly newProject: (name?: string, options?: NewProjectOptions) => boolean;
  readonly openFromResult: (file: ProjectFileText) => Promise<boolean>;
  readonly newFromTemplate: (id: string) => Promise<boolean>;
  /** Templates need the kernel, and a way to run the agent API on this document. */
  readonly setTemplateSession: (open: OpenTemplateSession) => void;

  /** Both answer whether the project is safe in a file that opens again. */
  readonly save: () => Promise<boolean>;
  readonly saveAs: () => Promise<boolean>;
  /** Shows the message while the task runs. */
  readonly runBusy: <Result>(message: string, task: () => Promise<Result>) => Promise<Result>;
  readonly clearLoadError: () => void;

  /** Looks for unsaved work of an earlier run. */
  readonly checkRecovery: () => Promise<void>;
  readonly restoreRecovery: () => Promise<void>;
  /** Keeps the copy and offers it again at the next start. */
  readonly postponeRecovery: () => void;
  /** Deletes the copy. */
  readonly dismissRecovery: () => Promise<void>;

  /** The project's file as it would be saved now. */
  readonly projectText: (projectName?: string, options?: ProjectTextOptions) => Promise<string>;
  /** Watches for changes and keeps copies of unsaved work, until the function that it answers is called. */
  readonly startAutosave: () => () => void;
}
