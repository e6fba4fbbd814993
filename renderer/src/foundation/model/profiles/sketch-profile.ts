import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Curve2D } from "#foundation/geometry/curves/curve.ts";

/** A stretch of one sketch curve on the edge of a region; it runs along its loop. */
export interface ProfilePiece {
  /** The curve it comes from: the entity's id, or "text id.contour number". */
  readonly entityId: string;
  readonly curve: Curve2D;
  /** The vertices it shares with its neighbours, which meet there exactly; absent for a closed curve that meets nothing. */
  readonly start?: Vec2;
  readonly end?: Vec2;
}

export interface ProfileLoop {
  readonly pieces: readonly ProfilePiece[];
  /** Positive counter-clockwise, negative clockwise. */
  readonly area: number;
}

/** A closed region of a sketch. */
export interface SketchProfile {
  /** Names the region by the entities on its outer loop, so that it outlives a change of their positions. */
  readonly key: string;
  /** Counter-clockwise. */
  readonly outer: ProfileLoop;
  /** Clockwise. */
  readonly holes: readonly ProfileLoop[];
  /** Without the holes. */
  readonly area: number;
  /** A point inside the region and outside its holes. */
  readonly sample: Vec2;
}

/** What bounds the region and its holes; a curve that does so in several places is listed for each. */
export const boundaryIds = ({ outer, holes }: Pick<SketchProfile, "outer" | "holes">): readonly string[] =>
  [outer, ...holes].flatMap(({ pieces }) => pieces.map(({ entityId }) => entityId));
