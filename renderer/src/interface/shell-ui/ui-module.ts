import type { UiModule } from "../ui-modules/ui-module.ts";

/** The workbench's own panels and view extensions; installed after all other modules. */
export const shellUiModule: UiModule = {
  id: "shell-ui",
};
