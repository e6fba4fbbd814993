import { angleOf, directionAt } from "#foundation/basics/math/direction.ts";
import { scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { FULL_TURN, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import type { KnobFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";

import { arcAboutAxis } from "./outline-prism.ts";

const polar = (radius: number, angle: number): Vec2 => scale2(directionAt(angle), radius);

/** Counter-clockwise, with the first grip on the u axis. Drawn, since a hundred round tools that overlap take long. */
export function gripOutline({ style, diameter, count, depth }: KnobFeature): readonly Curve2D[] {
  const radius = diameter / 2;
  const half = Math.PI / count;
  if (style === "knurled") {
    const corner = (index: number): Vec2 => polar(index % 2 === 0 ? radius : radius - depth, index * half);
    return Array.from({ length: 2 * count }, (_, index) => ({ kind: "line", a: corner(index), b: corner(index + 1) }));
  }
  if (style === "lobed") {
    const lobe = Math.max(1.5 * depth, 0.55 * half * radius);
    return roundGrips(count, radius - depth, lobe, radius - lobe, 1);
  }
  const flute = Math.max(depth, 0.6 * half * radius);
  return roundGrips(count, radius, flute, radius + flute - depth, -1);
}

/** Circles at a distance from the axis that are added to the core (+1) or taken from it (−1). */
function roundGrips(count: number, core: number, radius: number, distance: number, side: 1 | -1): readonly Curve2D[] {
  const half = Math.PI / count;
  // Each grip ends on the core, or before that on its neighbour.
  const [along, across] = polar(distance, half);
  const shared = radius > across ? along + side * Math.sqrt(radius ** 2 - across ** 2) : core;
  const meetsNeighbour = side * (shared - core) > 1e-4;
  const reach = meetsNeighbour ? half : Math.acos((core ** 2 + distance ** 2 - radius ** 2) / (2 * core * distance));
  const endAngle = angleOf(sub2(polar(meetsNeighbour ? shared : core, reach), [distance, 0]));
  const sweep = side > 0 ? 2 * endAngle : 2 * endAngle - FULL_TURN;
  return Array.from({ length: count }, (_, index): readonly Curve2D[] => {
    const angle = 2 * half * index;
    const grip: Curve2D = { kind: "arc", c: polar(distance, angle), r: radius, a0: angle - endAngle, sweep };
    return meetsNeighbour ? [grip] : [grip, arcAboutAxis(core, angle + reach, angle + 2 * half - reach)];
  }).flat();
}

/** A circle, or with a flat at that distance on the u axis a D. */
export function boreOutline(radius: number, flat: number): readonly Curve2D[] {
  if (flat === 0) return [arcAboutAxis(radius, 0, FULL_TURN)];
  const angle = Math.acos(flat / radius);
  return [
    arcAboutAxis(radius, angle, FULL_TURN - angle),
    { kind: "line", a: polar(radius, -angle), b: polar(radius, angle) },
  ];
}
