import { documentStore } from "#store/document/document-store.ts";

import { sketchSessionStore } from "../session/store.ts";

/** Another mode or a modelling tool takes over. Writing the sketch ends a running tool, which then goes on. */
export async function giveWay(): Promise<void> {
  const { activeTool } = documentStore.getState();
  await sketchSessionStore.getState().finish();
  const state = documentStore.getState();
  if (activeTool && !state.activeTool) state.resumeTool(activeTool);
}
