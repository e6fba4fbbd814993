/*
 * Lets the user choose bodies, format and resolution for an STL export, shows the expected
 * triangle count and file size, and saves. StlExportDialog holds format and resolution and mounts
 * OpenDialog only while the print store says it is open, so the body scope starts afresh with each
 * opening. When scope, resolution, model or selection changes, useEstimate counts again, and
 * Preview turns the result into text. Export stays disabled until a count with at least one entry
 * has arrived.
 */
import { Fragment, useEffect, useState, type ReactNode } from "react";

import { formatCount } from "#foundation/basics/text/count-text.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { type MeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import { estimateStlSize } from "#foundation/formats/stl/stl-size.ts";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { ExportDialogFrame } from "#interface/model-export/export-dialog-frame.tsx";
import {
  countExportTriangles,
  exportStlFile,
  type StlExportRequest,
  type StlExportScope,
} from "#interface/model-export/export-stl-file.ts";
import { notifyExported } from "#interface/model-export/notify-exported.ts";
import { resolutionOptions } from "#interface/model-export/resolution-options.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { printStore, setStlDialogOpen } from "../store/print-store.ts";

/**
 * Quick changes in a row restart this wait, so three clicks within 100 ms lead to one count, not
 * three.
 */
const COUNT_DELAY_MS = 150;
const MEBIBYTE = 1024 * 1024;

const FORMATS: readonly SelectOption<StlExportRequest["format"]>[] = [
  { value: "binary", label: "Binary (smaller)" },
  { value: "ascii", label: "ASCII (text)" },
];
const RESOLUTIONS = resolutionOptions("As displayed");

/**
 * Without a selected body the "selected" choice stays listed but disabled, with the reason as its
 * description. Spreading false adds no keys.
 */
const scopes = (hasSelected: boolean): readonly SelectOption<StlExportScope>[] => [
  { value: "all", label: "All bodies, one file" },
  { value: "visible", label: "Visible bodies, one file" },
  {
    value: "selected",
    label: "Selected bodies, one file",
    ...(!hasSelected && { disabled: true, description: "Select bodies first." }),
  },
  { value: "each", label: "Each body as its own file" },
];

/**
 * Units step by 1024: 512000 bytes give "500 KB" and 1572864 give "1.5 MB". Just below the limit
 * it still says "1024 KB".
 */
const formatFileSize = (bytes: number): string =>
  bytes < MEBIBYTE ? `${(bytes / 1024).toFixed(0)} KB` : `${(bytes / MEBIBYTE).toFixed(1)} MB`;

/** A text tells why counting failed. */
type Estimate = Awaited<ReturnType<typeof countExportTriangles>> | string;

/** Null while it counts. */
function useEstimate(scope: StlExportScope, resolution: MeshResolution): Estimate | null {
  // The count isn't passed the evaluation or the selection. Both are read here so that a change to
  // either starts a new one.
  const evaluation = useSelected(documentStore, (state) => state.evaluation);
  const selection = useSelected(documentStore, (state) => state.selection);
  const [last, setLast] = useState<{ readonly inputs: readonly unknown[]; readonly estimate: Estimate } | null>(null);
  useEffect(() => {
    const controller = new AbortController();
    const { signal } = controller;
    const count = async (): Promise<void> => {
      const { kernel } = printStore.getState();
      // A rejection becomes its error text, so a failed count ends as an estimate of type string.
      // That includes the rejection an abort may cause, which the next line drops.
      const estimate = await countExportTriangles({ scope, resolution }, kernel, signal).catch(errorText);
      // The inputs are stored with the result, so that a render can tell whether the result still
      // belongs to what is chosen now.
      if (!signal.aborted) setLast({ inputs: [scope, resolution, evaluation, selection], estimate });
    };
    const timer = setTimeout(() => void count(), COUNT_DELAY_MS);
    // Stops both stages: the timer if counting hasn't begun, the count itself through the signal
    // if it has.
    return () => {
      controller.abort();
      clearTimeout(timer);
    };
  }, [scope, resolution, evaluation, selection]);
  // Compares by identity. In the render right after a change the old result is still in the state,
  // but it no longer matches and null is returned, so export is disabled at once and not only when
  // the effect runs.
  return last && [scope, resolution, evaluation, selection].every((input, at) => input === last.inputs[at])
    ? last.estimate
    : null;
}

function Preview({
  estimate,
  request,
}: {
  readonly estimate: Estimate | null;
  readonly request: StlExportRequest;
}): ReactNode {
  if (estimate === null) return <p className="ov-hint">Counting triangles…</p>;
  if (typeof estimate === "string") return <Callout tone="warning">{estimate}</Callout>;
  // Entries of 12 and 20 triangles give a total of 32. The size also depends on the number of
  // entries.
  const total = estimate.reduce((sum, { triangles }) => sum + triangles, 0);
  const size = formatFileSize(estimateStlSize(total, request.format, estimate.length));
  // Only the "each" scope with more than one entry mentions files, such as " in 2 files".
  const files = request.scope === "each" && estimate.length > 1 ? ` in ${estimate.length} files` : "";
  return (
    <>
      <p className="ov-hint">{`${formatCount(total)} triangles · ≈${size}${files}`}</p>
      {estimate.length > 1 && (
        <dl className={rightStackClasses.facts}>
          {estimate.map(({ id, name, triangles }) => (
            <Fragment key={id}>
              <dt>{name}</dt>
              <dd>{formatCount(triangles)}</dd>
            </Fragment>
          ))}
        </dl>
      )}
    </>
  );
}

type Kept = Omit<StlExportRequest, "scope">;

function OpenDialog({ kept, keep }: { readonly kept: Kept; readonly keep: (kept: Kept) => void }): ReactNode {
  // Faces or other selected things don't count, only an entry of kind "body".
  const hasSelected = useSelected(documentStore, ({ selection }) => selection.some(({ kind }) => kind === "body"));
  // The initial value is used on mount only. Selecting or deselecting bodies while the dialog is
  // open doesn't move the choice.
  const [scope, setScope] = useState<StlExportScope>(hasSelected ? "selected" : "all");
  const request = { ...kept, scope };
  const estimate = useEstimate(scope, kept.resolution);
  // Tells the frame whether something was exported. With 0 files there is no notice and the answer
  // is false.
  const save = async (signal: AbortSignal): Promise<boolean> => {
    const files = await exportStlFile(request, printStore.getState().kernel, signal);
    if (files > 0) notifyExported(files === 1 ? "STL exported." : `${files} STL files exported.`);
    return files > 0;
  };
  return (
    <ExportDialogFrame
      title="Export STL"
      disabled={estimate === null || typeof estimate === "string" || estimate.length === 0}
      onExport={save}
      onClose={() => setStlDialogOpen(false)}
    >
      <ChoiceRow
        label="Bodies"
        name="Bodies to export"
        options={scopes(hasSelected)}
        value={scope}
        onChange={setScope}
      />
      <ChoiceRow
        label="Format"
        name="STL format"
        options={FORMATS}
        value={kept.format}
        onChange={(format) => keep({ ...kept, format })}
      />
      <ChoiceRow
        label="Resolution"
        name="Mesh resolution"
        options={RESOLUTIONS}
        value={kept.resolution}
        onChange={(resolution) => keep({ ...kept, resolution })}
      />
      <div aria-live="polite">
        <Preview estimate={estimate} request={request} />
      </div>
    </ExportDialogFrame>
  );
}

/** Format and resolution stay from one opening to the next. */
export function StlExportDialog(): ReactNode {
  const isOpen = useSelected(printStore, ({ stlDialogOpen }) => stlDialogOpen);
  // Lives here and not in OpenDialog, whose state is lost on closing.
  const [kept, keep] = useState<Kept>({ format: "binary", resolution: "current" });
  return isOpen && <OpenDialog kept={kept} keep={keep} />;
}
