import type { Host } from "#interface/host/host.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import type { Store } from "#store/observable.ts";

import type { ChangeWatcher } from "./change-watcher.ts";
import type { ProjectFileFields, ProjectFileState } from "./project-file-state.ts";
import type { RecoveryCopies } from "./recovery-copies.ts";

/** What the actions of the project file share. */
export interface ProjectFileRuntime {
  readonly get: Store<ProjectFileState>["getState"];
  readonly set: (patch: Partial<ProjectFileFields>) => void;
  readonly document: DocumentStore;
  readonly host: () => Host;
  readonly changes: ChangeWatcher;
  readonly recovery: RecoveryCopies;
  /** Brings the flag for unsaved changes up to date, and the copy of them. */
  readonly followChanges: () => void;
  /** How many times another project was asked for: reading one takes time, and the latest wish counts. */
  wishes: number;
  /** A template is being modelled: until it is done, no change is the user's. */
  isBuilding: boolean;
  /** What the project is called until somebody names it, or saves it: then it takes the name of its file. */
  initialName: string;
  /** The picture in the project's file. */
  thumbnail: string | null;
}
