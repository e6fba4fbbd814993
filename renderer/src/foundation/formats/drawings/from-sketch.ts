/*
 * Turns a sketch into drawing entities. The curves of the sketch are worked out first, and each is
 * mapped to the entity that suits its kind and sweep. Points follow, but only those that no entity
 * is built on. Construction entities go on a layer of their own or are left out, as the caller
 * chooses.
 */
import { directionAt } from "#foundation/basics/math/direction.ts";
import { scale2 } from "#foundation/basics/math/vec2.ts";
import { beziersToBSpline } from "#foundation/geometry/curves/bspline.ts";
import { FULL_TURN, type Curve2D, type EllipseCurve } from "#foundation/geometry/curves/curve.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import type { Sketch, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { isWholeTurn } from "./arcs.ts";
import { CONSTRUCTION_LAYER, type DrawingEllipse, type DrawingEntity } from "./drawing-entity.ts";

/**
 * Other entities get no layer at all.
 */
const onLayerOf = ({ construction }: SketchEntity, entity: DrawingEntity): DrawingEntity =>
  construction ? { ...entity, layer: CONSTRUCTION_LAYER } : entity;

/** Its curves, texts as their outlines, and then the points that no curve is built on. */
export function sketchToDrawingEntities(
  sketch: Pick<Sketch, "entities">,
  { includeConstruction = true } = {},
): readonly DrawingEntity[] {
  const curves = sketchCurves(sketch, { includeConstruction });
  // Taken from all entities, construction included, so that the end of a construction line that is
  // left out does not turn up as a lone point.
  const used = new Set(sketch.entities.flatMap(entityPointIds));
  const points = sketch.entities
    .filter((entity) => entity.kind === "point")
    .filter(({ id, construction }) => !used.has(id) && (includeConstruction || !construction));
  return [
    ...curves.map(({ entity, curve }) => onLayerOf(entity, curveToDrawingEntity(curve))),
    ...points.map((point) => onLayerOf(point, { kind: "point", p: [point.x, point.y] })),
  ];
}

function curveToDrawingEntity(curve: Curve2D): DrawingEntity {
  switch (curve.kind) {
    case "line":
      return { kind: "line", a: curve.a, b: curve.b };
    case "arc": {
      const { c: center, r: radius, a0, sweep } = curve;
      // As an arc, a full turn would start and end at the same place, so it becomes a circle.
      if (isWholeTurn(sweep)) return { kind: "circle", center, radius };
      // Drawing arcs run counter-clockwise, so a clockwise sweep is given from its other end: a0 =
      // 2 with a sweep of -0.5 becomes 1.5 to 2.
      return { kind: "arc", center, radius, start: Math.min(a0, a0 + sweep), end: Math.max(a0, a0 + sweep) };
    }
    case "ellipse":
      return drawingEllipse(curve);
    case "bezier": {
      const { degree, poles, knots } = beziersToBSpline(curve.segs);
      return { kind: "spline", degree, controlPoints: poles, knots, weights: null, fitPoints: [], closed: false };
    }
  }
}

/** In drawings the first axis is the longer one. */
function drawingEllipse({ c, rx, ry, rot, a0, sweep }: EllipseCurve): DrawingEllipse {
  // Where ry is the longer one, the first axis turns by a quarter, and the angles below go back by
  // as much so that they still mean the same points: π/2 on the old axes is 0 on the new ones.
  const turn = ry > rx ? Math.PI / 2 : 0;
  const [long, short] = [Math.max(rx, ry), Math.min(rx, ry)];
  return {
    kind: "ellipse",
    center: c,
    major: scale2(directionAt(rot + turn), long),
    ratio: short / long,
    ...(isWholeTurn(sweep) ? { start: 0, end: FULL_TURN } : { start: a0 - turn, end: a0 - turn + sweep }),
  };
}
