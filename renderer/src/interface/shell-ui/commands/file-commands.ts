/*
 * Defines the commands for projects, exports and the home screen. Project commands pass straight
 * to the project file store, while exports go through runExport, which shows the busy state and
 * turns a failure into a notice. Two small factories supply the shared fields, and the export of a
 * single body overrides what differs. Commands start their asynchronous work without waiting for
 * it.
 */
import type { MeshFormat } from "#foundation/formats/mesh-files/mesh-formats.ts";
import { exportBody, exportModel } from "#interface/model-export/export-model.ts";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { failureText } from "#interface/project-file/read-project-text.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import { notify } from "#store/notices.ts";

import { uiStore } from "../ui-store.ts";

import { availableIf } from "./available-if.ts";
import { onlySelectedBody } from "./selection-commands.ts";

/** Shows that it is at work, and what went wrong. */
export async function runExport(format: MeshFormat, write: () => Promise<boolean>): Promise<void> {
  // Nothing is thrown on from a failed export, which is what lets the commands drop the promise
  // with void.
  try {
    // The format is shown in capitals, so "stl" gives "Exporting STL…".
    await projectFileStore.getState().runBusy(`Exporting ${format.toUpperCase()}…`, write);
  } catch (error) {
    notify(failureText(error, "Could not export the model"), "warning");
  }
}

/**
 * The format is both a search word and the argument for the export. The command is refused while
 * the evaluation has no bodies.
 */
const exportAllCommand = (id: string, label: string, format: MeshFormat): Command => ({
  id,
  label,
  group: "file",
  effect: "view",
  keywords: ["export", "print", format],
  availability: ({ evaluation }) => availableIf(evaluation.bodies.length > 0, "No bodies to export."),
  run: () => void runExport(format, () => exportModel(format)),
});

/**
 * Accepts any return value from run, promise or not, and discards it. Such a command can run at
 * any time, with no check of the document.
 */
const projectCommand = (
  id: string,
  label: string,
  shortcut: string,
  keywords: readonly string[],
  run: () => unknown,
): Command => ({
  id,
  label,
  group: "file",
  shortcut,
  effect: "document",
  keywords: ["project", ...keywords],
  availability: () => ENABLED,
  run: () => void run(),
});

export const FILE_COMMANDS: readonly Command[] = [
  {
    id: "file.home",
    label: "Home",
    group: "file",
    separatorBefore: true,
    shortcut: "Ctrl+Shift+H",
    effect: "document",
    adaptive: false,
    keywords: ["start", "dashboard", "recent", "templates", "welcome", "projects"],
    availability: () => ENABLED,
    run() {
      const ui = uiStore.getState();
      // Reads the flag at the moment of the run, so the same command opens and closes the home
      // screen.
      ui.setHomeOpen(!ui.homeOpen);
    },
  },
  projectCommand("file.new", "New", "Ctrl+N", ["blank"], () => projectFileStore.getState().requestNew()),
  projectCommand("file.open", "Open…", "Ctrl+O", ["load"], () => projectFileStore.getState().requestOpen()),
  projectCommand("file.save", "Save", "Ctrl+S", ["persist"], () => projectFileStore.getState().save()),
  projectCommand("file.saveAs", "Save As…", "Ctrl+Shift+Alt+S", ["persist", "copy"], () =>
    projectFileStore.getState().saveAs(),
  ),
  { ...exportAllCommand("file.exportStlAll", "Export STL (All Bodies)", "stl"), separatorBefore: true },
  {
    ...exportAllCommand("file.exportStlBody", "Export STL (Selected Body)", "stl"),
    keywords: ["export", "print", "stl", "body"],
    // Written after the spread, so it replaces the factory's check: having bodies is not enough,
    // exactly one must be selected and nothing else.
    availability: (state) => availableIf(onlySelectedBody(state) !== null, "Select exactly one body."),
    run(state) {
      // Determined again from the state handed in; without a single body nothing is exported.
      const bodyId = onlySelectedBody(state);
      if (bodyId !== null) void runExport("stl", () => exportBody("stl", bodyId));
    },
  },
  exportAllCommand("file.export3mf", "Export 3MF", "3mf"),
];
