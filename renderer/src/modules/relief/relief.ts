import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

export const RELIEF_COLOR = "#c4a57a";
export const RELIEF_LIMITS = { minPx: 0.05, maxPx: 5, samples: 4_000_000 } as const;

/** Closed loops in the relief's plane, read even-odd: a loop inside another is a hole. */
export type Loops = readonly (readonly Vec2[])[];

/** Sample (i, j) stands at (u0 + i·px, v0 + j·px) and has the number j·nx + i. */
export interface ReliefGrid {
  readonly nx: number;
  readonly ny: number;
  readonly px: number;
  readonly u0: number;
  readonly v0: number;
}

export interface HeightGrid extends ReliefGrid {
  /** In mm along the plane's normal. NaN is an unknown sample, which the solid shows at 0. */
  readonly heights: Float32Array;
}

export interface ReliefLogEntry {
  readonly op: string;
  readonly note: string;
}

/** A height field, closed into a solid. Its name, its place and whether it shows belong to the mesh of that solid. */
export interface Relief extends HeightGrid {
  readonly frame: PlaneFrame;
  /** Without loops: the whole grid. */
  readonly outline: Loops;
  /** The flat back lies this far below the plane. */
  readonly base: number;
  readonly color?: string;
  readonly log: readonly ReliefLogEntry[];
}

/** Of the samples inside the outline. The heights are those of the known ones, and 0 when there is none. */
export interface HeightStatistics {
  readonly inside: number;
  readonly unknown: number;
  readonly min: number;
  readonly max: number;
  readonly mean: number;
}

export interface ReliefEvaluation extends HeightStatistics {
  readonly volume: number;
  readonly triangles: number;
  /** How many samples lay so low that they were raised to just above the back. */
  readonly clamped: number;
}
