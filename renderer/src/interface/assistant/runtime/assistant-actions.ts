/*
 * Gathers what the interface may ask of the assistant into one object. Most entries are handed on
 * from the modules that do the work; those written out here mainly change `assistantStore`
 * directly. Attached references pass through `mergeReferences`, so new ones join those already
 * there.
 */
import { respondApproval } from "./approvals.ts";
import { assistantRuntime } from "./assistant-runtime.ts";
import type { AssistantActions } from "./assistant-state.ts";
import { assistantStore } from "./assistant-store.ts";
import { deleteSession, newSession, renameSession, selectSession } from "./conversation-actions.ts";
import { respondPick } from "./picks/picks.ts";
import { writePreferredProvider } from "./preferred-provider.ts";
import { chooseModel, loadCatalog, refresh, selectProvider, setEffort, setModel } from "./provider-actions.ts";
import { mergeReferences, selectionReferences } from "./references.ts";
import { keepReview, scrubReview, undoTurn } from "./review-actions.ts";
import { continueTurn, removeQueued, send, sendQueued } from "./turns/send-message.ts";
import { interrupt, stop } from "./turns/stop-turn.ts";

const { getState, setState } = assistantStore;

export const assistantActions: AssistantActions = {
  openSettings: (tab = "general") => setState({ settings: tab }),
  closeSettings: () => setState({ settings: null }),
  setPreferredProvider(preferredProvider) {
    // Written down as well as shown, because `assistantStore` reads the preference back when it is
    // created.
    writePreferredProvider(preferredProvider);
    setState({ preferredProvider });
  },
  respondPick,
  setOpen(open) {
    setState({ open });
    // Opening the chat looks for agents only if none were found yet and no search is running, so
    // reopening it doesn't start a second one.
    const { available, discoveries, discovering } = getState();
    if (open && available && discoveries.length === 0 && !discovering) void refresh();
  },
  refresh,
  selectProvider,
  chooseModel,
  newSession,
  selectSession,
  renameSession,
  deleteSession,
  send,
  removeQueued,
  sendQueued,
  stop,
  keepReview,
  undoTurn,
  scrubReview,
  setModel,
  setEffort,
  loadCatalog,
  interrupt,
  continueTurn,
  respondApproval,
  addSelection() {
    // The store is null until the runtime has been given one; until then nothing is added.
    const document = assistantRuntime.store?.getState();
    if (!document) return;
    const added = selectionReferences(document.selection, document);
    setState(({ references }) => ({ references: mergeReferences(references, added) }));
  },
  // Filters into a new array, and an unknown key leaves the same references in place.
  removeReference: (key) =>
    setState(({ references }) => ({ references: references.filter((reference) => reference.key !== key) })),
};
