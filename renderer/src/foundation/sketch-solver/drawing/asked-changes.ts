import { entityMap, ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { measureSketchDimension } from "#foundation/sketch-edit/dimensions/measure-dimension.ts";

import type { Shape } from "./shape.ts";

/** Shapes that are asked to stand in another way to each other; the origin may be one. */
export interface Move {
  readonly shapes: ReadonlySet<Shape>;
  /** They come to another place altogether, and not only nearer or further away. */
  readonly isFar: boolean;
}

export interface ResizedDistance {
  readonly shapes: ReadonlySet<Shape>;
  readonly drawn: number;
  readonly asked: number;
}

/** What constraints and dimensions ask that don't hold yet. */
export function movesFor(
  { constraints, dimensions }: Pick<Sketch, "constraints" | "dimensions">,
  shapesOf: (refs: readonly string[]) => ReadonlySet<Shape>,
): readonly Move[] {
  const [origin] = shapesOf([ORIGIN_POINT_ID]);
  const moves = [
    ...constraints.map(({ refs }) => ({ shapes: shapesOf(refs), isFar: true })),
    ...dimensions.map(({ refs }) => {
      const shapes = shapesOf(refs);
      // A distance from the origin says where it stands.
      return { shapes, isFar: origin !== undefined && shapes.has(origin) };
    }),
  ];
  return moves.filter(({ shapes }) => shapes.size > 1);
}

/** Distances whose dimensions don't hold yet. */
export function resizedDistances(
  { entities, dimensions }: Pick<Sketch, "entities" | "dimensions">,
  values: ReadonlyMap<string, number>,
  shapesOf: (refs: readonly string[]) => ReadonlySet<Shape>,
): readonly ResizedDistance[] {
  const drawnEntities = entityMap({ entities });
  return dimensions.flatMap(({ id, kind, refs }) => {
    const drawn = kind === "distance" ? measureSketchDimension(drawnEntities, kind, refs) : undefined;
    return drawn === undefined ? [] : [{ shapes: shapesOf(refs), drawn, asked: values.get(id) ?? drawn }];
  });
}
