/*
 * Shows one slice: its summary, the facts from the G-code, and warnings if the presets differ or
 * the model has changed since. The dialog and the docked card share it, so both say the same of a
 * slice.
 */
import type { ReactNode } from "react";

import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { isSliceStale, type LastSlice } from "../slice-store.ts";
import { presetMismatches, sliceFactsLine, sliceSummaryLine } from "../slice-texts.ts";

import "./printers.css";

export function SliceSummaryCard({ last }: { readonly last: LastSlice }): ReactNode {
  const isStale = useSelected(documentStore, (state) => isSliceStale(last, state));
  // Compared with the choice kept in the slice, so picking other presets afterwards causes no
  // warning.
  const mismatches = presetMismatches(last.summary, last.choice);
  return (
    <div role="status" aria-label="Slice result" className="kor-slice-summary">
      <strong>{sliceSummaryLine(last.summary)}</strong>
      <p className="ov-hint">{sliceFactsLine(last.summary)}</p>
      {mismatches.length > 0 ? (
        <Callout tone="warning">{`G-code differs: ${mismatches.join(", ")}.`}</Callout>
      ) : (
        <p className="ov-hint">G-code matches the chosen presets.</p>
      )}
      {isStale && <Callout tone="warning">Model changed: slice again.</Callout>}
    </div>
  );
}
