/*
 * Explains the overlay's colours beside the limits in force. The swatches take their colours from
 * the overlay's own table and their numbers from the current settings, so a changed limit shows
 * here without a new analysis.
 */
import type { ReactNode } from "react";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

import { buildVolumeSize, type PrintSettings } from "../../settings/print-settings.ts";
import { OVERLAY_COLOURS } from "../overlay/overlay-colours.ts";

import { formatPanelNumber } from "./panel-number.ts";

/**
 * Turns colour parts from 0 to 1 into CSS bytes: [1, 0.5, 0] becomes "rgba(255, 128, 0, 1)".
 */
const css = (colour: Vec3, alpha = 1): string =>
  `rgba(${colour.map((part) => Math.round(255 * part)).join(", ")}, ${alpha})`;

/**
 * Takes a whole CSS background rather than a colour, since the overhang swatch is a gradient.
 */
const Key = ({ background, children }: { readonly background: string; readonly children: ReactNode }): ReactNode => (
  <span>
    <i style={{ background }} />
    {children}
  </span>
);

export function PrintLegend({
  settings,
  isOrienting,
}: {
  readonly settings: PrintSettings;
  readonly isOrienting: boolean;
}): ReactNode {
  const { overhangAtLimit, overhangFlat, thinWall, clearance, overlap, buildVolume, preview } = OVERLAY_COLOURS;
  // Without a volume there is no entry for it; a size of 220, 220 and 250 reads "220×220×250".
  const volume = buildVolumeSize(settings);
  return (
    <div role="group" aria-label="Legend" className={rightStackClasses.swatches}>
      <Key background={`linear-gradient(to right, ${css(overhangAtLimit)}, ${css(overhangFlat)})`}>
        Overhang {formatPanelNumber(settings.overhangAngleDeg, 0)}°→90°
      </Key>
      <Key background={css(thinWall)}>Wall &lt; {formatPanelNumber(settings.minWallMm, 2)} mm</Key>
      {settings.checkClearance && (
        <>
          <Key background={css(clearance)}>Gap &lt; {formatPanelNumber(settings.minClearanceMm, 2)} mm</Key>
          <Key background={css(overlap)}>Overlap</Key>
        </>
      )}
      {volume && <Key background={css(buildVolume, 0.5)}>Build volume {volume.join("×")}</Key>}
      {isOrienting && <Key background={css(preview, 0.6)}>Orientation preview</Key>}
    </div>
  );
}
