import { roundTo } from "#foundation/basics/math/round-to.ts";

import { drawSurfaces } from "../raster/draw-surfaces.ts";
import { gridCamera } from "../raster/grid-camera.ts";
import { PixelGrid } from "../raster/pixel-grid.ts";
import { meshBounds } from "../raster/render-software.ts";

import type { AnnotationAnchor, AnnotationKind } from "./anchor.ts";
import { edgeCandidates } from "./edge-candidates.ts";
import { placeLabels } from "./place-labels.ts";
import type { AnnotatedPicture, SeenSurfaces } from "./seen-surfaces.ts";
import { surfaceCandidates } from "./surface-candidates.ts";

/** The longer side of the grid on which everything is looked for. */
const GRID_SIZE = 420;

/** Numbered places for what is seen best in the picture, the largest first. */
export function annotationAnchors(
  picture: AnnotatedPicture,
  kind: AnnotationKind,
  limit: number,
): readonly AnnotationAnchor[] {
  const { width, height, bodies, others, pose, clip } = picture;
  const scale = Math.min(1, GRID_SIZE / Math.max(width, height));
  const grid = new PixelGrid();
  grid.clear(Math.max(8, Math.round(width * scale)), Math.max(8, Math.round(height * scale)), 0);
  const drawn = [...bodies, ...others];
  const camera = gridCamera(pose, meshBounds(drawn), grid.width, grid.height);
  // The very same surfaces as in the picture.
  const { starts } = drawSurfaces(grid, camera, drawn, { clip, seeThrough: false, cutFirst: picture.cutOnly });
  const seen: SeenSurfaces = {
    ...picture,
    grid,
    starts,
    // A whole pixel may already lie beside a narrow face.
    toPicture: (column, row) => [
      roundTo(((column + 0.5) / grid.width) * width, 2),
      roundTo(((row + 0.5) / grid.height) * height, 2),
    ],
    pixelArea: (width / grid.width) * (height / grid.height),
  };
  const candidates = kind === "edges" ? edgeCandidates(seen, camera) : surfaceCandidates(seen, kind);
  return placeLabels(candidates, limit, width, height);
}
