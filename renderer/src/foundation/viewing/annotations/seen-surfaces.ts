import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import type { CameraPose } from "../camera/camera-pose.ts";
import type { PixelGrid } from "../raster/pixel-grid.ts";
import type { PlaneEquation } from "../section/section-plane.ts";

export interface AnnotatedPicture {
  readonly bodies: readonly ResultBody[];
  /** They get no labels, but hide what is behind them. */
  readonly others: readonly ResultBody[];
  readonly pose: CameraPose;
  /** In pixels. */
  readonly width: number;
  readonly height: number;
  readonly clip: PlaneEquation | null;
  /** Shows nothing but what the plane cuts. */
  readonly cutOnly: boolean;
}

/** A picture's grid, coarser than the picture, with what is seen where. */
export interface SeenSurfaces extends AnnotatedPicture {
  readonly grid: PixelGrid;
  /** By body: the number of its first face on the grid. The last number of a body is that of its cut. */
  readonly starts: readonly number[];
  /** From the middle of a grid pixel to the picture. */
  readonly toPicture: (column: number, row: number) => readonly [x: number, y: number];
  /** How many of the picture's pixels one of the grid stands for. */
  readonly pixelArea: number;
}
