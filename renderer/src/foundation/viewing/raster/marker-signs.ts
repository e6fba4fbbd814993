import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecMidpoint, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { RenderMarker } from "./software-render-input.ts";

/** In pixels from the place that it marks. */
type Stroke = readonly [from: Vec2, to: Vec2];

const ARM = 5;
const RADIUS = 12;
const SIDES = 32;

const ringCorner = (side: number): Vec2 => {
  const angle = (2 * Math.PI * side) / SIDES;
  return [RADIUS * Math.cos(angle), RADIUS * Math.sin(angle)];
};

const CROSS: readonly Stroke[] = [
  [
    [-ARM, -ARM],
    [ARM, ARM],
  ],
  [
    [-ARM, ARM],
    [ARM, -ARM],
  ],
];
const RING = Array.from({ length: SIDES }, (_, side): Stroke => [ringCorner(side), ringCorner(side + 1)]);

/** The crosses and rings of a marker, which are as large at any distance. */
export const markerSigns = ({
  segments = [],
  points = [],
}: RenderMarker): readonly (readonly [place: Vec3, strokes: readonly Stroke[]])[] => [
  ...segments.flatMap(([a, b]) => [[a, CROSS] as const, [b, CROSS] as const, [vecMidpoint(a, b), RING] as const]),
  ...points.map((point) => [point, [...CROSS, ...RING]] as const),
];
