/*
 * Takes modules apart and hands each contribution to the registry it belongs to, then later gives
 * the kernel to those that ask for it. Two sets of module ids make both phases repeatable, and
 * they are kept apart because the kernel arrives after installation.
 */
import { registerApi } from "#store/api/api-registry.ts";
import { registerCheckKind } from "#store/checks/check-kinds.ts";
import { registerCommands } from "#store/commands/command-registry.ts";
import { documentStore } from "#store/document/document-store.ts";
import { registerPickPlan } from "#store/picking/pick-plans.ts";
import { registerProjectFileSaver } from "#store/project-file/saver-registry.ts";
import { registerDraftTool } from "#store/tools/draft-tools.ts";
import { registerTool } from "#store/tools/tool-registry.ts";

import type { CoreModule, ModuleStart } from "./core-module.ts";
import { registerProjectTemplates } from "./project-templates.ts";

const installed = new Set<string>();
const started = new Set<string>();

/** Fills the registries while the program loads; a module that is there already is left alone. */
export function installModules(modules: readonly CoreModule[]): void {
  for (const module of modules) {
    if (installed.has(module.id)) continue;
    // Marked before the work: if a registration throws, a later call goes on with the next module
    // and does not repeat the half that was done.
    installed.add(module.id);
    install(module);
  }
}

function install(module: CoreModule): void {
  const { id, commands = [], api, tools = [], draftTools = [], pickPlans = {}, fileFormatFields = [] } = module;
  for (const group of commands) registerCommands(group.order, group.commands, id);
  if (api) registerApi(id, api);
  for (const tool of tools) registerTool(tool);
  for (const tool of draftTools) registerDraftTool(tool);
  for (const [commandId, plan] of Object.entries(pickPlans)) registerPickPlan(commandId, plan);
  registerProjectTemplates(id, module.projectTemplates ?? []);
  if (module.storeSlice) documentStore.installStoreSlice(id, module.storeSlice);
  for (const saver of fileFormatFields) registerProjectFileSaver(saver);
  for (const kind of module.checkKinds ?? []) registerCheckKind(kind);
  // Last, so that it finds the module's own commands, tools and store slice registered.
  module.onInstall?.();
}

/** Hands the kernel to the modules that need it, once each. */
export function startModules(modules: readonly CoreModule[], start: ModuleStart): void {
  for (const module of modules) {
    if (!module.install || started.has(module.id)) continue;
    // A module without `install` is never marked; one whose `install` throws is not started again.
    started.add(module.id);
    module.install(start);
  }
}
