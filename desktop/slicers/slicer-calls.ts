/*
 * Puts together the handlers through which the page manages slicers, hands models to them, slices
 * with OrcaSlicer and opens addresses. The list's changes go through a write queue that stop waits
 * for. The orca handlers look for OrcaSlicer in the current list at each call, so a program that
 * was added or has vanished is noticed without a restart. Without one they answer with the same
 * explanation, as a value and not as an exception.
 */
import { tmpdir } from "node:os";

import { errorText } from "#foundation/basics/text/error-text.ts";

import type { BridgeHandlers } from "../contract/bridge-kinds.ts";
import { ORCA_SITE } from "../contract/orca-site.ts";
import { createWriteQueue } from "../files/write-queue.ts";
import { killRunningProcesses } from "../processes/run-process.ts";
import type { DesktopShell } from "../shell/desktop-shell.ts";

import { isAllowedExternalUrl, isAllowedWebPage, openExternal } from "./external-links.ts";
import { handOff } from "./hand-off.ts";
import { answerBambuLink, answerPresets, answerSlice, userPresetFolders } from "./orca/orca-answers.ts";
import { OrcaSlicing } from "./orca/orca-slicing.ts";
import { refusal } from "./refusal.ts";
import { createSlicerList } from "./slicer-list.ts";
import { lastComponent } from "./slicer-paths.ts";

/**
 * Taken from the bridge's own names: a new "slicers." or "orca." entry there won't compile until
 * it has a handler here.
 */
type SlicerKind = Extract<keyof BridgeHandlers, `slicers.${string}` | `orca.${string}` | "openWebPage">;

interface SlicerServices {
  readonly handlers: Pick<BridgeHandlers, SlicerKind>;
  /** Ends a running slice, and waits for the list to be written. Slicers that were handed a model live on. */
  readonly stop: () => Promise<void>;
}

const NO_ORCA = `OrcaSlicer is not installed: install it from ${ORCA_SITE} (or add orca-slicer.exe under Slicers…) to slice here. Open in Slicer works with any slicer.`;

/** All that the page can do with slicers and with addresses outside the program. */
export function createSlicerServices(
  shell: Pick<DesktopShell, "dataFolder" | "chooseFile">,
  tempDir = tmpdir(),
): SlicerServices {
  const queue = createWriteQueue();
  const { list, add, remove, setDefault } = createSlicerList(shell, queue);
  // Shared by the orca handlers, so that slicing and the later Bambu Connect call work on the same
  // object while the program's path stays the same.
  let kept: OrcaSlicing | null = null;

  const orcaSlicing = async (): Promise<OrcaSlicing | null> => {
    const present = (await list()).slicers.filter(({ available }) => available);
    // An entry of kind "orca" goes before one that is known only by its name. The name must begin
    // so: orca-slicer.exe and OrcaSlicer_Linux.AppImage match, my-orcaslicer doesn't.
    const entry =
      present.find(({ kind }) => kind === "orca") ??
      present.find(({ path }) => /^orca-?slicer/iu.test(lastComponent(path)));
    if (!entry) return null;
    // Another path means a new object, and what the old one held is dropped. The user's preset
    // folders are asked for only at this moment.
    if (kept?.orcaPath !== entry.path) kept = new OrcaSlicing(entry.path, userPresetFolders(), tempDir);
    return kept;
  };

  return {
    stop() {
      killRunningProcesses();
      return queue.whenEmpty();
    },
    handlers: {
      "slicers.list": list,
      "slicers.add": add,
      "slicers.remove": remove,
      "slicers.setDefault": setDefault,
      "slicers.open": async (id, model, projectName) => handOff(await list(), tempDir, { id, model, projectName }),
      "slicers.stopSlicing": async () => killRunningProcesses(),
      async "orca.status"() {
        const orca = await orcaSlicing();
        return { available: orca !== null, path: orca?.orcaPath ?? null, reason: orca ? null : NO_ORCA };
      },
      async "orca.presets"(printer) {
        const orca = await orcaSlicing();
        return orca ? answerPresets(orca, printer) : refusal(NO_ORCA);
      },
      async "orca.slice"(model, projectName, choice) {
        const orca = await orcaSlicing();
        const answer = orca ? await answerSlice(orca, model, projectName, choice) : refusal(NO_ORCA);
        if (!answer.ok) return answer;
        // The page gets the answer without the file's place on the disk.
        const { slicedPath: _, ...withoutPath } = answer;
        return withoutPath;
      },
      async "orca.bambuConnect"(sliceId) {
        // The type is tested here because the id comes from the page, where no compiler vouches
        // for it.
        if (typeof sliceId !== "string") return refusal("No sliced file.");
        const orca = await orcaSlicing();
        const link = orca ? await answerBambuLink(orca, sliceId) : refusal(NO_ORCA);
        if (!link.ok) return link;
        // The link is judged before the system gets it, since opening it starts another program.
        // The page receives it only once the opener has succeeded; a failure to open becomes a
        // refusal.
        if (!isAllowedExternalUrl(link.url)) return refusal("Refused: not a Bambu Connect link.");
        return openExternal(link.url).then(
          () => link,
          (error: unknown) => refusal(`Bambu Connect could not be opened (is it installed?): ${errorText(error)}`),
        );
      },
      async openWebPage(url) {
        if (typeof url !== "string" || !isAllowedWebPage(url)) return refusal("Refused: not a page the app opens.");
        // As it was judged: other programs may read another host from odd spellings.
        return openExternal(new URL(url).href).then(
          () => ({ ok: true }),
          (error: unknown) => refusal(errorText(error)),
        );
      },
    },
  };
}
