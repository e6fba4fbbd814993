import { vecMidpoint, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { opaquePixel } from "./colours.ts";
import type { RenderMarker } from "./software-render-input.ts";
import type { LineBrush, LineStyle } from "./stamp-lines.ts";

const CROSS = 5;
const RING = 12;
const RING_SIDES = 32;

/** Draws each marker on a white halo, so that it stands out from any colour; `scale` is the grid's pixels for one of the picture. */
export function drawMarkers(brush: LineBrush, markers: readonly RenderMarker[], scale: number): void {
  for (const marker of markers) {
    const passes: readonly LineStyle[] = [
      { pixel: opaquePixel([1, 1, 1]), width: Math.max(5, 6 * scale), depthTest: false },
      { pixel: opaquePixel(marker.color), width: Math.max(3, 3 * scale), depthTest: false },
    ];
    for (const style of passes) drawMarker(brush, marker, style, scale);
  }
}

function drawMarker(
  brush: LineBrush,
  { lines = [], segments = [], points = [] }: RenderMarker,
  style: LineStyle,
  scale: number,
): void {
  for (const line of lines) brush.drawSegments(line, style);
  for (const [a, b] of segments) {
    brush.drawSegment([a, b], style);
    drawCross(brush, a, style, scale);
    drawCross(brush, b, style, scale);
    drawRing(brush, vecMidpoint(a, b), style, scale);
  }
  for (const point of points) {
    drawRing(brush, point, style, scale);
    drawCross(brush, point, style, scale);
  }
}

function drawCross(brush: LineBrush, point: Vec3, style: LineStyle, scale: number): void {
  const place = brush.place(point);
  if (!place) return;
  const [x, y] = place;
  const arm = CROSS * scale;
  brush.drawLine([x - arm, y - arm, 0], [x + arm, y + arm, 0], style);
  brush.drawLine([x - arm, y + arm, 0], [x + arm, y - arm, 0], style);
}

function drawRing(brush: LineBrush, point: Vec3, style: LineStyle, scale: number): void {
  const place = brush.place(point);
  if (!place) return;
  const at = (side: number) => {
    const angle = (2 * Math.PI * side) / RING_SIDES;
    return [place[0] + RING * scale * Math.cos(angle), place[1] + RING * scale * Math.sin(angle), 0] as const;
  };
  for (let side = 0; side < RING_SIDES; side += 1) brush.drawLine(at(side), at(side + 1), style);
}
