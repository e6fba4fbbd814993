import { directionAt, rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, length2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { FULL_TURN, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import {
  gearGeometry,
  rollAt,
  toothHalfAngle,
  type GearGeometry,
  type GearNumbers,
} from "#foundation/model/maker/gear-geometry.ts";

import { arcAboutAxis } from "./outline-prism.ts";

/** On the base circle an involute is at rest, and the mesher spends thousands of triangles there. */
const LEAST_ROLL = 0.01;
const SHORTEST_LINE = 1e-3;

/** Counter-clockwise, with the first tooth on the u axis. Inside the base circle the flanks are radial. */
export function gearToothOutline(gear: GearNumbers): readonly Curve2D[] {
  const geometry = gearGeometry(gear);
  const { tipRadius, rootRadius } = geometry;
  const [atTip, atRoot] = [toothHalfAngle(geometry, tipRadius), toothHalfAngle(geometry, rootRadius)];
  const lower = lowerFlank(geometry);
  const upper = lower.toReversed().map((points) => points.toReversed().map(([x, y]): Vec2 => [x, -y]));
  const step = FULL_TURN / gear.teeth;
  return Array.from({ length: gear.teeth }, (_, tooth) => {
    const angle = tooth * step;
    const turned = (points: readonly Vec2[]): Curve2D => ({
      kind: "bezier",
      segs: [points.map((point) => rotate2(point, angle))],
    });
    return [
      ...lower.map(turned),
      arcAboutAxis(tipRadius, angle - atTip, angle + atTip),
      ...upper.map(turned),
      arcAboutAxis(rootRadius, angle + atRoot, angle + step - atRoot),
    ];
  }).flat();
}

/** The control points of its pieces, from the root to the tip. */
function lowerFlank(geometry: GearGeometry): readonly (readonly Vec2[])[] {
  const { baseRadius, rootRadius, tipRadius } = geometry;
  const last = rollAt(baseRadius, tipRadius);
  const first = Math.max(rollAt(baseRadius, rootRadius), LEAST_ROLL * last);
  const atBase = toothHalfAngle(geometry, baseRadius);
  const involute = (sixths: number): Vec2 => {
    const roll = first + ((last - first) * sixths) / 6;
    return rotate2([baseRadius, -baseRadius * roll], roll - atBase);
  };
  const root = scale2(directionAt(-toothHalfAngle(geometry, rootRadius)), rootRadius);
  const hasLine = length2(involute(0)) - rootRadius > SHORTEST_LINE;
  return [
    ...(hasLine ? [[root, involute(0)]] : []),
    bezierThroughSamples(hasLine ? involute(0) : root, involute(1), involute(2), involute(3)),
    bezierThroughSamples(involute(3), involute(4), involute(5), involute(6)),
  ];
}

/** The cubic that passes through the points at the thirds of its parameter. */
const bezierThroughSamples = (p0: Vec2, p1: Vec2, p2: Vec2, p3: Vec2): readonly Vec2[] => [
  p0,
  innerPole(p0, p1, p2, p3),
  innerPole(p3, p2, p1, p0),
  p3,
];

const innerPole = (p0: Vec2, p1: Vec2, p2: Vec2, p3: Vec2): Vec2 =>
  add2(add2(scale2(p0, -5 / 6), scale2(p1, 3)), add2(scale2(p2, -3 / 2), scale2(p3, 1 / 3)));
