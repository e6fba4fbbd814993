/*
 * Prepares a process without a window for work on documents: it registers the model and the core
 * modules, makes a new project, attaches the given kernel, and sets how sketches are solved, fonts
 * read and TIFF images decoded. These last three are handed over as functions, and the solver's
 * code is imported only when its function is called.
 */
import interUrl from "@fontsource/inter/files/inter-latin-400-normal.woff?url";
import { readFile } from "node:fs/promises";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { SketchSolver } from "#foundation/sketch-solver/solve-request.ts";
import { projectFileActions } from "#interface/project-file/project-file-actions.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { decodeTiffIn } from "#modules/canvas/convert/tiff/tiff-first-page.ts";
import type { PackagedFont } from "#modules/sketching/fonts/font-catalogue.ts";
import { setBundledFontLoader } from "#modules/sketching/fonts/load-font.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules, startModules } from "#store/modules/install-modules.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";

import { CORE_MODULES } from "../core-modules.ts";

import { NodeWorker } from "./node-worker.ts";

/**
 * The keys have to equal the `file` of a packaged font exactly, since the loader looks fonts up by
 * it.
 */
const FONT_FILES = new Map([["inter-latin-400-normal.woff", interUrl]]);

/** Everything that the window starts too, as far as it makes sense without one. */
export function startHeadless(kernel: KernelClient): void {
  registerDocumentModel();
  installModules(CORE_MODULES);
  projectFileActions.newProject("Untitled");
  documentStore.getState().attachKernel(kernel);
  startModules(CORE_MODULES, { kernel, workers: false });
  setSketchSolverFactory(solverOnDemand);
  setBundledFontLoader(loadFontFile);
  decodeTiffIn(() => new NodeWorker(new URL("tiff-thread.cjs", import.meta.url)));
}

/** Loads it for the first sketch: until then nobody waits for it. */
function solverOnDemand(): SketchSolver {
  // One import serves all requests to this solver: those that come early wait for the same
  // promise, and if it fails, each of them rejects.
  const loading = import("./load-solver.ts").then(({ loadSolver }) => loadSolver());
  return { solve: async (request) => (await loading).solve(request) };
}

async function loadFontFile({ id, file }: PackagedFont): Promise<Uint8Array> {
  const url = FONT_FILES.get(file);
  if (url === undefined) throw new Error(`Font ${id} is not bundled`);
  // `readFile` would take a plain string for a path, so the address has to become a `URL` object
  // first.
  return readFile(new URL(url));
}
