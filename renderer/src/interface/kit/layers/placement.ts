/** In pixels of the window. */
export interface ScreenRect {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export const SIDES = ["top", "bottom", "left", "right"] as const;
export type Side = (typeof SIDES)[number];

interface Size {
  readonly width: number;
  readonly height: number;
}

interface Limits {
  readonly maxHeight?: number;
  readonly maxWidth?: number;
}

/** The top left corner of a floating element, with limits where it doesn't fit. */
export interface FloatingPlacement extends Limits {
  readonly x: number;
  readonly y: number;
  readonly side: Side;
}

export interface BesideOptions {
  readonly side?: Side;
  readonly align?: "start" | "center" | "end";
  /** A negative one overlaps the anchor. */
  readonly gap?: number;
}

type Span = readonly [start: number, end: number];

/** A coordinate on one axis, and the size to which the element is limited there. */
interface AxisFit {
  readonly at: number;
  readonly limit?: number | undefined;
}

const MIN_VISIBLE_PX = 120;

const across = ({ left, right }: ScreenRect): Span => [left, right];
const down = ({ top, bottom }: ScreenRect): Span => [top, bottom];
const clampInto = (at: number, size: number, [start, end]: Span): number => Math.max(start, Math.min(at, end - size));

const limits = (x: AxisFit, y: AxisFit): Limits => ({
  ...(x.limit !== undefined && { maxWidth: x.limit }),
  ...(y.limit !== undefined && { maxHeight: y.limit }),
});

/** On the wanted side if it fits there, else on the side with more room. */
export function placeBesideAnchor(
  anchor: ScreenRect,
  { width, height }: Size,
  bounds: ScreenRect,
  { side = "bottom", align = "start", gap = 4 }: BesideOptions = {},
): FloatingPlacement {
  const isVertical = side === "top" || side === "bottom";
  const [main, cross] = isVertical ? [down, across] : [across, down];
  const [needed, crossSize] = isVertical ? [height, width] : [width, height];
  const [anchorStart, anchorEnd] = main(anchor);
  const [start, end] = main(bounds);
  const [before, after] = [anchorStart - gap - start, end - anchorEnd - gap];
  const isAfter =
    side === "bottom" || side === "right" ? after >= needed || after >= before : before < needed && after > before;
  // A list can scroll up and down, but would rather cover its anchor than grow narrow.
  const room = isVertical ? Math.max(0, isAfter ? after : before) : end - start;
  const extent = Math.min(needed, room);
  const along: AxisFit = {
    at: clampInto(isAfter ? anchorEnd + gap : anchorStart - gap - extent, extent, [start, end]),
    limit: needed > room ? room : undefined,
  };
  const beside = aligned(cross(anchor), crossSize, cross(bounds), align);
  return isVertical
    ? { x: beside.at, y: along.at, side: isAfter ? "bottom" : "top", ...limits(beside, along) }
    : { x: along.at, y: beside.at, side: isAfter ? "right" : "left", ...limits(along, beside) };
}

function aligned([from, to]: Span, size: number, [start, end]: Span, align: BesideOptions["align"]): AxisFit {
  if (size >= end - start) return { at: start, limit: end - start };
  const at = align === "start" ? from : align === "end" ? to - size : (from + to - size) / 2;
  return { at: clampInto(at, size, [start, end]) };
}

/** To the right of the point and below it, flipped near the edges. It would rather cover the point than scroll. */
export function placeAtPoint(x: number, y: number, { width, height }: Size, bounds: ScreenRect): FloatingPlacement {
  const [right, below] = [fromPoint(x, width, across(bounds)), fromPoint(y, height, down(bounds))];
  return { x: right.at, y: below.at, side: below.at < y ? "top" : "bottom", ...limits(right, below) };
}

function fromPoint(point: number, size: number, [start, end]: Span): AxisFit {
  const fitsOnlyBefore = point + size > end && point - size >= start;
  return {
    at: clampInto(fitsOnlyBefore ? point - size : point, size, [start, end]),
    limit: size > end - start ? end - start : undefined,
  };
}

/** The shift that brings a shown rectangle into the bounds. */
export function fitIntoViewport(
  rect: ScreenRect,
  bounds: ScreenRect,
): Limits & { readonly dx: number; readonly dy: number } {
  const [x, y] = [fitted(across(rect), across(bounds)), fitted(down(rect), down(bounds))];
  return { dx: x.at - rect.left, dy: y.at - rect.top, ...limits(x, y) };
}

function fitted([from, to]: Span, [start, end]: Span): AxisFit {
  if (to - from <= end - start) return { at: clampInto(from, to - from, [start, end]) };
  const at = clampInto(from, MIN_VISIBLE_PX, [start, end]);
  return { at, limit: end - at };
}
