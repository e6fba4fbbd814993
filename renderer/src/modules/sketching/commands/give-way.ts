import { documentStore } from "#store/document/document-store.ts";
import { isFeatureTool } from "#store/tools/active-tool.ts";

import { sketchSessionStore } from "../session/store.ts";

/** Another mode or a modelling tool takes over. Writing the sketch ends a running tool, so its draft is begun again. */
export async function giveWay(): Promise<void> {
  const { activeTool } = documentStore.getState();
  await sketchSessionStore.getState().finish();
  const state = documentStore.getState();
  if (activeTool && isFeatureTool(activeTool) && !state.activeTool) state.beginFeatureTool(activeTool.draft);
}
