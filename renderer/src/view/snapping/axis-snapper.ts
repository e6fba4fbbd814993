import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { countBelow } from "#foundation/basics/values/count-below.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";

import { HoverGrid } from "./hover-grid.ts";
import { isWithin, targetAt, type SnapIndex } from "./snap-index.ts";
import { keepsHeld, nearerTarget, type NearTarget, type SnapResult, type SnapTarget } from "./snap-target.ts";
import { projectToPage, type SnapView } from "./snap-view.ts";

/** One move of the pointer. */
export interface SnapQuery {
  /** In logical pixels of the page. */
  readonly place: Vec2;
  readonly radiusPx: number;
  /** The value isn't to snap. */
  readonly free: boolean;
  readonly view: SnapView;
  readonly ray: Ray | null;
  /** In millimetres; null without a grid. */
  readonly gridStep: number | null;
}

/** So far from the drag's line the user points at something else, which the value then lines up with. */
const HOVER_MIN_PX = 24;
const SEEN_END_ON = 1e-9;
const ALONG_WORLD_AXIS = 0.9999;

/** Pulls the value of one drag onto what it nearly reaches. */
export class AxisSnapper {
  readonly #index: SnapIndex;
  readonly #hover: HoverGrid;
  #held: SnapTarget | null = null;

  constructor(index: SnapIndex) {
    this.#index = index;
    this.#hover = new HoverGrid(index.offered);
  }

  /** What the last move snapped to. */
  get current(): SnapTarget | null {
    return this.#held;
  }

  pointAt(value: number): Vec3 {
    const { zero, dir, perUnit = 1 } = this.#index.axis;
    return vecAdd(zero, vecScale(dir, value * perUnit));
  }

  snap(value: number, query: SnapQuery): SnapResult {
    if (query.free || !Number.isFinite(value)) return this.#hold(value, null);
    const here = projectToPage(query.view, this.pointAt(value));
    const next = projectToPage(query.view, this.pointAt(value + 1));
    if (!here || !next) return { value, target: null };
    const pxPerUnit = dist2(here, next);
    if (pxPerUnit <= SEEN_END_ON) return this.#hold(value, null);
    const target = this.#pointedAt(value, query, here, next) ?? this.#near(value, query, pxPerUnit);
    return this.#hold(value, target);
  }

  #hold(value: number, target: SnapTarget | null): SnapResult {
    this.#held = target;
    return { value: target?.value ?? value, target };
  }

  /** What lies under a pointer that has left the drag's line. */
  #pointedAt(value: number, { place, radiusPx, view, ray }: SnapQuery, here: Vec2, next: Vec2): SnapTarget | null {
    if (distanceToLine(place, here, next) <= Math.max(3 * radiusPx, HOVER_MIN_PX)) return null;
    const found = this.#hover.find(place, radiusPx, view, ray);
    const aligned = found && this.#alignedValue(found.feature.s, value);
    return found && aligned !== null ? targetAt(found, this.#index.axis, aligned) : null;
  }

  /** The nearest value at which some part of what moves reaches a position along the axis. */
  #alignedValue(s: number, value: number): number | null {
    const { axis, movers } = this.#index;
    const { zero, dir, perUnit = 1 } = axis;
    const base = vecDot(dir, zero);
    const [nearest = null] = movers
      .map((mover) => (s - base - mover) / perUnit)
      .filter((aligned) => isWithin(aligned, axis))
      .toSorted((a, b) => Math.abs(a - value) - Math.abs(b - value));
    return nearest;
  }

  #near(value: number, { radiusPx, gridStep }: SnapQuery, pxPerUnit: number): SnapTarget | null {
    const { targets } = this.#index;
    const distanceTo = (target: SnapTarget): NearTarget => ({
      target,
      distancePx: Math.abs(target.value - value) * pxPerUnit,
    });
    const reach = radiusPx / pxPerUnit;
    let best: NearTarget | null = null;
    for (let at = countBelow(targets, (target) => target.value, value - reach); at < targets.length; at += 1) {
      const target = targets[at];
      if (!target || target.value > value + reach) break;
      best = nearerTarget(best, distanceTo(target));
    }
    const held = this.#held && this.#held.kind !== "grid" ? distanceTo(this.#held) : null;
    if (held && keepsHeld(held, best, radiusPx)) return held.target;
    return best?.target ?? this.#gridLine(value, gridStep, radiusPx / 2 / pxPerUnit);
  }

  /** Only an axis that runs along one of the world's crosses the lines of the grid evenly. */
  #gridLine(value: number, step: number | null, reach: number): SnapTarget | null {
    const { zero, dir, perUnit = 1 } = this.#index.axis;
    const along = ([0, 1, 2] as const).find((axis) => Math.abs(dir[axis]) >= ALONG_WORLD_AXIS);
    if (along === undefined || step === null || step <= 0) return null;
    const slope = dir[along] * perUnit;
    const line = (Math.round((zero[along] + slope * value) / step) * step - zero[along]) / slope;
    return Math.abs(line - value) <= reach ? { value: line, kind: "grid", label: "Grid" } : null;
  }
}

function distanceToLine([x, y]: Vec2, [ax, ay]: Vec2, [bx, by]: Vec2): number {
  const [dx, dy] = [bx - ax, by - ay];
  return Math.abs((x - ax) * dy - (y - ay) * dx) / Math.hypot(dx, dy);
}
