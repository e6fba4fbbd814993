/*
 * Hands the lines, segments and signs of each marker to a line brush twice, first wide in white,
 * then narrower in the marker's colour.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { opaquePixel } from "./colours.ts";
import { markerSigns } from "./marker-signs.ts";
import type { RenderMarker } from "./software-render-input.ts";
import type { LineBrush, LineStyle } from "./stamp-lines.ts";

/** Draws each marker on a white halo, so that it stands out from any colour; `scale` is the grid's pixels for one of the picture. */
export function drawMarkers(brush: LineBrush, markers: readonly RenderMarker[], scale: number): void {
  for (const marker of markers) {
    // The white must come first, or it would cover the colour. At a scale of 2 the widths are 12
    // and 6, which leaves 3 grid pixels of white on either side.
    const passes: readonly LineStyle[] = [
      { pixel: opaquePixel([1, 1, 1]), width: Math.max(5, 6 * scale), depthTest: false },
      { pixel: opaquePixel(marker.color), width: Math.max(3, 3 * scale), depthTest: false },
    ];
    for (const style of passes) drawMarker(brush, marker, style, scale);
  }
}

function drawMarker(brush: LineBrush, marker: RenderMarker, style: LineStyle, scale: number): void {
  for (const line of marker.lines ?? []) brush.drawSegments(line, style);
  for (const segment of marker.segments ?? []) brush.drawSegment(segment, style);
  for (const [point, strokes] of markerSigns(marker)) {
    const place = brush.place(point);
    // Without a place for its point only this sign is left out.
    if (!place) continue;
    // Strokes are offsets in the picture's pixels, so a sign keeps its size at any distance.
    const at = ([x, y]: Vec2) => [place[0] + scale * x, place[1] + scale * y, 0] as const;
    for (const [from, to] of strokes) brush.drawLine(at(from), at(to), style);
  }
}
