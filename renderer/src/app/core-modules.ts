import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { shellUiCoreModule } from "#interface/shell-ui/core-module.ts";
import { assemblyModule } from "#modules/assembly/assembly-module.ts";
import { assistantModule } from "#modules/assistant/assistant-module.ts";
import { canvasModule } from "#modules/canvas/canvas-module.ts";
import { checksModule } from "#modules/checks/checks-module.ts";
import { constructionModule } from "#modules/construction/construction-module.ts";
import { directEditModule } from "#modules/direct-edit/direct-edit-module.ts";
import { displayModule } from "#modules/display/display-module.ts";
import { explodeModule } from "#modules/explode/explode-module.ts";
import { interopModule } from "#modules/interop/interop-module.ts";
import { makerModule } from "#modules/maker/maker-module.ts";
import { measureModule } from "#modules/measure/measure-module.ts";
import { modelingModule } from "#modules/modeling/modeling-module.ts";
import { motionModule } from "#modules/motion/motion-module.ts";
import { parametersModule } from "#modules/parameters/parameters-module.ts";
import { printModule } from "#modules/print/print-module.ts";
import { printersModule } from "#modules/printers/printers-module.ts";
import { recognitionModule } from "#modules/recognition/recognition-module.ts";
import { reliefModule } from "#modules/relief/relief-module.ts";
import { sketchingModule } from "#modules/sketching/sketching-module.ts";
import { sourcingModule } from "#modules/sourcing/sourcing-module.ts";
import { templatesModule } from "#modules/templates/templates-module.ts";
import { commandsModule } from "#store/modules/commands-module.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

/** In the order in which they are installed and started, in the window as well as without one. */
export const CORE_MODULES: readonly CoreModule[] = [
  commandsModule,
  sketchingModule,
  modelingModule,
  directEditModule,
  constructionModule,
  canvasModule,
  makerModule,
  parametersModule,
  measureModule,
  displayModule,
  interopModule,
  templatesModule,
  printModule,
  printersModule,
  checksModule,
  assemblyModule,
  motionModule,
  explodeModule,
  sourcingModule,
  recognitionModule,
  reliefModule,
  agentApiModule,
  assistantModule,
  shellUiCoreModule,
];
