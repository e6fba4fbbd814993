/*
 * Sets up the window's services in a fixed order: model and modules, preferences, a new project
 * with autosave, then the kernel and what depends on it. One kernel client is shared by the
 * document store, the automation endpoint and the modules, so they all talk to the same worker.
 * Sketch solver and fonts are handed over as functions that create or fetch on request.
 */
import interUrl from "@fontsource/inter/files/inter-latin-400-normal.woff?url";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { connectAutomationEndpoint } from "#interface/agent-api/endpoint/connect-endpoint.ts";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { installUiModules } from "#interface/ui-modules/install-ui-modules.ts";
import { SolverWorkerClient } from "#kernel/client/solver-worker-client.ts";
import { WorkerKernelAdapter } from "#kernel/client/worker-kernel-adapter.ts";
import type { PackagedFont } from "#modules/sketching/fonts/font-catalogue.ts";
import { setBundledFontLoader } from "#modules/sketching/fonts/load-font.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules, startModules } from "#store/modules/install-modules.ts";
import { reportDamagedPreferences } from "#store/preferences/preferences-store.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";

import { CORE_MODULES } from "./core-modules.ts";
import { followPreferences } from "./follow-preferences.ts";
import { UI_MODULES } from "./ui-modules.ts";

/**
 * Keyed by the `file` of a packaged font; a font that is missing here fails in `loadFontFile`.
 */
const FONT_URLS = new Map([["inter-latin-400-normal.woff", interUrl]]);

/** Everything that runs before the first component is shown. */
export function startWindow(): void {
  registerDocumentModel();
  installModules(CORE_MODULES);
  installUiModules(UI_MODULES);
  reportDamagedPreferences();
  followPreferences();
  // Taken from the store once, as both are actions and not values that change.
  const { newProject, startAutosave } = projectFileStore.getState();
  newProject("Untitled", { keepHome: true });
  startAutosave();

  // The bundler recognises a worker by `new URL` with a literal path inside `new Worker`; with the
  // path in a variable, the worker's file would not be built.
  const kernel = new WorkerKernelAdapter(
    () => new Worker(new URL("./kernel.worker.ts", import.meta.url), { type: "module" }),
  );
  documentStore.getState().attachKernel(kernel);
  connectAutomationEndpoint(kernel);
  startModules(CORE_MODULES, { kernel, workers: true });
  // Each call of the factory makes a new client, which gets its own function for starting a
  // worker.
  setSketchSolverFactory(
    () =>
      new SolverWorkerClient(
        () => new Worker(new URL("../foundation/sketch-solver/solver.worker.ts", import.meta.url), { type: "module" }),
      ),
  );
  setBundledFontLoader(loadFontFile);
}

async function loadFontFile({ id, label, file }: PackagedFont): Promise<Uint8Array> {
  const url = FONT_URLS.get(file);
  if (url === undefined) throw new Error(`Font ${id} is not bundled`);
  const response = await fetch(url);
  // `fetch` also resolves for answers such as 404, whose body would otherwise be taken for a font.
  if (!response.ok) throw new Error(`Font ${label} could not be loaded (${response.status})`);
  return new Uint8Array(await response.arrayBuffer());
}
