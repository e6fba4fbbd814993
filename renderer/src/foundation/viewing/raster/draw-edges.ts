import { EDGE_COLOUR, mixColours, opaquePixel } from "./colours.ts";
import type { PixelGrid } from "./pixel-grid.ts";

/** A line wherever two faces meet in the picture, or a face and the background. Those away from cuts may be fainter. */
export function drawEdges({ width, height, colours, ids }: PixelGrid, awayFromCuts = EDGE_COLOUR): void {
  const edge = opaquePixel(EDGE_COLOUR);
  const faint = opaquePixel(awayFromCuts);
  const drawPixel = (at: number, isAtCut: boolean): void => {
    if (isAtCut || colours[at] !== edge) colours[at] = isAtCut ? edge : faint;
  };
  const draw = (at: number, neighbour: number): void => {
    const isAtCut = (((ids[at] ?? 0) | (ids[neighbour] ?? 0)) & 1) === 1;
    drawPixel(at, isAtCut);
    drawPixel(neighbour, isAtCut);
  };
  for (let row = 0; row < height; row += 1) {
    const last = (row + 1) * width - 1;
    const down = row + 1 < height ? width : 0;
    for (let at = row * width; at <= last; at += 1) {
      const id = ids[at] ?? 0;
      // The lowest bit doesn't tell faces apart.
      if (at < last && (id ^ (ids[at + 1] ?? 0)) > 1) draw(at, at + 1);
      if ((id ^ (ids[at + down] ?? 0)) > 1) draw(at, at + down);
    }
  }
}

/** Leaves only what is seen from behind, which is where a section opens a body; with the outlines of all else if asked. */
export function keepCutsOnly(
  grid: PixelGrid,
  backgroundPixel: number,
  [red, green, blue]: readonly [red: number, green: number, blue: number, alpha: number],
  outlinesBehind: boolean,
): void {
  const { colours, ids } = grid;
  for (let at = 0; at < ids.length; at += 1) {
    if (((ids[at] ?? 0) & 1) === 1) continue;
    colours[at] = backgroundPixel;
    if (!outlinesBehind) ids[at] = 0;
  }
  drawEdges(grid, mixColours([red / 255, green / 255, blue / 255], EDGE_COLOUR, 0.45));
}
