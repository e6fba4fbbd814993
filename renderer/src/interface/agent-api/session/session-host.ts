import type { OrcaAccess } from "#interface/host/slicer-bridge.ts";
import type { ProjectFileActions } from "#store/project-file/project-file-actions.ts";

export type ApiCapability = "document.read" | "document.write" | "view.write" | "filesystem.read" | "filesystem.write";

/** A client that takes leases of its own. */
export interface OutsideClient {
  readonly kind: "external";
  /** Shown to the user. */
  readonly label: string;
  /** How long a lease that it asked for outlasts its last request; a minute when absent. */
  readonly idleMs?: number;
  /** Called when the user stops the client. */
  onStop?(): void;
}

/** How a client comes by the right to edit the document. */
export type LeaseSource =
  | OutsideClient
  /** It writes under the lease of the turn that the user started; null between turns. */
  | { readonly kind: "assistant"; leaseId(): string | null };

export type ProjectAccess = Pick<ProjectFileActions, "open" | "newProject" | "text">;

export interface SlicingOptions {
  readonly orcaPath?: string;
  /** More folders with presets, searched first. */
  readonly profiles?: readonly string[];
}

/** Runs the program to its end. The code is null when it was never started, or ended by a signal. */
export type RunFfmpeg = (args: readonly string[]) => Promise<{ readonly code: number | null; readonly output: string }>;

/** Who drives a session, and what they may do. */
export interface ApiSessionHost {
  readonly server: "app" | "headless";
  readonly capabilities: ReadonlySet<ApiCapability>;
  /** Without one the session writes only while nobody holds a lease. */
  readonly lease?: LeaseSource;
  /** Guards work that opening another project would discard. */
  hasUnsavedChanges?(): boolean;
  /** The program's own way to open and write projects; without it only the document itself is replaced. */
  readonly project?: ProjectAccess;
  /** Only without a window, whose own sessions slice through its host. Null when no OrcaSlicer is named. */
  slicing?(options: SlicingOptions): Promise<OrcaAccess | null>;
  /** Only without a window, which encodes videos itself. Null when the user has none. */
  ffmpeg?(): Promise<RunFfmpeg | null>;
  readFile?(path: string): Promise<Uint8Array>;
  /** Answers where the file was written. */
  writeFile?(path: string, bytes: Uint8Array): Promise<string>;
  /** With the folders around it; one that is there stays as it is. */
  makeFolder?(path: string): Promise<void>;
}
