import type { AssistantHostBridge } from "./assistant-bridge.ts";
import type { Answer, SlicersBridge } from "./slicer-bridge.ts";

/** What the desktop program offers to its page, as the page's global `korvath`. Failures reject with their reason. */
export interface DesktopBridge {
  /** The operating system, such as "linux" or "win32". */
  readonly platform: string;
  /** Absent where the system draws the window's frame. */
  readonly window?: WindowBridge;
  readonly versions: { readonly shell: string; readonly engine: string; readonly runtime: string };
  readonly project: ProjectBridge;
  readonly recentFiles: RecentFilesBridge;
  readonly slicers?: SlicersBridge;
  /** Opens a page of the online parts catalogue in the user's browser. */
  openWebPage?(url: string): Promise<Answer>;
  readonly automation: AutomationBridge;
  readonly updates?: UpdatesBridge;
  readonly assistant?: AssistantHostBridge;
}

/** Ends a subscription. */
type Unsubscribe = () => void;

export interface WindowBridge {
  minimize(): Promise<void>;
  maximizeToggle(): Promise<void>;
  /** The page is asked first, as when the system closes the window. */
  close(): Promise<void>;
  isMaximized(): Promise<boolean>;
  onMaximizedChange(listener: (maximized: boolean) => void): Unsubscribe;
}

export interface OpenedProject {
  /** Absolute. */
  readonly path: string;
  readonly text: string;
}

/** Unsaved work, kept apart from the project's own file in case the program ends without a chance to save. */
export interface RecoveryCopy {
  /** A whole project file. */
  readonly text: string;
  /** An ISO 8601 time in UTC. */
  readonly when: string;
}

export interface FileFilter {
  readonly name: string;
  /** Without the dot. */
  readonly extensions: readonly string[];
}

/** Files are only written where a dialog, or opening the file, has allowed it. Cancelled dialogs answer null. */
export interface ProjectBridge {
  openDialog(): Promise<OpenedProject | null>;
  saveDialog(suggestedName?: string): Promise<{ readonly path: string } | null>;
  save(path: string, text: string): Promise<void>;
  exportDialog(
    suggestedName: string | undefined,
    filters: readonly FileFilter[],
  ): Promise<{ readonly path: string } | null>;
  /** The bytes aren't copied: leave them as they are until the answer. */
  writeBinary(path: string, bytes: Uint8Array): Promise<void>;
  /** The copies lie on a pile, with the newest at depth 0. Writing replaces that one, unless it is to be kept. */
  readRecovery(depth?: number): Promise<RecoveryCopy | null>;
  /** A long text may come in parts. */
  writeRecovery(text: string | readonly string[], keepsFormer?: boolean): Promise<void>;
  clearRecovery(depth?: number): Promise<void>;
  onCloseRequested(listener: () => void): Unsubscribe;
  /** The window closes only once this allows it. */
  respondClose(allow: boolean): Promise<void>;
  /** The first listener also gets the file that the program was started with. */
  onOpenRequested(listener: (path: string, text: string) => void): Unsubscribe;
}

export interface RecentFileEntry {
  readonly path: string;
  readonly name: string;
  readonly missing: boolean;
  /** ISO 8601 times, as is `modifiedAt`. */
  readonly openedAt: string;
  readonly modifiedAt: string | null;
  /** A PNG as a data address. */
  readonly thumbnail: string | null;
  /** Stays listed however many others are opened. */
  readonly kept?: true;
}

export interface RecentFilesBridge {
  /** The newest first. */
  list(): Promise<readonly RecentFileEntry[]>;
  remove(path: string): Promise<void>;
  /** Null when the file is gone or can't be read. */
  openPath(path: string): Promise<OpenedProject | null>;
  /** Lets the user show where a file has gone. */
  locate(oldPath: string): Promise<OpenedProject | null>;
  /** Puts a file that could be opened at the top of the list. */
  confirmOpened(path: string): Promise<void>;
  keep(path: string, keep: boolean): Promise<void>;
  /** Copies the file under a free name beside it. */
  duplicate(path: string): Promise<RecentFileEntry>;
}

/** Where agents on this computer reach the window; all null while that is off. */
export interface AutomationStatus {
  readonly enabled: boolean;
  readonly url: string | null;
  readonly port: number | null;
  readonly token: string | null;
}

export interface AutomationBridge {
  status(): Promise<AutomationStatus>;
  setEnabled(enabled: boolean): Promise<AutomationStatus>;
  onRequest(listener: (id: string, body: string) => void): Unsubscribe;
  /** An empty body answers nothing. */
  respond(id: string, body: string): Promise<void>;
}

export interface UpdateStatus {
  readonly phase: "unsupported" | "idle" | "checking" | "downloading" | "ready" | "installing" | "current" | "failed";
  readonly currentVersion: string;
  /** The version on offer. */
  readonly version?: string;
  /** Of the download. */
  readonly percent?: number;
  /** Why there are no updates, or what went wrong. */
  readonly message?: string;
  /** The user asked to install at once. */
  readonly requested?: true;
}

export interface UpdatesBridge {
  status(): Promise<UpdateStatus>;
  installNow(): Promise<UpdateStatus>;
  onStatus(listener: (status: UpdateStatus) => void): Unsubscribe;
}
