import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Room } from "#foundation/viewing/camera/bring-into-room.ts";

export interface LabelSize {
  readonly width: number;
  readonly height: number;
}

export const boxAround = ([x, y]: Vec2, { width, height }: LabelSize, margin: number): Room => ({
  left: x - width / 2 - margin,
  right: x + width / 2 + margin,
  top: y - height / 2 - margin,
  bottom: y + height / 2 + margin,
});

export const overlaps = (a: Room, b: Room): boolean =>
  a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;

interface LabelPlace {
  readonly anchor: Vec2;
  readonly size: LabelSize;
  readonly view: LabelSize;
  /** What the label must not cover. */
  readonly taken: readonly Room[];
  /** Where the label slides towards first when its place is taken. */
  readonly along: Vec2 | null;
}

const MARGIN_PX = 4;
const STEP_PX = 8;
const MAX_STEPS = 60;

/** Where a label fits, as near to its anchor as can be; at the anchor when it fits nowhere. */
export function placeLabel({ anchor, size, view, taken, along }: LabelPlace): Vec2 {
  const fits = (place: Vec2): boolean => {
    const box = boxAround(place, size, MARGIN_PX);
    const isInside = box.left >= 0 && box.top >= 0 && box.right <= view.width && box.bottom <= view.height;
    return isInside && !taken.some((other) => overlaps(box, other));
  };
  if (fits(anchor)) return anchor;
  for (const place of along ? placesTowards(anchor, along) : []) if (fits(place)) return place;
  for (const place of placesAround(anchor, Math.max(view.width, view.height))) if (fits(place)) return place;
  return anchor;
}

function* placesTowards([x, y]: Vec2, [toX, toY]: Vec2): Generator<Vec2> {
  const count = Math.min(MAX_STEPS, Math.max(1, Math.ceil(Math.hypot(toX - x, toY - y) / STEP_PX)));
  for (let step = 1; step <= count; step += 1) {
    yield [x + ((toX - x) * step) / count, y + ((toY - y) * step) / count];
  }
}

/** On wider and wider rings, from below to either side, the right one first. */
function* placesAround([x, y]: Vec2, reach: number): Generator<Vec2> {
  for (let radius = 12; radius <= reach; radius += radius < 120 ? 12 : 24) {
    const count = Math.min(48, Math.max(8, Math.round((2 * Math.PI * radius) / 24)));
    for (let step = 0; step < count; step += 1) {
      const side = step % 2 === 0 ? -1 : 1;
      const angle = (side * Math.ceil(step / 2) * 2 * Math.PI) / count;
      yield [x + radius * Math.sin(angle), y + radius * Math.cos(angle)];
    }
  }
}
