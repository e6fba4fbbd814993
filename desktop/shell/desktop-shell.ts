/** What the program needs of the system it runs on. Nothing but `main.ts` knows how it is done. */
export interface DesktopShell {
  /** Absolute; the program's own, and closed to other users. */
  readonly dataFolder: string;

  /**
   * Answers false when a copy of the program runs already: that copy has then heard of this start, with the arguments
   * and the folder that they are relative to.
   */
  takeInstanceLock(onSecondStart: (start: ProgramStart) => void): Promise<boolean>;
  /** Resolves once the page has begun to load. */
  openWindow(options: WindowOptions): Promise<ShellWindow>;
  /** Answers an absolute path, or null when the user cancels. */
  chooseFile(dialog: FileDialog): Promise<string | null>;

  /** What has to be done before the program ends; each waits for those added before it. */
  onQuit(finish: () => void | Promise<void>): void;
  /** Closes the window without asking, and ends the program. */
  quit(): Promise<void>;
}

export interface ProgramStart {
  readonly args: readonly string[];
  /** The folder in which the program was started. */
  readonly folder: string;
}

export interface WindowOptions {
  readonly width: number;
  readonly height: number;
  readonly minWidth: number;
  readonly minHeight: number;
  /** Shown until the page paints. */
  readonly background: string;
  /** Answers requests for the page's files; `address` begins with a slash. */
  readonly page: (address: string) => Promise<PageAnswer>;
  /** Answers the page's calls; it fails with the reason that the page is to get. */
  readonly answer: (kind: string, args: readonly unknown[]) => Promise<unknown>;
  /** The user or the system wants the window closed; it stays open until the program quits. */
  readonly onCloseRequested: () => void;
  readonly onMaximizedChange: (maximized: boolean) => void;
  /** The page begins to load, which it may do again. */
  readonly onPageLoading: () => void;
  /** The page has crashed, and is loaded again unless that keeps happening. */
  readonly onPageCrashed: (howItEnded: string) => void;
  /** The window has gone; `failure` says why, unless it was closed. */
  readonly onClosed: (failure: string | null) => void;
}

export interface PageAnswer {
  readonly status: number;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: Uint8Array;
}

export interface ShellWindow {
  /** Answers whether anything in the page listens for it. */
  readonly notify: (kind: string, args: readonly unknown[]) => Promise<boolean>;
  readonly minimize: () => Promise<void>;
  readonly toggleMaximized: () => Promise<void>;
  readonly isMaximized: () => Promise<boolean>;
  /** In front of other windows, and restored if it was minimised. */
  readonly show: () => Promise<void>;
}

export interface FileDialog {
  readonly kind: "open" | "save";
  readonly title: string;
  readonly filters: readonly FileType[];
  /** A name. */
  readonly suggested?: string;
  /** Where to begin; otherwise that is where the last file was chosen. */
  readonly folder?: string;
}

export interface FileType {
  readonly name: string;
  /** Without the dot; "*" is every file, also one without an extension. */
  readonly extensions: readonly string[];
}
