import Axis from "lucide-react/icons/axis-3d";
import Plane from "lucide-react/icons/square-dashed";

import { setMeshDatumPreparation } from "#interface/agent-api/features/mesh-datum-resolver.ts";
import { stepCard } from "#interface/history-cards/step-rows.tsx";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { axisRows, planeRows } from "./card.ts";
import { axisCommands, planeCommands } from "./commands.ts";
import { BackgroundSurveys } from "./mesh-datums/background-surveys.ts";

const surveys = new BackgroundSurveys(
  () => new Worker(new URL("./mesh-datums/survey.worker.ts", import.meta.url), { type: "module" }),
);

export const constructionUiModule: UiModule = {
  id: "construction",
  historyCards: [stepCard(["constructionPlane"], planeRows), stepCard(["constructionAxis"], axisRows)],
  viewportClicks: [
    { id: "construction.meshSurvey", order: 50, duringTool: true, click: (click) => surveys.holdClick(click) },
  ],
  featureIcons: { constructionPlane: Plane, constructionAxis: Axis },
  commandIcons: Object.fromEntries([
    ...planeCommands.map(({ id }) => [id, Plane] as const),
    ...axisCommands.map(({ id }) => [id, Axis] as const),
  ]),
  install() {
    surveys.followTool();
    setMeshDatumPreparation((definition) => surveys.prepare(definition));
  },
};
