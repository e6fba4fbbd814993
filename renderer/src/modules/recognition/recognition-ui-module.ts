/*
 * Connects recognition to the window: a panel and a card that are open as long as a session
 * exists, highlights in the viewport, the history card and icon of replaceBody steps, and the icon
 * of the command. What is open follows from the recognition slice alone, so ending the session
 * there closes both.
 */
import ReplaceAll from "lucide-react/icons/replace-all";
import ScanSearch from "lucide-react/icons/scan-search";

import { stepCard } from "#interface/history-cards/step-rows.tsx";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { onOtherProject } from "#store/document/on-other-project.ts";

import { recognitionSlice } from "./recognition-slice.ts";
import { recognitionHighlights } from "./ui/highlights.ts";
import { RecognitionCardSlot } from "./ui/recognize-features-card.tsx";
import { RecognizedFeaturesPanel } from "./ui/recognized-features-panel.tsx";
import { replaceBodyRows } from "./ui/replace-body-rows.ts";

const isOpen = (state: DocumentState): boolean => recognitionSlice.of(state).recognition !== null;

export const recognitionUiModule: UiModule = {
  id: "recognition",
  panels: [
    { id: "recognition.panel", slot: "rightStack", order: 25, isOpen, component: RecognizedFeaturesPanel },
    { id: "recognition.card", slot: "overlay", order: 25, isOpen, component: RecognitionCardSlot },
  ],
  viewportOverlays: [recognitionHighlights],
  historyCards: [stepCard(["replaceBody"], replaceBodyRows)],
  featureIcons: { replaceBody: ReplaceAll },
  commandIcons: { "tools.recognizeFeatures": ScanSearch },
  // A session refers to a body and features of the project it began in, so it ends with that
  // project, and a run still going is aborted.
  install() {
    onOtherProject(() => recognitionSlice.of(documentStore.getState()).closeRecognition());
  },
};
