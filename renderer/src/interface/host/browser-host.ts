/*
 * Implements the host for a page without the desktop program. Opening goes through file choosers
 * and saving through downloads, so no path is ever known and results carry `path: null`. Features
 * that need the desktop are null here, and `unavailableReason` gives the sentence to show instead.
 */
import { bridgeClient } from "./bridge-client.ts";
import { createBrowserRecovery } from "./browser-recovery.ts";
import { downloadBlob } from "./download.ts";
import { openBinaryFile, openProjectText } from "./file-picker.ts";
import type { Host, HostCapability } from "./host.ts";
import { servedProjectText } from "./served-project.ts";

/**
 * The record type demands a sentence for each capability, so a new one fails to compile until it
 * has its reason.
 */
const UNAVAILABLE: Readonly<Record<HostCapability, string>> = {
  recentFiles: "Recent projects are listed in the desktop app.",
  slicers: "Starting a slicer needs the desktop app: Open in Slicer downloads the 3MF.",
  assistant:
    "The assistant runs the Claude, Codex or OpenCode command-line tool installed on your computer, with your own subscription. A browser cannot start programs: use the desktop app, or connect an external agent through Agent Access.",
  automation: "Only available in the desktop app.",
};

/** The window in a plain browser: files are picked and downloaded. */
export const browserHost: Host = {
  kind: "browser",
  files: {
    openProject: () => openProjectText(".orvk"),
    openBinary: openBinaryFile,
    // `textAt` gets null because the place of the download is unknown. The result means that the
    // download was started, not that the file was kept.
    async saveProject(textAt, { suggestedName }) {
      downloadBlob(new Blob([textAt(null)], { type: "application/json" }), suggestedName);
      return { path: null };
    },
    async exportBinary(bytes, suggestedName, _filters, mediaType) {
      downloadBlob(new Blob([bytes], { type: mediaType }), suggestedName);
      return { path: null };
    },
  },
  recovery: createBrowserRecovery(),
  window: {
    // Nothing requests a close here, so the listener is dropped; unsaved work is guarded by
    // `askBeforeLeaving`.
    onCloseRequested: () => () => {},
    respondClose: async () => {},
    askBeforeLeaving(isWorkUnsaved) {
      // Outside a page, such as in a worker, there is nothing to leave, and the returned function
      // does nothing.
      if (!("window" in globalThis)) return () => {};
      const ask = (event: BeforeUnloadEvent): void => {
        if (isWorkUnsaved()) event.preventDefault();
      };
      window.addEventListener("beforeunload", ask);
      return () => window.removeEventListener("beforeunload", ask);
    },
    onOpenRequested(listener) {
      const listening = new AbortController();
      // Null means that there is no project to open, and the listener then isn't called.
      void servedProjectText(listening.signal).then((text) => text !== null && listener({ path: null, text }));
      return () => listening.abort();
    },
  },
  recentFiles: null,
  automation: null,
  updates: null,
  assistant: null,
  assistantBridge: bridgeClient,
  unavailableReason: (capability) => UNAVAILABLE[capability],
};
