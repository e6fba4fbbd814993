/*
 * Lists the findings of a print report, less those that are ignored or of a hidden kind, which go
 * to the list of suppressed ones below. Rows act through the store: a click focuses a finding, and
 * the two buttons ignore it or hide its kind. Both change what visibleFindings lets through, so
 * the row leaves the list without the report being made again.
 */
import BellOff from "lucide-react/icons/bell-off";
import CircleX from "lucide-react/icons/circle-x";
import EyeOff from "lucide-react/icons/eye-off";
import Info from "lucide-react/icons/info";
import TriangleAlert from "lucide-react/icons/triangle-alert";
import { useState, type ReactNode } from "react";

import { formatCount } from "#foundation/basics/text/count-text.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { FindingRow } from "#interface/kit/status/finding-row.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { printFindingLabels, visibleFindings, type PrintFinding } from "../../analysis/print-finding.ts";
import type { PrintReport } from "../../analysis/print-report.ts";
import { focusFinding, ignoreFinding, setFindingKindHidden } from "../../store/finding-actions.ts";
import { printStore } from "../../store/print-store.ts";

import { SuppressedFindingsList } from "./suppressed-findings-list.tsx";
import { UncheckedMeshes } from "./unchecked-meshes.tsx";

/**
 * Keeps a report with very many findings from filling the panel with rows at once.
 */
const FINDINGS_PAGE_SIZE = 60;

/**
 * Has an entry for each severity a finding can have, as the row spreads the one it looks up.
 */
const SEVERITY_LOOKS = {
  error: { icon: CircleX, tone: "error" },
  warning: { icon: TriangleAlert, tone: "warning" },
  info: { icon: Info, tone: "muted" },
} as const;

function PrintFindingRow({ finding }: { readonly finding: PrintFinding }): ReactNode {
  const { id, kind, severity, message, bodyName, otherBodyName } = finding;
  // The comparison is selected, not the id, so the value stays the same for rows that neither gain
  // nor lose the focus.
  const isFocused = useSelected(printStore, ({ focusedFindingId }) => focusedFindingId === id);
  // Just the wording differs for an overlap, which may be meant, as with parts that are to be
  // joined; the action is the same for both.
  const ignore = kind === "overlap" ? "Mark as intended" : "Ignore here";
  return (
    <FindingRow
      {...SEVERITY_LOOKS[severity]}
      label={message}
      message={otherBodyName === undefined ? bodyName : `${bodyName} ↔ ${otherBodyName}`}
      pressed={isFocused}
      onClick={() => focusFinding(finding)}
    >
      <IconButton
        className={rightStackClasses.rowAction}
        icon={EyeOff}
        label={`${ignore}: ${message}`}
        tip={ignore}
        onClick={() => ignoreFinding(id)}
      />
      <IconButton
        className={rightStackClasses.rowAction}
        icon={BellOff}
        label={`Don’t show ${printFindingLabels[kind]} findings`}
        tip="Don’t show this type"
        onClick={() => setFindingKindHidden(kind, true)}
      />
    </FindingRow>
  );
}

export function FindingsSection({ report }: { readonly report: PrintReport | null }): ReactNode {
  const ignored = useSelected(printStore, (state) => state.ignored);
  const hiddenKinds = useSelected(preferencesStore, ({ hiddenPrintFindings }) => hiddenPrintFindings);
  // Reference meshes that are shown but not analysed; those that are hidden need no mention.
  const meshes = useSelected(documentStore, ({ referenceMeshes }) => referenceMeshes).filter(({ hidden }) => !hidden);
  // Remembers the report, not a yes or no, so the next report starts with the short list again
  // without any reset.
  const [listedWhole, setListedWhole] = useState<PrintReport | null>(null);
  const findings = report?.findings ?? [];
  const visible = visibleFindings(findings, ignored, hiddenKinds);
  // With 75 visible findings, 60 are listed and the button offers 15 more; clicking it stores this
  // report and the whole list appears.
  const listed = listedWhole === report ? visible : visible.slice(0, FINDINGS_PAGE_SIZE);
  // A report without bodies while reference meshes are in view has checked nothing the user sees,
  // so "No issues" must not appear then. With no such meshes, an empty report does count.
  const wasAnalysed = report !== null && (report.bodies.length > 0 || meshes.length === 0);
  // Added up over all bodies for the tooltip; a dash stands in until there is a report.
  const samples = report ? formatCount(report.bodies.reduce((sum, { thinWall }) => sum + thinWall.samples, 0)) : "—";
  return (
    <section aria-label="Findings">
      <Tooltip
        contents
        content={`Build direction +Z. Walls are measured by rays from sample points along the inward normal (${samples} samples); thin features between samples can be missed. Mass assumes a solid part.`}
      >
        <h2 className={rightStackClasses.section}>Findings</h2>
      </Tooltip>
      <UncheckedMeshes meshes={meshes} />
      {wasAnalysed && visible.length === 0 && (
        <p className={rightStackClasses.empty}>{findings.length === 0 ? "No issues" : "All findings hidden"}</p>
      )}
      {listed.map((finding) => (
        <PrintFindingRow key={finding.id} finding={finding} />
      ))}
      {listed.length < visible.length && (
        <Button size="small" variant="quiet" onClick={() => setListedWhole(report)}>
          Show {visible.length - listed.length} more
        </Button>
      )}
      <SuppressedFindingsList findings={findings} ignored={ignored} hiddenKinds={hiddenKinds} />
    </section>
  );
}
