/*
 * Brings an assembly's parts list and joints out as files, and joints back in. The parts list is
 * saved as CSV. Joints are exported as a STEP file first and then a JSON sidecar worked out from
 * the bytes of that STEP file; an import reads such a sidecar and applies its joints. The commands
 * start this work through one shared wrapper, which turns a failure into a notice.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { fileStem } from "#foundation/basics/text/file-stem.ts";
import type { ComponentRef } from "#foundation/model/assembly/assembly-document.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { getHost } from "#interface/host/get-host.ts";
import { notifyExported } from "#interface/model-export/notify-exported.ts";
import { saveExport, type FileType } from "#interface/model-export/save-export.ts";
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { OTHER_PROJECT, rememberProject } from "#store/document/remember-project.ts";
import { itemsStore } from "#store/items-store.ts";
import { notify } from "#store/notices.ts";

import { assemblyKernel } from "../assembly-kernel.ts";
import { bomCsv } from "../bom/bom-text.ts";
import { currentBom } from "../bom/current-bom.ts";
import { setJointsPanelOpen } from "../joints-panel-slice.ts";
import { applySidecarImport } from "../sidecar/apply-sidecar.ts";
import { readSidecar } from "../sidecar/read-sidecar.ts";
import { unclearLabelNotes } from "../sidecar/unclear-labels.ts";
import { sidecarStepNames, sidecarText, writeSidecar } from "../sidecar/write-sidecar.ts";

const CSV: FileType = { label: "CSV", extensions: ["csv"], mediaType: "text/csv" };
const STEP: FileType = { label: "STEP", extensions: ["step", "stp"], mediaType: "model/step" };
const SIDECAR: FileType = { label: "text-to-cad sidecar", extensions: ["json"], mediaType: "application/json" };

const stemOf = ({ projectName }: DocumentState): string => fileStem(projectName, "Assembly");

const saveText = (text: string, name: string, type: FileType): Promise<boolean> =>
  saveExport(new TextEncoder().encode(text), name, type);

/**
 * The command returns at once while the work goes on, so a rejection has no caller to reach and
 * ends here as a warning. The work passed in is async, which means that a plain throw inside it
 * arrives here too.
 */
const reporting =
  (what: string, work: (state: DocumentState) => Promise<unknown>): Command["run"] =>
  (state) =>
    void work(state).catch((error: unknown) => notify(`${what} failed: ${errorText(error)}`, "warning"));

async function importJoints(): Promise<void> {
  // Taken before the file dialog opens, because another project may be opened while the dialog
  // waits.
  const isStillOpen = rememberProject();
  const file = await getHost().files.openBinary(".json");
  // Closing the dialog without a file isn't a failure: it ends with no notice.
  if (!file) return;
  // Thrown rather than returned, so that the wrapper tells the user why nothing was imported.
  if (!isStillOpen()) throw new Error(OTHER_PROJECT);
  // Reading and applying come before the panel opens: if either throws, the panel stays as it was
  // and only the warning appears.
  const { joints, notes } = applySidecarImport(readSidecar(new TextDecoder().decode(file.bytes)));
  setJointsPanelOpen(true);
  notify([`${countText(joints.length, "joint")} imported`, ...notes].join(" · "));
}

/** The sidecar holds the hash of the STEP file, so it is of no use without that one. */
async function exportJoints(state: DocumentState): Promise<void> {
  const kernel = assemblyKernel();
  if (!kernel) return;
  const scene = currentAssemblyScene(state);
  // A part without a matching component goes by its reference key instead. An empty component name
  // is kept, since only a missing one falls through.
  const nameOf = (part: ComponentRef): string =>
    scene.assembly.components.find(({ id }) => part.kind === "component" && id === part.componentId)?.name ??
    componentRefKey(part);
  const features = activeFeatures(state.features, state.rollbackBefore);
  const names = sidecarStepNames(scene, itemsStore.getState().names);
  // These bytes serve twice: the sidecar is worked out from them and they are what is saved. A
  // second export in between could break the match.
  const step = new Uint8Array(await kernel.exportStep(features, undefined, { names }));
  const text = sidecarText(await writeSidecar(scene, step, nameOf));
  // The sidecar is offered only once the STEP file is saved. Its name keeps the .step: with the
  // stem Vice, it is passed on as Vice.step, with json as the extension of its type.
  const saved =
    (await saveExport(step, stemOf(state), STEP)) && (await saveText(text, `${stemOf(state)}.step`, SIDECAR));
  const [note, ...others] = unclearLabelNotes(scene.assembly);
  // One notice stands for all the notes: of four, the first is shown with "(and 3 more)". Without
  // both files saved, none is shown.
  if (saved && note) notify(others.length > 0 ? `${note} (and ${others.length} more)` : note, "warning");
}

const COMMON = { group: "file", adaptive: false } as const;

export const FILE_COMMANDS: readonly Command[] = [
  {
    ...COMMON,
    id: "assembly.exportBom",
    label: "Export BOM…",
    effect: "view",
    keywords: ["bill of materials", "parts list", "csv", "stückliste", "bom"],
    availability: ({ evaluation }) => availableIf(evaluation.bodies.length > 0, "There are no parts."),
    run: reporting("Export", async (state) => {
      // A save that reports false gets no notice.
      if (await saveText(bomCsv(currentBom(state)), `${stemOf(state)} BOM`, CSV)) notifyExported("BOM exported.");
    }),
  },
  {
    ...COMMON,
    id: "assembly.importSidecar",
    label: "Import Joints from text-to-cad…",
    keywords: ["text-to-cad", "step.json", "sidecar", "kinematics import", "mates"],
    availability: ({ evaluation }) => availableIf(evaluation.bodies.length > 0, "Import the STEP model first."),
    run: reporting("Import", importJoints),
  },
  {
    ...COMMON,
    id: "assembly.exportSidecar",
    label: "Export Joints for text-to-cad…",
    effect: "view",
    keywords: ["text-to-cad", "step.json", "sidecar", "kinematics export", "mates"],
    // The kernel's reason comes first; the joints are counted only when the kernel has nothing
    // against it.
    availability: (state) =>
      kernelUnavailable(state) ??
      availableIf(state.assemblyDocument.assembly.joints.length > 0, "There are no joints."),
    run: reporting("Export", exportJoints),
  },
];
