/*
 * Makes a new relief from a flat height, a picture or a mesh. The source first becomes a Surface,
 * whose box is asked for only when no outline gives the grid its size, and whose sample function
 * then fills the heights. The grid has to pass the size check before it is sampled, and
 * finishRelief makes the solid during the second half of the progress.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Box2, Vec2 } from "#foundation/basics/math/vec2.ts";
import { HeightmapError } from "#foundation/formats/heightmap/heightmap.ts";
import { decodePng } from "#foundation/formats/heightmap/read-png.ts";
import { coordinateRange } from "#foundation/geometry/triangles/coordinate-range.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import { bilinear } from "../filters/push-pull.ts";
import { forSamplesIn, gridForOutline, rectangleLoop } from "../grid/grid-extent.ts";
import { rasterizeOutline } from "../grid/inside-mask.ts";
import { verticesInPlane, type PlacedMesh } from "../grid/plane-space.ts";
import { rasterizeMesh, type MeshSampling } from "../grid/rasterize-mesh.ts";
import { progressOfRest, type JobProgress } from "../job-progress.ts";
import type { Relief, ReliefGrid } from "../relief.ts";

import { checkGridSize, finishRelief, type FinishedRelief } from "./finish-relief.ts";

interface PictureSource {
  readonly type: "heightmap";
  readonly png: Uint8Array;
  readonly widthMm: number;
  /**
   * When undefined, the pixels are taken as square: 400 × 200 pixels at a width of 100 mm give 50
   * mm.
   */
  readonly heightMm: number | undefined;
  /** The lower left corner. */
  readonly at: Vec2;
  /**
   * The height for a picture value of 0, as white is that for 1; values between are blended
   * linearly.
   */
  readonly black: number;
  readonly white: number;
  /** Left and right exchanged in its place, as u runs to the left for who looks at it. */
  readonly isMirrored: boolean;
}

interface MeshSource extends MeshSampling {
  readonly type: "mesh";
  readonly meshId: string;
  readonly mesh: PlacedMesh;
}

export interface NewRelief extends Pick<Relief, "frame" | "outline" | "base" | "px" | "color"> {
  readonly source: { readonly type: "flat"; readonly height: number } | PictureSource | MeshSource;
}

/**
 * A source ready for sampling. Its extent is apart from its heights because the grid has to be
 * laid out between the two.
 */
interface Surface {
  /** What the grid covers when there is no outline. */
  readonly box: () => Box2;
  readonly sample: (grid: ReliefGrid) => { readonly heights: Float32Array; readonly extra: object };
}

export async function createRelief({ source, ...draft }: NewRelief, progress: JobProgress): Promise<FinishedRelief> {
  const { outline, px, base } = draft;
  progress(0, "Sampling the source");
  // Only a picture has to be waited for, as it is decoded first.
  const surface = await surfaceOf(source, draft);
  // Without an outline the source's own box stands in as the loop. A flat source has no extent, so
  // its box throws here.
  const grid = outline.length > 0 ? gridForOutline(outline, px) : gridForOutline([rectangleLoop(surface.box())], px, 0);
  checkGridSize(grid);
  const { heights, extra } = surface.sample(grid);
  // A loop can slip between the samples, as one 0.2 mm wide may at px 1, and then no height would
  // lie inside it.
  if (outline.length > 0 && !rasterizeOutline(grid, outline).includes(1)) {
    throw new ApiError("invalidParams", "The outline is smaller than one sample", { hint: "Use a smaller px." });
  }
  const note = `source ${source.type}, px ${px}, base ${base}`;
  return finishRelief(
    { ...draft, ...grid, heights, log: [] },
    { op: "create", note },
    extra,
    progressOfRest(progress, 0.5),
  );
}

function surfaceOf(
  source: NewRelief["source"],
  { frame, outline }: Pick<NewRelief, "frame" | "outline">,
): Surface | Promise<Surface> {
  if (source.type === "heightmap") return pictureSurface(source, outline.length === 0);
  if (source.type === "mesh") return meshSurface(source, frame);
  return {
    box() {
      throw new ApiError("invalidParams", "A flat relief needs an outline");
    },
    sample: ({ nx, ny }) => ({ heights: new Float32Array(nx * ny).fill(source.height), extra: {} }),
  };
}

/**
 * Lets rounding at the rim pass: (0.1 + 0.2) / 0.3 comes out a little above 1.
 */
const isOnPicture = (share: number): boolean => share >= -1e-9 && share <= 1 + 1e-9;

/** A whole picture seldom ends on a sample: the last ones then lie a little beside it, and would be a step down to 0. */
async function pictureSurface(
  { png, widthMm, heightMm, at, black, white, isMirrored }: PictureSource,
  isWhole: boolean,
): Promise<Surface> {
  // Only what is wrong with the picture itself is reported as invalid parameters; other errors
  // pass through unchanged.
  const { width, height, bitDepth, values } = await decodePng(png).catch((error: unknown) => {
    throw error instanceof HeightmapError ? new ApiError("invalidParams", error.message) : error;
  });
  const depthMm = heightMm ?? (widthMm * height) / width;
  const box: Box2 = [at[0], at[1], at[0] + widthMm, at[1] + depthMm];
  return {
    box: () => box,
    sample(grid) {
      // Samples that the picture doesn't reach stay NaN, which stands for an unknown height.
      const heights = new Float32Array(grid.nx * grid.ny).fill(NaN);
      forSamplesIn(grid, box, isWhole ? grid.px : 0, (k, u, v) => {
        const x = isMirrored ? 1 - (u - at[0]) / widthMm : (u - at[0]) / widthMm;
        const y = (v - at[1]) / depthMm;
        // Under an outline the picture ends at its rim, and samples beyond it stay unknown.
        if (!isWhole && !(isOnPicture(x) && isOnPicture(y))) return;
        // The picture's rows run downwards while v runs upwards, hence 1 - y. With 5 pixels across
        // 40 mm, a sample 10 mm from the left has x = 0.25 and falls on column 1.
        heights[k] = black + (white - black) * bilinear(values, width, height, x * (width - 1), (1 - y) * (height - 1));
      });
      return { heights, extra: { picture: { width, height, bitDepth } } };
    },
  };
}

const meshSurface = ({ meshId, mesh, ...sampling }: MeshSource, frame: PlaneFrame): Surface => ({
  box() {
    const local = verticesInPlane(mesh, frame);
    const [us, vs] = [coordinateRange(local, 0), coordinateRange(local, 1)];
    // In 32 bits 10.2 is a little more or less, which would add a row that the mesh doesn't cover.
    return [roundTo(us[0], 5), roundTo(vs[0], 5), roundTo(us[1], 5), roundTo(vs[1], 5)];
  },
  sample(grid) {
    const { heights, covered } = rasterizeMesh(grid, frame, mesh, sampling);
    if (covered > 0) return { heights, extra: { covered } };
    // Reached too when the mesh lies over the grid but has no surface of the wanted facing there.
    throw new ApiError("invalidParams", `The mesh "${meshId}" covers no sample of the relief`, {
      hint: "Check the plane (heights go along its normal) and the outline position.",
    });
  },
});
