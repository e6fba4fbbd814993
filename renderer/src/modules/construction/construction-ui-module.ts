/*
 * Adds the interface side of planes and axes: history cards, icons and the handling of clicks on
 * large meshes. Clicks, the running tool and agent requests share one `surveys` object, so a
 * finished survey serves them all.
 */
import { setMeshDatumPreparation } from "#interface/agent-api/features/mesh-datum-resolver.ts";
import { stepCard } from "#interface/history-cards/step-rows.tsx";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { axisRows, planeRows } from "./history-card.ts";
import { COMMAND_ICONS, FEATURE_ICONS } from "./icons.ts";
import { BackgroundSurveys } from "./mesh-datums/background-surveys.ts";

/**
 * A worker is created when a survey starts, not when this module loads.
 */
const surveys = new BackgroundSurveys(
  () => new Worker(new URL("./mesh-datums/survey.worker.ts", import.meta.url), { type: "module" }),
);

export const constructionUiModule: UiModule = {
  id: "construction",
  historyCards: [stepCard(["constructionPlane"], planeRows), stepCard(["constructionAxis"], axisRows)],
  viewportClicks: [
    { id: "construction.meshSurvey", order: 50, duringTool: true, click: (click) => surveys.holdClick(click) },
  ],
  featureIcons: FEATURE_ICONS,
  commandIcons: COMMAND_ICONS,
  install() {
    surveys.followTool();
    setMeshDatumPreparation((definition) => surveys.prepare(definition));
  },
};
