/** A host for tests: its dialogs answer what the test says, and its disk outlives the window. */
import type { RecoveryCopy } from "#interface/host/desktop-bridge.ts";
import type { Host } from "#interface/host/host.ts";

export class ScriptedHost implements Host {
  readonly kind = "desktop";
  /** Texts by path. */
  readonly disk = new Map<string, string>();
  /** The newest first. */
  recoveryCopies: RecoveryCopy[] = [];
  /** What the user chooses in every dialog; null cancels it. */
  chosenPath: string | null = "/parts/new.orvk";
  dialogs = 0;
  recoveryWrites = 0;
  /** Answers to requests to close the window. */
  readonly closeAnswers: boolean[] = [];
  /** These two run before something is written; they may take their time, or fail. */
  beforeSave = async (): Promise<void> => {};
  beforeRecoveryWrite = async (): Promise<void> => {};

  readonly recentFiles = null;
  readonly assistant = null;
  readonly automation = null;
  readonly updates = null;

  readonly files: Host["files"] = {
    openProject: async () => {
      const path = this.#ask();
      return path === null ? null : { path, text: this.disk.get(path) ?? "" };
    },
    openBinary: async () => null,
    saveProject: async (textAt, options) => {
      const path = options.path === null || options.forceDialog === true ? this.#ask() : options.path;
      if (path === null) return null;
      const text = textAt(path);
      await this.beforeSave();
      this.disk.set(path, text);
      return { path };
    },
    exportBinary: async () => null,
  };

  readonly recovery: Host["recovery"] = {
    read: async (depth = 0) => this.recoveryCopies[depth] ?? null,
    write: async (text, keepsFormer) => {
      await this.beforeRecoveryWrite();
      this.recoveryWrites += 1;
      this.recoveryCopies.splice(0, keepsFormer ? 0 : 1, {
        text: [text].flat().join(""),
        when: new Date().toISOString(),
      });
    },
    clear: async (depth = 0) => {
      this.recoveryCopies.splice(depth, 1);
    },
  };

  readonly window: Host["window"] = {
    onCloseRequested: () => () => {},
    respondClose: async (allow) => void this.closeAnswers.push(allow),
    askBeforeLeaving: () => () => {},
    onOpenRequested: () => () => {},
  };

  get recoveryCopy(): RecoveryCopy | null {
    return this.recoveryCopies[0] ?? null;
  }

  unavailableReason(): string {
    return "";
  }

  #ask(): string | null {
    this.dialogs += 1;
    return this.chosenPath;
  }
}
