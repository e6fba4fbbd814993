import interUrl from "@fontsource/inter/files/inter-latin-400-normal.woff?url";
import gcsWasm from "@salusoft89/planegcs/dist/planegcs_dist/planegcs.wasm?url";
import { readFile } from "node:fs/promises";
import { fileURLToPath } from "node:url";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { createSketchSolver } from "#foundation/sketch-solver/sketch-solver.ts";
import { loadPlanegcs } from "#foundation/sketch-solver/solving/load-planegcs.ts";
import { projectFileActions } from "#interface/shell-ui/project-file/project-file-actions.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { decodeTiffIn } from "#modules/canvas/convert/tiff/tiff-first-page.ts";
import type { PackagedFont } from "#modules/sketching/fonts/font-catalogue.ts";
import { setBundledFontLoader } from "#modules/sketching/fonts/load-font.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules, startModules } from "#store/modules/install-modules.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";

import { CORE_MODULES } from "../core-modules.ts";

import { NodeWorker } from "./node-worker.ts";

const FONT_FILES = new Map([["inter-latin-400-normal.woff", interUrl]]);

/** Everything that the window starts too, as far as it makes sense without one. */
export function startHeadless(kernel: KernelClient): void {
  registerDocumentModel();
  installModules(CORE_MODULES);
  projectFileActions.newProject("Untitled");
  documentStore.getState().attachKernel(kernel);
  startModules(CORE_MODULES, { kernel, workers: false });
  setSketchSolverFactory(() => createSketchSolver(() => loadPlanegcs(fileURLToPath(gcsWasm))));
  setBundledFontLoader(loadFontFile);
  decodeTiffIn(() => new NodeWorker(new URL("tiff-thread.js", import.meta.url)));
}

async function loadFontFile({ id, file }: PackagedFont): Promise<Uint8Array> {
  const url = FONT_FILES.get(file);
  if (url === undefined) throw new Error(`Font ${id} is not bundled`);
  return readFile(new URL(url));
}
