/*
 * Fits the bridge of the desktop program to the `Host` that the page works with. Files, recovery
 * and window events all go through the bridge's `project`, while recent files, automation, updates
 * and the assistant are handed on as they are. Optional bridge parts become null or are left out,
 * and `unavailableReason` goes by the same parts.
 */
import type { DesktopBridge } from "./desktop-bridge.ts";
import { openBinaryFile } from "./file-picker.ts";
import type { Host, HostCapability } from "./host.ts";

const UNAVAILABLE: Partial<Readonly<Record<HostCapability, string>>> = {
  slicers: "This build of the app can't start slicers.",
  assistant: "This build of the app has no assistant host.",
};

/** The window inside the desktop program. */
export function desktopHost(bridge: DesktopBridge): Host {
  const { project } = bridge;
  return {
    kind: "desktop",
    files: {
      openProject: () => project.openDialog(),
      // What is only imported needs no place to be saved to.
      openBinary: openBinaryFile,
      async saveProject(textAt, { path, suggestedName, forceDialog = false }) {
        // With path "/old" and no forced dialog this is "/old" at once; a null path or a forced
        // dialog asks, and cancelling gives null.
        const place = path === null || forceDialog ? await project.saveDialog(suggestedName) : { path };
        // The text is made only now, because it may depend on the place just chosen.
        if (place) await project.save(place.path, textAt(place.path));
        return place;
      },
      async exportBinary(bytes, suggestedName, filters) {
        const place = await project.exportDialog(suggestedName, filters);
        if (place) await project.writeBinary(place.path, bytes);
        return place;
      },
    },
    recovery: {
      read: (depth) => project.readRecovery(depth),
      write: (text, keepsFormer) => project.writeRecovery(text, keepsFormer),
      clear: (depth) => project.clearRecovery(depth),
    },
    window: {
      onCloseRequested: (listener) => project.onCloseRequested(listener),
      respondClose: (allow) => project.respondClose(allow),
      askBeforeLeaving: () => () => {},
      // The bridge passes path and text separately, the host's listener takes them as one object.
      onOpenRequested: (listener) => project.onOpenRequested((path, text) => listener({ path, text })),
    },
    recentFiles: bridge.recentFiles,
    automation: bridge.automation,
    updates: bridge.updates ?? null,
    assistant: bridge.assistant ?? null,
    ...(bridge.slicers && { slicers: bridge.slicers }),
    ...(bridge.openWebPage && { openWebPage: async (url) => (await bridge.openWebPage?.(url))?.ok === true }),
    // A part that is there gives an empty reason, and so does a missing one without a sentence
    // above.
    unavailableReason: (capability) => (bridge[capability] ? "" : (UNAVAILABLE[capability] ?? "")),
  };
}
