import { dist2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

/** Half a chip's size, the gap around it, and the step from one chip of a tool to the next; in pixels. */
const MOUSE_CHIP = { halfWidth: 26, halfHeight: 10, gap: 6, step: 26 };
const TOUCH_CHIP = { halfWidth: 40, halfHeight: 17, gap: 10, step: 40 };

/** The middle of a tool's value chip: beside the way from its place to the pointer, and never under the pointer. */
export function placeValueChip(anchor: Vec2, pointer: Vec2 | null, index: number, touch: boolean): Vec2 {
  const { halfWidth, halfHeight, gap, step } = touch ? TOUCH_CHIP : MOUSE_CHIP;
  const [clearX, clearY] = [halfWidth + gap, halfHeight + gap];
  if (!pointer || dist2(anchor, pointer) < 1) return [anchor[0] + clearX, anchor[1] - clearY - index * step];
  if (index > 0 && dist2(anchor, pointer) < clearX) {
    // A snapped pointer is a little off in any direction, and side by side the chips would cover each other.
    const [x, y] = placeValueChip(anchor, pointer, 0, touch);
    return [x, y + (y > pointer[1] ? step : -step) * index];
  }

  const [dx, dy] = normalize2(sub2(pointer, anchor));
  const turn = dx > 1e-6 || (Math.abs(dx) <= 1e-6 && dy > 0) ? -1 : 1;
  const distance = Math.abs(dy) * halfWidth + Math.abs(dx) * halfHeight + gap + index * step;
  const chip: Vec2 = [anchor[0] - dy * turn * distance, anchor[1] + dx * turn * distance];

  const [offX, offY] = sub2(chip, pointer);
  const [lackX, lackY] = [clearX - Math.abs(offX), clearY - Math.abs(offY)];
  if (lackX <= 0 || lackY <= 0) return chip;
  if (lackY <= lackX) return [chip[0], pointer[1] + (offY > 0 ? clearY : -clearY)];
  return [pointer[0] + (offX < 0 ? -clearX : clearX), chip[1]];
}
