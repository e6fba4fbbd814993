import { vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { opaquePixel, type Rgb } from "./colours.ts";
import { glyphCells, type Glyph } from "./glyph.ts";
import type { GridCamera } from "./grid-camera.ts";
import type { LineBrush } from "./stamp-lines.ts";

interface Axis {
  readonly direction: Vec3;
  readonly colour: Rgb;
  readonly glyph: Glyph;
}

// prettier-ignore
const AXES: readonly Axis[] = [
  {
    direction: [1, 0, 0],
    colour: [0.86, 0.2, 0.18],
    glyph: ["#...#", "#...#", ".#.#.", "..#..", ".#.#.", "#...#", "#...#"],
  },
  {
    direction: [0, 1, 0],
    colour: [0.2, 0.62, 0.25],
    glyph: ["#...#", "#...#", ".#.#.", "..#..", "..#..", "..#..", "..#.."],
  },
  {
    direction: [0, 0, 1],
    colour: [0.18, 0.4, 0.9],
    glyph: ["#####", "....#", "...#.", "..#..", ".#...", "#....", "#####"],
  },
];

/** In pixels of the picture. */
const LENGTH = 30;
const FROM_CORNER = 14 + 0.15 * LENGTH;
const TO_LETTER = 7;
const HALF_LETTER = 3.5;
const TO_BORDER = 3;

/** How far the axes reach to a side, as a share of their length. */
const reach = (side: Vec3): number => Math.max(...AXES.map(({ direction }) => vecDot(direction, side)));

/** Shows in the lower left corner where X, Y and Z point; what comes towards the viewer is drawn last. */
export function drawTriad(brush: LineBrush, { basis, height }: GridCamera, scale: number): void {
  const fromCorner = (side: Vec3): number =>
    Math.max(FROM_CORNER, reach(side) * (LENGTH + TO_LETTER) + HALF_LETTER + TO_BORDER) * scale;
  // Axes that point to the left or down need more room, or they would leave the picture.
  const x = fromCorner(vecScale(basis.right, -1));
  const y = height - fromCorner(vecScale(basis.up, -1));
  const nearness = ({ direction }: Axis): number => vecDot(direction, basis.back);
  for (const { direction, colour, glyph } of AXES.toSorted((a, b) => nearness(a) - nearness(b))) {
    const [across, down] = [vecDot(direction, basis.right), -vecDot(direction, basis.up)];
    const pixel = opaquePixel(colour);
    const at = (length: number) => [x + across * length * scale, y + down * length * scale] as const;
    brush.drawLine([x, y, 0], [...at(LENGTH), 0], { pixel, width: Math.max(2, 2 * scale), depthTest: false });
    // One that points at the viewer is a mere dot.
    if (Math.hypot(across, down) <= 0.2) continue;
    const [letterX, letterY] = at(LENGTH + TO_LETTER);
    for (const [left, top] of glyphCells(glyph, letterX - 2.5 * scale, letterY - 3.5 * scale, scale)) {
      brush.stampBlock(Math.round(left), Math.round(top), 0, { pixel, width: scale, depthTest: false });
    }
  }
}
