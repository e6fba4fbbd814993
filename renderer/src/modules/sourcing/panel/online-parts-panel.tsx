/*
 * Draws the dock panel for the online catalogue: a search form on top, and below it either the
 * details of the chosen part or the results with their paging. The words, the results and the
 * chosen part sit in onlinePartsStore, so they are still there when the panel is opened again.
 * Submitting and turning pages call the store's search, a click on a tile chooses a part, and the
 * panel follows the store's state. Whether it is open belongs to the sourcing slice of the
 * document store.
 */
import Search from "lucide-react/icons/search";
import X from "lucide-react/icons/x";
import { useEffect, type ReactNode } from "react";

import { CATALOGUE_DOMAIN } from "#interface/host/catalogue-addresses.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { PictureTile } from "#interface/kit/choices/picture-tile.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { cataloguePartSummary } from "../catalogue/parse-part.ts";
import { sourcingStoreSlice } from "../sourcing-slice.ts";

import { onlinePartsStore } from "./online-parts-store.ts";
import { PartDetails } from "./part-details.tsx";

/**
 * Nothing here stops a search or a download; with the panel shut, insert reports a failure as a
 * notice instead.
 */
const close = (): void => sourcingStoreSlice.of(documentStore.getState()).setOnlinePartsOpen(false);

export function OnlinePartsPanel(): ReactNode {
  const { query, status, chosen, setQuery, search } = useSelected(onlinePartsStore, (state) => state);
  // Each mount unfolds the panel, in case it was left folded. The empty dependency list lets the
  // user fold it afterwards without it springing open at the next render.
  useEffect(() => setPanelCollapsed("onlineParts", false), []);
  return (
    <DockPanel
      panelId="onlineParts"
      title="Online Parts"
      data-roomy=""
      actions={<IconButton icon={X} label="Close Online Parts" tip="Close" data-lock-free="" onClick={close} />}
    >
      <form
        className={rightStackClasses.bar}
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault();
          // Without a page this looks for the typed words from page 1 and aborts a search that
          // still runs. The promise can be dropped, because search turns a failed request into
          // status and message.
          void search();
        }}
      >
        <TextField
          icon={<Search size={14} />}
          aria-label={`Search ${CATALOGUE_DOMAIN}`}
          placeholder="608zz, M3 12, SG90 servo…"
          value={query}
          onChange={({ currentTarget }) => setQuery(currentTarget.value)}
        />
        <Tooltip content={`Searches the ${CATALOGUE_DOMAIN} online catalogue`} contents>
          <Button type="submit" size="small" loading={status === "searching"} loadingLabel="Searching" restarts>
            Search
          </Button>
        </Tooltip>
      </form>
      {chosen ? <PartDetails part={chosen} /> : <SearchResults />}
    </DockPanel>
  );
}

/**
 * Message, tiles and paging are shown independently of each other: after a failed search the
 * former result stays listed under the callout, and its page buttons go on with the words that
 * found it.
 */
function SearchResults(): ReactNode {
  const { status, message, result, choose, search } = useSelected(onlinePartsStore, (state) => state);
  // Locks both page buttons, since result still holds the former page: a second click on “Next” at
  // page 2 would only ask for page 3 again.
  const isSearching = status === "searching";
  // Only a failure gets a callout; under “idle” or “done” the message is a plain line, such as
  // when nothing matched.
  const hasFailed = status === "offline" || status === "error";
  // An empty page 3 has no list but keeps its paging bar, so the user can go back.
  return (
    <>
      {/* Another page is read from its top. */}
      <div key={result?.items[0]?.id} className={rightStackClasses.body}>
        {message !== null &&
          (hasFailed ? <Callout>{message}</Callout> : <p className={rightStackClasses.empty}>{message}</p>)}
        {result && result.items.length > 0 && (
          <div role="list" aria-label="Online parts found">
            {result.items.map((part) => (
              <div key={part.id} role="listitem">
                <PictureTile
                  aria-label={`${part.name}: details and licence`}
                  picture={part.pngUrl}
                  name={part.name}
                  detail={cataloguePartSummary(part) || part.id}
                  warning={part.licenceKnown ? undefined : "Licence unknown"}
                  onClick={() => choose(part)}
                />
              </div>
            ))}
          </div>
        )}
      </div>
      {result && (result.page > 1 || result.hasNextPage) && (
        <div className={rightStackClasses.bar} data-tight="">
          <Button
            variant="quiet"
            size="small"
            disabled={isSearching || result.page <= 1}
            onClick={() => void search(result.page - 1)}
          >
            Previous
          </Button>
          <span className="ov-spacer" />
          <span className="ov-hint">{`Page ${result.page} · ${result.total} parts`}</span>
          <span className="ov-spacer" />
          <Button
            variant="quiet"
            size="small"
            disabled={isSearching || !result.hasNextPage}
            onClick={() => void search(result.page + 1)}
          >
            Next
          </Button>
        </div>
      )}
    </>
  );
}
