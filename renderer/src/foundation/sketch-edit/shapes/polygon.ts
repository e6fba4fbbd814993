import { directionAt } from "#foundation/basics/math/direction.ts";
import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SketchComposer } from "../composer.ts";
import type { PlacedPoint } from "../sketch-edit.ts";

/**
 * The corners of a regular polygon, counter-clockwise. The pointer is the first corner of an inscribed one; of a
 * circumscribed one it is the middle of the side between the first two.
 */
export function polygonVertices(center: Vec2, pointer: Vec2, sides: number, inscribed: boolean): readonly Vec2[] {
  const step = (2 * Math.PI) / sides;
  const toPointer = sub2(pointer, center);
  const toFirst = inscribed ? toPointer : rotate2(scale2(toPointer, 1 / directionAt(step / 2)[0]), -step / 2);
  return Array.from({ length: sides }, (_, k) => add2(center, rotate2(toFirst, step * k)));
}

interface PolygonOptions {
  readonly sides: number;
  readonly inscribed: boolean;
  readonly construction?: boolean;
}

interface PolygonShape {
  readonly centerId: string;
  readonly circleId: string;
  readonly lineIds: readonly string[];
}

/** A regular polygon in or around a construction circle, by which it is sized. */
export function addPolygonShape(
  composer: SketchComposer,
  center: PlacedPoint,
  pointer: PlacedPoint,
  { sides, inscribed, construction = false }: PolygonOptions,
): PolygonShape {
  const centerId = composer.pointFor(center);
  const circleId = composer.addCircle(centerId, dist2(center.pos, pointer.pos), true);
  const vertices = polygonVertices(center.pos, pointer.pos, sides, inscribed).map((position, k) =>
    k === 0 && inscribed ? composer.pointFor(pointer) : composer.addPoint(position),
  );
  const lineIds = vertices.map((vertex, k) =>
    composer.addLine(vertex, vertices[(k + 1) % sides] ?? vertex, construction),
  );
  const [firstLine = "", ...otherLines] = lineIds;
  if (inscribed) {
    for (const vertex of vertices) composer.constrain("pointOnObject", [vertex, circleId]);
    for (const line of otherLines) composer.constrain("equal", [firstLine, line]);
  } else {
    // Equal sides that all touch the circle would leave one with an even number of them free to flex.
    vertices.slice(1).forEach((vertex, k) => {
      const refs = [vertices[k] ?? vertex, vertex, centerId];
      composer.constraints.set({ id: composer.id("k"), kind: "rotate", refs, value: 360 / sides });
    });
    composer.constrain("tangent", [firstLine, circleId]);
  }
  return { centerId, circleId, lineIds };
}
