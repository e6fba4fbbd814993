/*
 * Shows the ranking of one body's orientations: a progress bar while it runs, its error, or the
 * candidates to preview and apply. The card keeps no state of its own; it draws the orient record
 * it is given, and its buttons call actions that replace that record in the print store.
 */
import X from "lucide-react/icons/x";
import { useEffect, useRef, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { ReadoutSection } from "#interface/kit/panels/readout-row.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { ProgressBar } from "#interface/kit/status/progress-bar.tsx";
import { bodyNameResolver } from "#store/checks/body-name-resolver.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { applyOrientation, closeOrient, previewOrientation } from "../../store/placing.ts";
import type { OrientState } from "../../store/print-store.ts";

import { formatPanelNumber } from "./panel-number.ts";

/**
 * The index of a row is what the store's actions expect, while rank is what the user reads and
 * serves as the key.
 */
export function AutoOrientCard({ orient }: { readonly orient: OrientState }): ReactNode {
  // Resolved from the current evaluation, so the title follows when the body gets another name
  // there.
  const name = useSelected(documentStore, ({ evaluation }) => bodyNameResolver(evaluation)(orient.bodyId));
  const card = useRef<HTMLElement>(null);
  // Reduced to a yes or no, because previewing replaces the orient record without changing its
  // status.
  const isDone = orient.status === "done";
  // Brings the card into view when the candidates arrive. With isDone as the only dependency,
  // stepping through previews doesn't scroll the panel, while a ranking that runs again and
  // finishes does. "nearest" doesn't move a card that is already in full view.
  useEffect(() => {
    if (isDone) card.current?.scrollIntoView({ block: "nearest" });
  }, [isDone]);
  // A click on the previewed row ends the preview. A double click therefore switches it twice
  // before applying, which does no harm, since applyOrientation takes the index of its row and
  // doesn't look at the preview. The first candidate has the primary button, and it is also the
  // one previewed when a ranking finishes.
  return (
    <section ref={card} aria-label="Auto orient">
      <ReadoutSection title={`Auto orient · ${name}`}>
        <IconButton icon={X} label="Close auto orient" tip="Close" data-lock-free="" onClick={closeOrient} />
      </ReadoutSection>
      {orient.status === "running" && (
        <div className={rightStackClasses.stack}>
          <ProgressBar indeterminate indeterminateLabel="Ranking…" ariaLabel="Ranking orientations" />
        </div>
      )}
      {orient.status === "error" && <Callout>{orient.error}</Callout>}
      {orient.status === "done" && (
        // No list box: its options could not have buttons beside them.
        <div role="group" aria-label="Orientation candidates">
          {orient.candidates.map(({ rank, label, overhangAreaMm2, heightMm }, index) => (
            <div key={rank} className={rightStackClasses.line}>
              <button
                type="button"
                className={rightStackClasses.row}
                aria-pressed={index === orient.preview}
                data-selected={index === orient.preview || undefined}
                onClick={() => previewOrientation(index === orient.preview ? null : index)}
                onDoubleClick={() => applyOrientation(index)}
              >
                <strong>{rank}</strong>
                <span className={rightStackClasses.rowLines}>
                  {label}
                  <small>
                    overhang {formatPanelNumber(overhangAreaMm2, 0)} mm² · height {formatPanelNumber(heightMm)} mm
                  </small>
                </span>
              </button>
              <Button
                size="small"
                variant={index === 0 ? "primary" : "secondary"}
                onClick={() => applyOrientation(index)}
              >
                Apply
              </Button>
            </div>
          ))}
        </div>
      )}
    </section>
  );
}
