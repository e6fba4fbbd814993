import type { ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import type { UiState } from "#store/commands/ui-state.ts";

export const TOOLS_COLUMN_GROUPS = [
  { id: "sketch", label: "Sketch" },
  { id: "add", label: "Add" },
  { id: "construct", label: "Construct" },
  { id: "transform", label: "Transform" },
  { id: "tools", label: "Tools" },
] as const;

/** The list that is open in the tools column: a group, or the rest of what fits the selection. */
export type Drill = (typeof TOOLS_COLUMN_GROUPS)[number]["id"] | "more";

export interface ColumnProps {
  readonly ui: UiState;
  readonly layout: ChromeLayout;
  readonly onDrill: (drill: Drill | null) => void;
}
