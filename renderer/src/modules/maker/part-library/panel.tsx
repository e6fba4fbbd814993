/*
 * Shows a searchable list of library parts, grouped by section, from which a part can be inserted.
 * The search text lives in the panel and filters the entries on each render. Each row keeps its
 * own size, length and refusal message. Pressing Insert turns the row's choices into step
 * parameters and starts the feature tool with them; the text that comes back, if there is one,
 * appears under the row.
 */
import Search from "lucide-react/icons/search";
import X from "lucide-react/icons/x";
import { Fragment, useEffect, useState, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { blurAfterPointerClick } from "#interface/kit/focus.ts";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";

import { startFeatureTool } from "../generator/start-tool.ts";
import { makerStoreSlice } from "../maker-slice.ts";

import { LIBRARY_SECTIONS, searchLibrary, type PartLibraryEntry } from "./entries.ts";
import { libraryParams, screwLengthOptions, sizeOptionsOf, USUAL_SCREW_LENGTH } from "./library-parts.ts";

/**
 * Reads the store at the time of the click, so it needs no subscription or props.
 */
const close = (): void => makerStoreSlice.of(documentStore.getState()).setPartLibraryOpen(false);

export function PartLibraryPanel(): ReactNode {
  const [search, setSearch] = useState("");
  // Runs when the panel mounts, so that opening it shows its content even if it was folded before.
  // The empty dependency list lets the user fold it afterwards without a later render undoing
  // that.
  useEffect(() => setPanelCollapsed("partLibrary", false), []);
  // Sections without a match are left out below, heading included; the section order comes from
  // LIBRARY_SECTIONS, not from the search result.
  const found = searchLibrary(search);
  return (
    <DockPanel
      panelId="partLibrary"
      title="Part Library"
      data-roomy=""
      actions={<IconButton icon={X} label="Close Part Library" tip="Close" data-lock-free="" onClick={close} />}
    >
      <div className={rightStackClasses.bar}>
        <TextField
          icon={<Search size={14} />}
          aria-label="Search parts"
          placeholder="Search parts"
          value={search}
          onChange={({ currentTarget }) => setSearch(currentTarget.value)}
        />
      </div>
      <div className={rightStackClasses.body}>
        {LIBRARY_SECTIONS.filter((name) => found.some(({ section }) => section === name)).map((name) => (
          <Fragment key={name}>
            <h3 className={rightStackClasses.section}>{name}</h3>
            {found.map((entry) => entry.section === name && <LibraryRow key={entry.name} entry={entry} />)}
          </Fragment>
        ))}
        {found.length === 0 && <p className={rightStackClasses.empty}>No matches</p>}
      </div>
    </DockPanel>
  );
}

/**
 * An entry without a part has no size to choose, so its button sits beside the name and starts the
 * tool with empty parameters. A row that the search filters out is unmounted, so its chosen size
 * and length return to the usual ones when it comes back.
 */
function LibraryRow({ entry: { name, standard, kind, part } }: { readonly entry: PartLibraryEntry }): ReactNode {
  const [size, setSize] = useState(part?.usualSize ?? "");
  // Held as text because the Select works with string values; it becomes a number when the part is
  // inserted.
  const [length, setLength] = useState(String(USUAL_SCREW_LENGTH));
  // Undefined means that there is nothing to report, and no callout is drawn.
  const [reason, setReason] = useState<string>();
  // Built once and placed in one of two spots: on the name line without a part, or after the
  // selects with one.
  const insert = (
    <Button
      size="small"
      aria-label={`Insert ${name.toLowerCase()}`}
      onClick={(event) => {
        // Stores the result of each attempt, so an earlier warning goes away when the next start
        // returns undefined. The length is passed for a nut or a pocket too, as libraryParams
        // leaves it out there.
        setReason(
          startFeatureTool(documentStore.getState(), kind, part ? libraryParams(part, size, Number(length)) : {}),
        );
        // Enter is to finish the tool, not to start it again.
        blurAfterPointerClick(event);
      }}
    >
      Insert
    </Button>
  );
  return (
    <div className={rightStackClasses.stack} data-tight="">
      <div className={rightStackClasses.line}>
        <span className={rightStackClasses.rowName} title={standard}>
          {name}
        </span>
        {!part && insert}
      </div>
      {part && (
        <div className={rightStackClasses.line}>
          <Select
            aria-label={`${name} size`}
            options={sizeOptionsOf(part.part)}
            value={size}
            onChange={({ target }) => setSize(target.value)}
          />
          {part.part === "screw" && (
            <Select
              aria-label={`${name} length`}
              options={screwLengthOptions()}
              value={length}
              onChange={({ target }) => setLength(target.value)}
            />
          )}
          {insert}
        </div>
      )}
      {reason !== undefined && <Callout tone="warning">{reason}</Callout>}
    </div>
  );
}
