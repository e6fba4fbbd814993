import type { ReactNode } from "react";

import { regionLocked, regionVisible } from "#store/commands/chrome-regions.ts";
import type { ChromeRegion, UiState } from "#store/commands/ui-state.ts";

interface ZoneProps {
  readonly region: ChromeRegion;
  readonly ui: UiState;
  readonly children?: ReactNode;
}

/** Shows its children in the states that have the region, and locks them where an agent does. It takes no room. */
export function Zone({ region, ui, children }: ZoneProps): ReactNode {
  if (!regionVisible(region, ui)) return null;
  const isLocked = regionLocked(region, ui);
  return (
    <div className="kor-zone" inert={isLocked} data-locked-zone={isLocked ? region : undefined}>
      {children}
    </div>
  );
}
