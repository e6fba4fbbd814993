import { shellUiModule } from "#interface/shell-ui/ui-module.ts";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";
import { assemblyUiModule } from "#modules/assembly/assembly-ui-module.ts";
import { assistantUiModule } from "#modules/assistant/assistant-ui-module.ts";
import { canvasUiModule } from "#modules/canvas/canvas-ui-module.ts";
import { checksUiModule } from "#modules/checks/checks-ui-module.ts";
import { constructionUiModule } from "#modules/construction/construction-ui-module.ts";
import { directEditUiModule } from "#modules/direct-edit/direct-edit-ui-module.ts";
import { displayUiModule } from "#modules/display/display-ui-module.ts";
import { explodeUiModule } from "#modules/explode/explode-ui-module.ts";
import { interopUiModule } from "#modules/interop/interop-ui-module.ts";
import { makerUiModule } from "#modules/maker/maker-ui-module.ts";
import { measureUiModule } from "#modules/measure/measure-ui-module.ts";
import { modelingUiModule } from "#modules/modeling/modeling-ui-module.ts";
import { motionUiModule } from "#modules/motion/motion-ui-module.ts";
import { parametersUiModule } from "#modules/parameters/parameters-ui-module.ts";
import { printUiModule } from "#modules/print/print-ui-module.ts";
import { printersUiModule } from "#modules/printers/printers-ui-module.ts";
import { recognitionUiModule } from "#modules/recognition/recognition-ui-module.ts";
import { reliefUiModule } from "#modules/relief/relief-ui-module.ts";
import { sketchingUiModule } from "#modules/sketching/sketching-ui-module.ts";
import { onlinePartsUiModule } from "#modules/sourcing/sourcing-ui-module.ts";

/** In the order in which they are installed. */
export const UI_MODULES: readonly UiModule[] = [
  sketchingUiModule,
  modelingUiModule,
  directEditUiModule,
  constructionUiModule,
  canvasUiModule,
  makerUiModule,
  parametersUiModule,
  printUiModule,
  printersUiModule,
  checksUiModule,
  assemblyUiModule,
  motionUiModule,
  explodeUiModule,
  onlinePartsUiModule,
  recognitionUiModule,
  reliefUiModule,
  measureUiModule,
  displayUiModule,
  interopUiModule,
  assistantUiModule,
  shellUiModule,
];
