/*
 * Adds one panel to the notices slot, which shows the status of relief jobs.
 */
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { ReliefJobStatus } from "./ui/relief-job-status.tsx";

export const reliefUiModule: UiModule = {
  id: "relief",
  panels: [{ id: "relief.job", slot: "notices", order: 310, component: ReliefJobStatus }],
};
