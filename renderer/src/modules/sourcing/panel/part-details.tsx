/*
 * Shows one catalogue part in full, with its picture, attributes and provenance, and a button that
 * inserts it. The part comes in as a prop, while progress, error and actions come from
 * onlinePartsStore; the back button chooses null, which brings the results back. The selection in
 * the document store decides only the wording of the button and its tip, because insert reads the
 * selection again for itself.
 */
import ArrowLeft from "lucide-react/icons/arrow-left";
import ExternalLink from "lucide-react/icons/external-link";
import TriangleAlert from "lucide-react/icons/triangle-alert";
import type { ReactNode } from "react";

import { CATALOGUE_DOMAIN } from "#interface/host/catalogue-addresses.ts";
import { getHost } from "#interface/host/get-host.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { OnlinePicture } from "#interface/kit/online-picture.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { CataloguePart } from "../catalogue/parse-part.ts";

import { onlinePartsStore, selectedPlacementFace } from "./online-parts-store.ts";

/**
 * Puts the first eight attributes in one line: a bore of 8 and a sealed of true give “bore 8 ·
 * sealed yes”. Without attributes the text is empty, and PartDetails leaves the line out.
 */
const partAttributesSummary = ({ attributes }: CataloguePart): string =>
  Object.entries(attributes)
    .slice(0, 8)
    .map(([name, value]) => `${name} ${value === true ? "yes" : value === false ? "no" : value}`)
    .join(" · ");

const SourceLink = ({ url }: { readonly url: string }): ReactNode => (
  <a
    href={url}
    target="_blank"
    rel="noreferrer"
    onClick={(event) => {
      // The link is held back only when the host reports that it took the address; otherwise the
      // page would open twice. A host without openWebPage leaves the click to the browser, which
      // opens a new tab.
      if (getHost().openWebPage?.(url)) event.preventDefault();
    }}
  >
    {url.replace("https://", "")} <ExternalLink size={12} />
  </a>
);

export function PartDetails({ part }: { readonly part: CataloguePart }): ReactNode {
  const { id, name, description, pngUrl, pageUrl, sha256, licence, licenceKnown } = part;
  // There is one inserting flag for the whole store: another part opened during a download shows
  // “Downloading” too, and insert ignores a click on it.
  const { inserting, insertError, choose, insert } = useSelected(onlinePartsStore, (state) => state);
  // Follows the selection while the details are open. A flat face or two picked faces count as no
  // hole, so the button then says “Insert”.
  const hasHole = useSelected(documentStore, (state) => selectedPlacementFace(state) !== null);
  const attributes = partAttributesSummary(part);
  // Gaps in the record stay visible among the facts: without a page the source is the catalogue's
  // domain, unlinked, and an unknown licence keeps its text but gets a warning sign.
  return (
    <>
      <div className={rightStackClasses.body}>
        <div className={rightStackClasses.stack} data-part-id={id}>
          <div>
            <Button variant="quiet" size="small" icon={<ArrowLeft size={14} />} onClick={() => choose(null)}>
              Results
            </Button>
          </div>
          <OnlinePicture className={rightStackClasses.picture} src={pngUrl} alt={name} />
          <b>{name}</b>
          {description !== null && <span>{description}</span>}
          {attributes !== "" && <span className="ov-hint">{attributes}</span>}
          <dl className={rightStackClasses.facts} aria-label="Provenance">
            <dt>Licence</dt>
            <dd data-state-tone={licenceKnown ? undefined : "warning"}>
              {!licenceKnown && <TriangleAlert size={12} />} {licence}
            </dd>
            <dt>Source</dt>
            <dd>{pageUrl === null ? CATALOGUE_DOMAIN : <SourceLink url={pageUrl} />}</dd>
            <dt>Catalogue id</dt>
            <dd>
              <code>{id}</code>
            </dd>
            <dt>SHA-256</dt>
            <dd>{sha256 === null ? "not stated" : `${sha256.slice(0, 16)}… (checked on download)`}</dd>
          </dl>
        </div>
      </div>
      {/* These stay in sight, however long the facts are. */}
      {insertError !== null && (
        <div className={rightStackClasses.bar} data-tight="">
          <Callout>{insertError}</Callout>
        </div>
      )}
      <div className={rightStackClasses.bar}>
        <Tooltip
          content={hasHole ? "Goes into the selected hole, on its axis" : "Select a round hole first to insert into it"}
          contents
        >
          <Button
            variant="primary"
            size="small"
            loading={inserting}
            loadingLabel="Downloading"
            onClick={() => void insert()}
          >
            {hasHole ? "Insert into hole" : "Insert"}
          </Button>
        </Tooltip>
      </div>
    </>
  );
}
