import type { AssistantBridgeClient, AssistantHostBridge } from "./assistant-bridge.ts";
import type { AutomationBridge, FileFilter, RecentFilesBridge, RecoveryCopy, UpdatesBridge } from "./desktop-bridge.ts";
import type { SlicersBridge } from "./slicer-bridge.ts";

/** Null in the browser, which never tells where a file lies. */
interface FilePlace {
  readonly path: string | null;
}

export interface SaveOptions extends FilePlace {
  readonly suggestedName: string;
  /** Asks for a place even though there is one. */
  readonly forceDialog?: boolean;
}

export interface BinaryFile {
  readonly fileName: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
}

/** What the window can do depends on where it runs. Whatever asks the user answers null when they cancel. */
export interface Host {
  readonly kind: "desktop" | "browser";
  readonly files: {
    openProject(): Promise<(FilePlace & { readonly text: string }) | null>;
    /** Takes file types as a file input does, such as ".json". */
    openBinary(accept: string): Promise<BinaryFile | null>;
    /** The text may depend on the place that the user chooses. */
    saveProject(textAt: (path: string | null) => string, options: SaveOptions): Promise<FilePlace | null>;
    /** The bytes have to stay as they are until the answer. */
    exportBinary(
      bytes: Uint8Array<ArrayBuffer>,
      suggestedName: string,
      filters: readonly FileFilter[],
      mediaType: string,
    ): Promise<FilePlace | null>;
  };
  /** The copies lie on a pile, with the newest at depth 0. Writing replaces that one, unless it is to be kept. */
  readonly recovery: {
    read(depth?: number): Promise<RecoveryCopy | null>;
    /** A long text may come in parts. */
    write(text: string | readonly string[], keepsFormer?: boolean): Promise<void>;
    clear(depth?: number): Promise<void>;
  };
  /** The subscriptions answer the function that ends them. */
  readonly window: {
    onCloseRequested(listener: () => void): () => void;
    respondClose(allow: boolean): Promise<void>;
    /** Has the browser ask before the page is left; the desktop program asks by `onCloseRequested`. */
    askBeforeLeaving(isWorkUnsaved: () => boolean): () => void;
    /** Such as a file that the user opened from their file manager. */
    onOpenRequested(listener: (project: FilePlace & { readonly text: string }) => void): () => void;
  };
  readonly recentFiles: RecentFilesBridge | null;
  readonly automation: AutomationBridge | null;
  readonly updates: UpdatesBridge | null;
  readonly slicers?: SlicersBridge;
  /** Runs the user's agent programs. */
  readonly assistant: AssistantHostBridge | null;
  /** The way to such a host from a browser. */
  readonly assistantBridge?: AssistantBridgeClient;
  /** Answers whether the page was opened; where it is absent, a link opens it. */
  openWebPage?(url: string): Promise<boolean>;
  /** One sentence for the user; empty for what is there. */
  unavailableReason(capability: HostCapability): string;
}

export type HostCapability = "recentFiles" | "slicers" | "assistant" | "automation";
