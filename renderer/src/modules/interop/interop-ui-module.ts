/*
 * Tells the user interface where the interop parts appear: dialogs in the overlay, the running job
 * among the notices, cards in the history, a button beside item rows and a preview in the
 * viewport. The stylesheet is imported for its effect alone and has to stay, though no name refers
 * to it.
 */
import FileBadge from "lucide-react/icons/file-badge";

import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { ImportJobStatus } from "./dialogs/import-job-status.tsx";
import { InteropOverlay } from "./dialogs/interop-overlay.tsx";
import { meshSolidPreview } from "./mesh-to-solid/preview.ts";
import { ImportStepCard } from "./source-and-licence/import-step-card.tsx";
import { SourceButton } from "./source-and-licence/source-button.tsx";

import "./dialogs/import-dialogs.css";

export const interopUiModule: UiModule = {
  id: "interop",
  panels: [
    { id: "interop", slot: "overlay", order: 300, component: InteropOverlay },
    { id: "interop.job", slot: "notices", order: 300, component: ImportJobStatus },
  ],
  historyCards: [{ kinds: ["meshSolid", "importStep"], component: ImportStepCard }],
  itemRowParts: [{ id: "interop.source", order: 100, place: "beside", component: SourceButton }],
  viewportOverlays: [meshSolidPreview],
  commandIcons: { "tools.provenance": FileBadge },
};
