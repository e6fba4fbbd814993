import type { ChromeRegion, UiState, UiStateName } from "./ui-state.ts";

/** The states in which a region is shown at all; none is on the Home screen. */
const CHROME_REGION_STATES: Readonly<Record<ChromeRegion, readonly UiStateName[]>> = {
  app: ["idle", "selection", "tool", "mode", "agent"],
  card: ["tool", "mode"],
  view: ["idle", "selection", "tool", "mode", "agent"],
  tools: ["idle", "selection", "tool", "mode", "agent"],
  aside: ["mode"],
  history: ["idle", "selection", "tool", "mode", "agent"],
  panels: ["idle", "selection", "tool", "mode", "agent"],
  modes: ["idle", "selection", "mode", "agent"],
  status: ["selection", "agent"],
  dock: ["idle", "selection", "tool", "mode", "agent"],
  project: ["idle", "selection", "mode", "agent"],
};

/** They stay in sight while an agent works, but take no input. */
const AGENT_LOCKED_REGIONS: ReadonlySet<ChromeRegion> = new Set(["app", "tools", "history", "project"] as const);

export const regionVisible = (region: ChromeRegion, { state, hidden }: UiState): boolean =>
  CHROME_REGION_STATES[region].includes(state) && !hidden.has(region);

export const regionLocked = (region: ChromeRegion, { state }: UiState): boolean =>
  state === "agent" && AGENT_LOCKED_REGIONS.has(region);

/** "group": the commands of the group that is open; "roots": the groups themselves. */
export type ToolColumnContent = "none" | "tool" | "mode" | "group" | "selection" | "roots";

/** `drill` is the group that the user opened, or "more" for the rest of what fits the selection. */
export function toolColumnContent(uiState: UiState, drill: string | null): ToolColumnContent {
  if (!regionVisible("tools", uiState)) return "none";
  switch (uiState.state) {
    case "tool":
    case "mode":
      return uiState.state;
    case "selection":
      return drill === "more" ? "group" : "selection";
    case "idle":
      return drill === null ? "roots" : "group";
    case "agent":
    case "home":
      return "roots";
  }
}
