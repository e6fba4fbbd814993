import { init_planegcs_module, type GcsSystem } from "@salusoft89/planegcs";

/** The constraint solver library. Should it run out of memory, it can't be used any more. */
export interface Planegcs {
  readonly GcsSystem: new () => GcsSystem;
}

interface PlanegcsOptions {
  readonly printErr: () => void;
  readonly locateFile?: () => string;
}

/** Node finds the library's wasm file by itself. */
export function loadPlanegcs(wasmUrl?: string): Promise<Planegcs> {
  const load: (options: PlanegcsOptions) => Promise<Planegcs> = init_planegcs_module;
  return load({ printErr() {}, ...(wasmUrl !== undefined && { locateFile: () => wasmUrl }) });
}
