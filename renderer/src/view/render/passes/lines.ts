/*
 * Draws a range of a batch's segments as lines whose width is given in pixels, with six vertices
 * for each segment. The program in use finds the segments by index in the bound floats, not in
 * vertex inputs.
 */
import { DEFAULT_LINE_BIAS, type LineBatch, type RenderFrame } from "../frame.ts";
import { ON_SURFACES, OVER_EVERYTHING, type DrawState } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { IDENTITY } from "../graphics/vertex-feed.ts";

import { isClipped } from "./view.ts";

const BEHIND_SURFACES: DrawState = { ...ON_SURFACES, depth: "behind" };

export function drawLines(graphics: Graphics, frame: RenderFrame, batch: LineBatch): void {
  const { programs, states, vertices, floats } = graphics;
  const { pxScale = 1 } = frame;
  // An incomplete segment at the end is dropped: 30 numbers make 5 plain segments or 2 of a
  // silhouette.
  const segmentCount = Math.floor(batch.segments.length / (batch.silhouette ? 12 : 6));
  const first = batch.first ?? 0;
  // Of 5 segments, a first of 3 without a count leaves 2; a first beyond the end leaves nothing to
  // draw.
  const count = Math.min(batch.count ?? Infinity, segmentCount - first);
  if (count <= 0) return;

  if (batch.hiddenOnly) states.use(BEHIND_SURFACES);
  else states.use(batch.depthTest ? ON_SURFACES : OVER_EVERYTHING);
  const program = batch.silhouette ? programs.silhouette : programs.line;
  program.use();
  program.flag("uClipEnabled", isClipped(frame, batch));
  program.number("uWidthPx", batch.widthPx * pxScale);
  program.number("uDepthBias", batch.depthTest || batch.hiddenOnly ? (frame.depth?.lineBias ?? DEFAULT_LINE_BIAS) : 0);
  program.colour("uColor", batch.color);
  program.number("uDashPx", (batch.dashPx ?? 0) * pxScale);
  program.matrix("uModel", batch.model ?? IDENTITY);
  program.integer("uStart", floats.bind(batch.segments, 0));
  program.integer("uFirst", first);
  // The last segment of the whole batch, not of the range that is drawn.
  program.integer("uLast", segmentCount - 1);
  vertices.drawVertices(6 * count);
}
