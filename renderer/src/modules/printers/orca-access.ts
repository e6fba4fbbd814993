/*
 * Asks the host at each call whether it can slice with OrcaSlicer, and gives either the access to
 * it or a sentence that says why there is none.
 */
import { getHost } from "#interface/host/get-host.ts";
import type { OrcaAccess } from "#interface/host/slicer-bridge.ts";

export const currentOrcaAccess = (): OrcaAccess | null => getHost().slicers?.orca ?? null;

export function slicingUnavailableReason(): string | null {
  const { slicers } = getHost();
  if (slicers) return slicers.orca ? null : "This desktop build cannot slice with OrcaSlicer.";
  return "Slicing needs the desktop app: a browser cannot start OrcaSlicer. Open in Slicer downloads the 3MF for your slicer instead.";
}
