/*
 * Keeps the state of the online search and brings the chosen part into the document. A search
 * replaces the one before it and remembers the words behind the listed result; an insert downloads
 * the part, lets the sourcing slice add it, and starts the move command if it did not go into a
 * hole. Both can end long after the user has moved on, so after waiting they check whether their
 * outcome still concerns what is shown.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { CATALOGUE_DOMAIN } from "#interface/host/catalogue-addresses.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import type { DocumentFields } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { onOtherProject } from "#store/document/on-other-project.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";
import { notify } from "#store/notices.ts";
import { createStore } from "#store/observable.ts";
import { TOOL_IS_ACTIVE } from "#store/tools/active-tool.ts";

import { CatalogueError } from "../catalogue/catalogue-error.ts";
import { downloadPartStep } from "../catalogue/download.ts";
import type { CataloguePart } from "../catalogue/parse-part.ts";
import { NOTHING_TO_SEARCH, searchCatalogue, type CatalogueSearchResult } from "../catalogue/search.ts";
import { holeAxisOfFace, type PickedFace } from "../place-in-hole.ts";
import { sourcingStoreSlice } from "../sourcing-slice.ts";

interface OnlinePartsState {
  readonly query: string;
  readonly status: "idle" | "searching" | "done" | "offline" | "error";
  readonly message: string | null;
  readonly result: CatalogueSearchResult | null;
  readonly chosen: CataloguePart | null;
  readonly inserting: boolean;
  readonly insertError: string | null;
  readonly setQuery: (query: string) => void;
  /** Without a page it looks for what is typed; with one it goes on with what was looked for. */
  readonly search: (page?: number) => Promise<void>;
  readonly choose: (part: CataloguePart | null) => void;
  readonly insert: () => Promise<void>;
}

/** The selection, if it is one round face. */
export function selectedPlacementFace({ selection: [item, another], evaluation }: DocumentFields): PickedFace | null {
  // With two faces picked it would be unclear which hole is meant, so that counts as none.
  return item?.kind === "face" && !another && holeAxisOfFace(evaluation, item) ? item : null;
}

/** Outlives the panel. */
export const onlinePartsStore = createStore<OnlinePartsState>((set, get) => {
  let running: AbortController | undefined;
  /** What the result was found by. */
  let words = "";
  return {
    query: "",
    status: "idle",
    message: null,
    result: null,
    chosen: null,
    inserting: false,
    insertError: null,
    setQuery: (query) => set({ query }),
    choose: (chosen) => set({ chosen, insertError: null }),
    async search(page) {
      // Comes before the test for empty words: otherwise a late answer could fill the list that
      // was just emptied.
      running?.abort();
      // With “bearing” listed and “servo” typed, search(2) asks for page 2 of “bearing”.
      const sought = page === undefined ? get().query.trim() : words;
      if (sought === "") return set({ status: "idle", message: NOTHING_TO_SEARCH, result: null, chosen: null });
      const { signal } = (running = new AbortController());
      set({ status: "searching", message: null, chosen: null });
      try {
        const result = await searchCatalogue({ q: sought, page: page ?? 1 }, signal);
        // A newer search owns the state by now; this answer must not overwrite it.
        if (signal.aborted) return;
        const message = result.items.length > 0 ? null : `No part matched “${sought}”. Try an alias or fewer words.`;
        // Changes only together with result, so after a failed search the page buttons still fit
        // the list.
        words = sought;
        set({ status: "done", result, message });
      } catch (error) {
        if (signal.aborted) return;
        if (error instanceof CatalogueError && error.reason === "offline") {
          // Leaves result out, so the last list stays below the message.
          set({ status: "offline", message: `Needs internet: ${CATALOGUE_DOMAIN} could not be reached.` });
        } else set({ status: "error", message: errorText(error) });
      }
    },
    async insert() {
      const { chosen, inserting } = get();
      // The flag is set before the first await, so a second click cannot start a second download.
      if (!chosen || inserting) return;
      if (documentStore.getState().activeTool || isSketchSessionOpen()) return set({ insertError: TOOL_IS_ACTIVE });
      set({ inserting: true, insertError: null });
      // Called when an error arrives, not now: by then the user may have chosen another part or
      // closed the panel.
      const isShown = (): boolean =>
        get().chosen === chosen && sourcingStoreSlice.of(documentStore.getState()).onlinePartsOpen;
      try {
        // Goes back to the results only if this part is still open; one chosen meanwhile stays.
        if ((await insertPart(chosen)) && get().chosen === chosen) set({ chosen: null });
      } catch (error) {
        // During a long download the user looks at other parts.
        if (isShown()) set({ insertError: errorText(error) });
        else notify(errorText(error), "warning");
      } finally {
        set({ inserting: false });
      }
    },
  };
});

/** False when another project was opened meanwhile, which ends the download. */
async function insertPart(part: CataloguePart): Promise<boolean> {
  // Taken before the download, so the part goes into the hole that was selected at the click, even
  // if the selection changes meanwhile.
  const before = documentStore.getState();
  const left = new AbortController();
  const stop = onOtherProject(() => left.abort());
  let isPlaced: boolean;
  try {
    const download = await downloadPartStep(part, left.signal);
    // The project can change just as the download completes; then nothing may be added.
    left.signal.throwIfAborted();
    isPlaced = await sourcingStoreSlice.of(before).addCataloguePart(download, selectedPlacementFace(before));
  } catch (error) {
    // Asks the signal and not the error, since any failure after the project was left is of no
    // interest.
    if (left.signal.aborted) return false;
    throw error;
  } finally {
    stop();
  }
  const licence = part.licenceKnown
    ? `licence ${part.licence}`
    : "licence unknown: for personal use, check before sharing";
  notify(`Inserted “${part.name}”${isPlaced ? " into the hole" : ""} — ${licence}.`);
  if (!isPlaced) runCommandIfEnabled("transform.moveRotate");
  return true;
}
