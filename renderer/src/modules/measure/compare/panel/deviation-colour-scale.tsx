/*
 * Draws the key to the heat map as a gradient from missing to excess, using the same
 * deviationColour as the map so that the two agree.
 */
import type { ReactNode } from "react";

import { formatLength } from "#foundation/basics/text/display-units.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

import { deviationColour } from "../heat/deviation-colour.ts";

interface DeviationColourScaleProps {
  readonly tolerance: number;
  readonly range: number;
}

/**
 * In millimetres; just enough to get the colour beyond the tolerance.
 */
const JUST_BEYOND = 1e-9;

export function DeviationColourScale({ tolerance, range }: DeviationColourScaleProps): ReactNode {
  const unit = useLengthUnit();
  // Paired stops at one position make a hard edge. With tolerance 0.2 and range 0.4 they lie at 0,
  // 25, 25, 75, 75 and 100 %.
  const stops = [-range, -tolerance - JUST_BEYOND, -tolerance, tolerance, tolerance + JUST_BEYOND, range].map((at) => {
    const channels = deviationColour(at, tolerance, range).map((channel) => Math.round(255 * channel));
    return `rgb(${channels.join(", ")}) ${((100 * (at + range)) / (2 * range)).toFixed(1)}%`;
  });
  const end = formatLength(range, unit);
  return (
    <div role="group" aria-label="Deviation colour scale" className={rightStackClasses.legend}>
      <div style={{ background: `linear-gradient(to right, ${stops.join(", ")})` }} />
      <span>
        −{end}
        <br />
        Missing
      </span>
      <span>±{formatLength(tolerance, unit)}</span>
      <span>
        +{end}
        <br />
        Excess
      </span>
    </div>
  );
}
