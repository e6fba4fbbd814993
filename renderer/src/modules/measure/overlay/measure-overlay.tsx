/*
 * Draws the measurements over the viewport: lines and square point marks in an SVG, with labels as
 * HTML on top. Measurements are projected to pixels by measureOverlayItems, then each label gets a
 * place that is clear of the panels. Everything is worked out anew on each render, from the host's
 * element as it is at that moment.
 */
import type { ReactNode } from "react";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import { panelObstacleBoxes } from "#interface/viewport/labels/panel-obstacles.ts";
import { useLayoutChangeTick } from "#interface/viewport/use-layout-change-tick.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { useMeasurements } from "../panel/use-measurements.ts";

import { measureOverlayItems, segmentLabelPoint, type OverlayItem } from "./overlay-items.ts";

import "./measure-overlay.css";

interface MeasureOverlayProps {
  readonly host: ViewportHost;
}

export function MeasureOverlay({ host }: MeasureOverlayProps): ReactNode {
  // While Measure is off the graphics aren't mounted at all, so none of their hooks run.
  return useSelected(documentStore, (state) => state.viewState.measureEnabled) && <MeasurementGraphics host={host} />;
}

function MeasurementGraphics({ host }: MeasureOverlayProps): ReactNode {
  const { element } = host;
  const items = measureOverlayItems(useMeasurements(), {
    project: (point) => host.project(point),
    unit: useLengthUnit(),
  });
  // Has to stay above the early return, since React needs the same hooks in the same order on
  // every render, with or without items.
  useLayoutChangeTick(element, items.length > 0);
  if (items.length === 0) return null;

  const obstacles = panelObstacleBoxes(element);
  const area = { width: element.clientWidth, height: element.clientHeight };
  // Two anchors make a line, whose label may find no free place and give null. A single anchor is
  // itself the place, with no look at the obstacles.
  const labelPoint = ({ anchors: [a, b] }: OverlayItem): Vec2 | null | undefined =>
    a && b ? segmentLabelPoint(a, b, obstacles, area) : a;
  return (
    <div className="kor-measure-graphics" role="group" aria-label="Measurement graphics">
      <svg aria-hidden>
        {items.map(({ id, anchors, preview }) => (
          <g key={id} data-preview={preview || undefined}>
            <polyline points={anchors.join(" ")} />
            <path d={anchors.map(([x, y]) => `M${x - 3} ${y - 3}h6v6h-6z`).join("")} />
          </g>
        ))}
      </svg>
      {items.map((item) => {
        // Without a text or a free place only the label is left out; the line and its marks are
        // still drawn.
        const place = item.label === "" ? null : labelPoint(item);
        return (
          place && (
            <span key={item.id} className="kor-value" style={{ left: place[0], top: place[1] }}>
              {item.label}
            </span>
          )
        );
      })}
    </div>
  );
}
