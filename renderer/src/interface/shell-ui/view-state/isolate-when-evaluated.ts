import { documentStore } from "#store/document/document-store.ts";

/** Bodies that no evaluation brings for so long are gone from the project. */
const PATIENCE_MS = 60_000;

let awaited: readonly string[] | null = null;
let stopWaiting = (): void => {};

/** Isolates those of the bodies that exist, as soon as an opened project is evaluated; null shows all bodies again. */
export function isolateWhenEvaluated(bodyIds: readonly string[] | null): void {
  stopWaiting();
  documentStore.getState().setIsolatedBodyIds(null);
  if (!bodyIds || isolate(bodyIds)) return;

  awaited = bodyIds;
  const deadline = Date.now() + PATIENCE_MS;
  const stop = documentStore.subscribe((state, before) => {
    const isOverruled = state.isolatedBodyIds !== before.isolatedBodyIds;
    if (isOverruled || Date.now() > deadline) stopWaiting();
    else if (state.evaluation !== before.evaluation && isolate(bodyIds)) stopWaiting();
  });
  stopWaiting = () => {
    stop();
    awaited = null;
  };
}

/** What is isolated now, or will be once the project is evaluated. */
export const isolatedBodies = (): readonly string[] | null => documentStore.getState().isolatedBodyIds ?? awaited;

function isolate(bodyIds: readonly string[]): boolean {
  const state = documentStore.getState();
  if (state.evaluationPending) return false;
  const wanted = new Set(bodyIds);
  const found = state.evaluation.bodies.map(({ id }) => id).filter((id) => wanted.has(id));
  if (found.length > 0) state.setIsolatedBodyIds(found);
  return found.length > 0;
}
