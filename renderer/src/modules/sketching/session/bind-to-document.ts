/*
 * Ties the sketch session to the document by a probe and two store subscriptions. A change in the
 * session updates the document's history delegate, publishes the step as unsaved work and starts
 * the search for regions. A change in the document either discards the session or publishes the
 * step again.
 */
import { rememberFoundRegions } from "#foundation/model/profiles/following/region-memory/region-memory.ts";
import { openSketchStore } from "#interface/project-file/open-sketch.ts";
import type { HistoryDelegate } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setSketchSessionProbe } from "#store/document/sketch-session-probe.ts";

import { finishedStep } from "./finished-step.ts";
import { findRegions, foundRegionsStore } from "./found-regions.ts";
import type { SketchSession } from "./sketch-session.ts";
import { currentSketchSession, sketchSessionStore } from "./store.ts";

function canStep(test: (session: SketchSession) => boolean): boolean {
  const session = currentSketchSession();
  return session !== null && test(session);
}

const ownHistory: HistoryDelegate = {
  undo: () => sketchSessionStore.getState().undo(),
  redo: () => sketchSessionStore.getState().redo(),
  // The edit being solved may still become a step, so Undo counts as possible even with an empty
  // past.
  canUndo: () => canStep(({ past, solving }) => past.length > 0 || solving),
  canRedo: () => canStep(({ future, undosWaiting }) => future.length + undosWaiting > 0),
};

/** What undo and redo depend on. */
const STEPPING = ["past", "future", "solving", "undosWaiting"] as const;

/** Save and the recovery copy take the open sketch from here. */
function publishUnsavedWork(): void {
  const session = currentSketchSession();
  const step = session && finishedStep(session, documentStore.getState().features, rememberFoundRegions);
  // Set only when the step differs by identity, so that subscribers aren't called for nothing.
  // Without a session the step is null.
  if (step !== openSketchStore.getState().step) openSketchStore.setState({ step });
}

async function followRegions(session: SketchSession | null): Promise<void> {
  const sketch = session?.sketch ?? null;
  // The search is awaited, and meanwhile the sketch may be replaced or closed. Without this test
  // an old sketch would be stored as the one whose regions were found.
  const isOpen = (): boolean => (currentSketchSession()?.sketch ?? null) === sketch;
  const wasSlow = session !== null && (await findRegions(session, isOpen));
  if (!isOpen()) return;
  foundRegionsStore.setState({ sketch });
  // The step was published before the search began, so after a slow one it is built again.
  if (wasSlow) publishUnsavedWork();
}

/** While a sketch is open it answers Undo and Redo and counts as unsaved work; it ends with its step or its project. */
export function bindSessionToDocument(): void {
  setSketchSessionProbe(() => currentSketchSession() !== null, {
    finish: () => void sketchSessionStore.getState().finish(),
    whenSolved: () => sketchSessionStore.getState().whenIdle(),
  });

  sketchSessionStore.subscribe(({ session }, previous) => {
    // Without a session the fields are undefined, so opening and closing count as changes too;
    // closing passes null as the delegate.
    const isSteppingAsBefore = STEPPING.every((field) => session?.[field] === previous.session?.[field]);
    if (!isSteppingAsBefore) documentStore.getState().setHistoryDelegate(session && ownHistory);
    // A selection or a drag preview leaves the sketch the same object and needs no new step.
    if (session?.sketch === previous.session?.sketch) return;
    publishUnsavedWork();
    void followRegions(session);
  });

  documentStore.subscribe(({ features, documentGeneration }, previous) => {
    const session = currentSketchSession();
    const isOtherProject = documentGeneration !== previous.documentGeneration;
    if (!session || (features === previous.features && !isOtherProject)) return;
    // A new sketch has no feature in the document yet, so its absence there doesn't mean it was
    // deleted.
    const isDeleted = !session.isNew && !features.some(({ id }) => id === session.featureId);
    if (isOtherProject || isDeleted) sketchSessionStore.getState().discard();
    else publishUnsavedWork();
  });
}
