import type { ProjectFileText } from "#store/project-file/project-file-actions.ts";

import type { RecoveryCopy } from "../../host/desktop-bridge.ts";

import type { OpenTemplateSession } from "./new-from-template.ts";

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
  /** These five ask about unsaved changes first; `confirmDiscard`, `cancelPending` and `saveThenProceed` answer. */
  requestNew(): Promise<void>;
  requestOpen(): Promise<void>;
  /** The loader answers null when there is nothing to open after all. */
  requestOpenFile(load: () => Promise<ProjectFileText | null>): Promise<void>;
  requestTemplate(id: string): Promise<void>;
  requestCloseWindow(): Promise<void>;
  confirmDiscard(): Promise<void>;
  cancelPending(): void;
  saveThenProceed(): Promise<void>;

  /** All that put another project in place answer false when they could not, and leave the document as it was. */
  newProject(name?: string, options?: NewProjectOptions): boolean;
  openFromResult(file: ProjectFileText): Promise<boolean>;
  newFromTemplate(id: string): Promise<boolean>;
  /** Templates need the kernel, and a way to run the agent API on this document. */
  setTemplateSession(open: OpenTemplateSession): void;

  /** Both answer whether the project is safe in a file that opens again. */
  save(): Promise<boolean>;
  saveAs(): Promise<boolean>;
  /** Shows the message while the task runs. */
  runBusy<Result>(message: string, task: () => Promise<Result>): Promise<Result>;
  clearLoadError(): void;

  /** Looks for unsaved work of an earlier run. */
  checkRecovery(): Promise<void>;
  restoreRecovery(): Promise<void>;
  /** Keeps the copy and offers it again at the next start. */
  postponeRecovery(): void;
  /** Deletes the copy. */
  dismissRecovery(): Promise<void>;

  /** The project's file as it would be saved now. */
  projectText(projectName?: string): Promise<string>;
  /** Watches for changes and keeps copies of unsaved work, until the function that it answers is called. */
  startAutosave(): () => void;
}
