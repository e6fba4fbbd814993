/*
 * Finds what can be labelled among the faces or bodies on the pixel grid, and where. Each grid
 * pixel is first translated from the face drawn there to the number of an item, from which the
 * areas and the depths inside them are gathered. The search for a place runs later, when
 * placeLabels calls findPlace with its own test, so the grid's arrays must stay unchanged until
 * then.
 */
import { faceOfSurface } from "../raster/pixel-grid.ts";

import type { AnnotatedItem } from "./anchor.ts";
import type { LabelCandidate } from "./place-labels.ts";
import type { SeenSurfaces } from "./seen-surfaces.ts";

/** Fewer pixels of the grid are too small to tell what is meant. */
const LEAST_PIXELS = 24;

interface Area {
  count: number;
  columnSum: number;
  rowSum: number;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** The faces or bodies that are seen, each with the places that lie deepest inside what is seen of it. */
export function surfaceCandidates(seen: SeenSurfaces, kind: "faces" | "bodies"): readonly LabelCandidate[] {
  const { grid, bodies, starts, cutOnly, pixelArea, toPicture } = seen;
  const { width, height } = grid;
  const named = new Map<number, Omit<AnnotatedItem, "visible">>();
  const items = new Int32Array(width * height);
  // An item goes by the number of its face or, for bodies, of the body's first face. What isn't
  // filled in stays 0 and gets no label: reference meshes, and the cuts when faces are asked for.
  const itemOfFace = new Int32Array(starts.at(-1) ?? 1);
  for (const [index, { id: bodyId, faces }] of bodies.entries()) {
    const start = starts[index] ?? 0;
    const cut = (starts[index + 1] ?? 0) - 1;
    if (kind === "bodies") {
      // With starts of 1 and 8, the faces are 1 to 6 and the cut is 7: all seven count as item 1,
      // or the cut alone where nothing else is shown.
      itemOfFace.fill(start, cutOnly ? cut : start, cut + 1);
      named.set(start, { kind: "body", bodyId });
    } else if (!cutOnly) {
      for (const [face, { key }] of faces.entries()) {
        itemOfFace[start + face] = start + face;
        named.set(start + face, { kind: "face", bodyId, key });
      }
    }
  }

  const areas = new Map<number, Area>();
  for (let at = 0; at < items.length; at += 1) {
    const item = itemOfFace[faceOfSurface(grid.ids[at] ?? 0)] ?? 0;
    items[at] = item;
    if (item > 0) growArea(areas, item, at % width, Math.floor(at / width));
  }
  const depths = depthsInside(items, width, height);

  return [...areas].flatMap(([number, area]) => {
    const item = named.get(number);
    if (!item || area.count < LEAST_PIXELS) return [];
    const findPlace: LabelCandidate["findPlace"] = (fits) => {
      const [middleX, middleY] = [area.columnSum / area.count, area.rowSum / area.count];
      let best: ReturnType<typeof toPicture> | null = null;
      let [deepest, closest] = [0, Infinity];
      for (let row = area.top; row <= area.bottom; row += 1) {
        for (let column = area.left; column <= area.right; column += 1) {
          const at = row * width + column;
          const depth = depths[at] ?? 0;
          // The bounds of an area can hold pixels of other items too.
          if (items[at] !== number || depth < deepest) continue;
          // A narrow strip is as deep at its ends as in its middle.
          const distance = Math.hypot(column - middleX, row - middleY);
          if (depth === deepest && distance >= closest) continue;
          const place = toPicture(column, row);
          // The depth to beat rises only with a place that fits, so a deeper one that is taken
          // doesn't rule out the shallower ones.
          if (fits(place)) [best, deepest, closest] = [place, depth, distance];
        }
      }
      return best;
    };
    // For a picture of 640 by 480 a grid pixel stands for about 2.32 pixels, so the least area of
    // 24 counts as 56.
    return [{ item: { ...item, visible: Math.round(area.count * pixelArea) }, findPlace }];
  });
}

function growArea(areas: Map<number, Area>, item: number, column: number, row: number): void {
  const area = areas.get(item);
  if (!area) {
    areas.set(item, { count: 1, columnSum: column, rowSum: row, left: column, right: column, top: row, bottom: row });
    return;
  }
  area.count += 1;
  area.columnSum += column;
  area.rowSum += row;
  area.left = Math.min(area.left, column);
  area.right = Math.max(area.right, column);
  // Needs no comparison, as the pixels come row by row from the top.
  area.bottom = row;
}

/** How many steps across and down each pixel is away from the next one of another item; the border counts as one. */
function depthsInside(items: Int32Array, width: number, height: number): Int32Array {
  const depths = new Int32Array(items.length);
  const depthAt = (item: number, column: number, row: number): number => {
    if (column < 0 || row < 0 || column >= width || row >= height) return 0;
    const at = row * width + column;
    return items[at] === item ? (depths[at] ?? 0) : 0;
  };
  // The first pass knows the way to the edge above and to the left, the second adds below and
  // right. Each must run in its own direction, because it builds on neighbours that are already
  // done. A square of 3 by 3 ends up with 2 in its middle and 1 around it.
  for (let at = 0; at < items.length; at += 1) {
    const [column, row, item] = [at % width, Math.floor(at / width), items[at] ?? 0];
    depths[at] = 1 + Math.min(depthAt(item, column, row - 1), depthAt(item, column - 1, row));
  }
  for (let at = items.length - 1; at >= 0; at -= 1) {
    const [column, row, item] = [at % width, Math.floor(at / width), items[at] ?? 0];
    const after = 1 + Math.min(depthAt(item, column, row + 1), depthAt(item, column + 1, row));
    depths[at] = Math.min(depths[at] ?? 0, after);
  }
  return depths;
}
