/*
 * Registers the parameters panel and the test range overlay with the interface. Both use the same
 * isOpen, so the overlay depends on the parameters panel being open. Once installed, the module
 * closes the test range whenever another project is opened.
 */
import type { UiModule } from "#interface/ui-modules/ui-module.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { onOtherProject } from "#store/document/on-other-project.ts";

import { ParametersPanel } from "./panel/parameters-panel.tsx";
import { TestRangeOverlay } from "./test-range/test-range-island.tsx";
import { closeTestRange } from "./test-range/test-range-store.ts";

const isOpen = ({ panels }: DocumentState): boolean => panels.parameters;

export const parametersUiModule: UiModule = {
  id: "parameters",
  panels: [
    { id: "parameters", slot: "rightStack", order: 10, isOpen, component: ParametersPanel },
    { id: "parameters.testRange", slot: "overlay", order: 10, isOpen, component: TestRangeOverlay },
  ],
  install() {
    onOtherProject(closeTestRange);
  },
};
