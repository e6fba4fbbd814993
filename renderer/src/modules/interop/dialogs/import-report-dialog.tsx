/*
 * Shows the report held in interopStore as a list of lines, inside a callout when its tone is
 * "error". OK and closing both dismiss it.
 */
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { useSelected } from "#store/use-selected.ts";

import { dismissReport } from "../imports/reports.ts";
import { interopStore } from "../interop-store.ts";

export function ImportReportDialog(): ReactNode {
  const report = useSelected(interopStore, (state) => state.report);
  if (!report) return null;
  // Each line is its own React key, so repeats have to go first: "a", "b", "a" is listed as "a",
  // "b".
  const list = (
    <ul className="kor-import-report">
      {[...new Set(report.lines)].map((line) => (
        <li key={line}>{line}</li>
      ))}
    </ul>
  );
  const ok = (
    <Button variant="primary" onClick={dismissReport}>
      OK
    </Button>
  );
  return (
    <ModalDialog open title={report.title} onClose={dismissReport} actions={ok}>
      {report.tone === "error" ? <Callout>{list}</Callout> : list}
    </ModalDialog>
  );
}
