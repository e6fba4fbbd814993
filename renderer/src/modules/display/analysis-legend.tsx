/*
 * Draws the legend for the zebra and curvature display modes. The curvature legend takes the
 * diagonal of the shown bounds, gets a radius range from it, and samples the view's own colour
 * function at a few stops, so bar and model share one scale. Both legends use the same frame with
 * a tooltip on the title.
 */
import type { ReactNode } from "react";

import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { formatLength } from "#foundation/basics/text/display-units.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { documentStore } from "#store/document/document-store.ts";
import { shownBounds } from "#store/document/shown-bounds.ts";
import { useSelected } from "#store/use-selected.ts";
import { curvatureColour, curvatureRange } from "#view/render/curvature-colours.ts";
import type { CurvatureRange } from "#view/render/frame.ts";

/** From the tightest hollow over a flat surface to the tightest bulge. */
const STOPS = [-1, -0.5, 0, 0.5, 1];

/**
 * Radii are spaced by ratio: with min 1 and max 100, a stop of 0.5 gives radius 10 and a stop of 1
 * gives 1. The sign makes negative stops concave, and stop 0 gives curvature 0, the flat colour.
 */
function colourAt(stop: number, range: CurvatureRange): string {
  const radius = range.max * (range.min / range.max) ** Math.abs(stop);
  const parts = curvatureColour(Math.sign(stop) / radius, range).map((part) => Math.round(255 * part));
  return `rgb(${parts.join(" ")})`;
}

/** What the colours and stripes on the model mean. */
export function AnalysisLegend(): ReactNode {
  const mode = useSelected(documentStore, ({ viewState }) => viewState.displayMode);
  if (mode === "zebra") {
    return <Legend title="Zebra stripes" tip="Continuous stripes across an edge: smooth. Kinks or jumps: a crease." />;
  }
  // Other modes yield false, which React renders as nothing.
  return mode === "curvature" && <CurvatureLegend />;
}

function CurvatureLegend(): ReactNode {
  const size = useSelected(documentStore, (state) => {
    const box = shownBounds(state);
    // With no bounds to measure, a size of 100 keeps the range defined.
    return box ? vecDistance(box.min, box.max) : 100;
  });
  const unit = useLengthUnit();
  const range = curvatureRange(size);
  const [min, max] = [formatLength(range.min, unit), formatLength(range.max, unit)];
  // CSS spreads colours without positions evenly, here at 0, 25, 50, 75 and 100 %, which fits only
  // while STOPS is evenly spaced too.
  const colours = STOPS.map((stop) => colourAt(stop, range)).join(", ");
  return (
    <Legend title="Curvature map" tip={`Radius ${min} – ${max}, estimated from the display mesh.`}>
      <div className={rightStackClasses.legend}>
        <div style={{ background: `linear-gradient(to right, ${colours})` }} />
        <span>Concave R ≤ {min}</span>
        <span>Flat</span>
        <span>Convex R ≤ {min}</span>
      </div>
    </Legend>
  );
}

interface LegendProps {
  readonly title: string;
  readonly tip: string;
  readonly children?: ReactNode;
}

/**
 * The explanation sits in the title's tooltip; zebra passes no children and shows the title alone.
 */
const Legend = ({ title, tip, children }: LegendProps): ReactNode => (
  <div className="ov-surface" data-chrome="legend" role="note" aria-label={`${title} legend`}>
    <Tooltip content={tip} side="top" contents>
      <strong>{title}</strong>
    </Tooltip>
    {children}
  </div>
);
