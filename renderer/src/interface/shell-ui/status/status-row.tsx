/*
 * Lays out the status bar and the agent chip in one row and publishes the row's height as a CSS
 * variable, so that styles elsewhere can make room for it.
 */
import { useRef, type ReactNode } from "react";

import { usePublishedMeasure } from "#interface/kit/panels/published-measure.ts";
import { regionVisible } from "#store/commands/chrome-regions.ts";
import type { UiState } from "#store/commands/ui-state.ts";

import { AgentAccessChip } from "./agent-access-chip.tsx";
import { StatusBar } from "./status-bar.tsx";

import "./status-row.css";

/** Between the bottom clusters, or above them. */
export function StatusRow({ ui }: { readonly ui: UiState }): ReactNode {
  const row = useRef<HTMLDivElement>(null);
  usePublishedMeasure(row, "--kor-status-row-h", "height");
  // On the home screen the row stays mounted but takes neither focus nor clicks.
  return (
    <div ref={row} className="kor-status-row" data-chrome="status-row" inert={ui.state === "home"}>
      <StatusBar withSelection={regionVisible("status", ui)} />
      <AgentAccessChip />
    </div>
  );
}
