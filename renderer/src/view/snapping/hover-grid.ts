import type { Ray } from "#foundation/camera/screen-rays.ts";
import type { ResultBody, ResultFace } from "#foundation/evaluation/result-body.ts";
import type { Bounds } from "#foundation/evaluation/visible-bounds.ts";
import type { Vec2 } from "#foundation/math/vec2.ts";
import type { Vec3 } from "#foundation/math/vec3.ts";

import { boxEntry, distanceToSegment, nearestHit } from "../picking/ray-picks.ts";

import type { SnapTarget } from "./snap-target.ts";
import { isSameView, projectToPage, type SnapView } from "./snap-view.ts";

/** What a drag lines up with when the pointer is over it; `s` is its position along the drag's axis. */
export type HoverCandidate = { readonly s: number; readonly target: SnapTarget } & (
  | { readonly kind: "point"; readonly point: Vec3 }
  | { readonly kind: "segment"; readonly ends: readonly [Vec3, Vec3] }
  | { readonly kind: "face"; readonly body: ResultBody; readonly face: ResultFace }
);

const CELL_PX = 48;
const COLUMNS = 8192;
/** A line over more cells is looked at everywhere. */
const LONG_CELLS = 64;
/** Large models are sorted into cells over several moves of the pointer. */
const BATCH = 3000;
const TRIANGLES_PER_QUERY = 4000;

interface Placed {
  readonly candidate: HoverCandidate;
  readonly from: Vec2;
  readonly to: Vec2;
}

const cellOf = (place: number): number => Math.floor(place / CELL_PX);

function* cellsBetween([ax, ay]: Vec2, [bx, by]: Vec2): Generator<number> {
  for (let row = cellOf(Math.min(ay, by)); row <= cellOf(Math.max(ay, by)); row += 1) {
    for (let column = cellOf(Math.min(ax, bx)); column <= cellOf(Math.max(ax, bx)); column += 1) {
      yield row * COLUMNS + column;
    }
  }
}

/** Finds what lies under the pointer without looking at everything on each move. */
export class HoverGrid {
  readonly #candidates: readonly HoverCandidate[];
  readonly #cells = new Map<number, Placed[]>();
  #long: Placed[] = [];
  #view: SnapView | null = null;
  #next = 0;

  constructor(candidates: readonly HoverCandidate[]) {
    this.#candidates = candidates;
  }

  /** A point wins over a line, and both over a face. */
  find(place: Vec2, radiusPx: number, view: SnapView, ray: Ray | null): HoverCandidate | null {
    if (!this.#view || !isSameView(this.#view, view)) {
      this.#cells.clear();
      this.#long = [];
      this.#next = 0;
      this.#view = view;
    }
    this.#placeMore(view);
    return this.#near(place, radiusPx) ?? (ray && this.#faceUnder(ray));
  }

  #placeMore(view: SnapView): void {
    const end = Math.min(this.#next + BATCH, this.#candidates.length);
    for (const candidate of this.#candidates.slice(this.#next, end)) {
      if (candidate.kind === "face") continue;
      const [start, stop] = candidate.kind === "point" ? [candidate.point, candidate.point] : candidate.ends;
      const [from, to] = [projectToPage(view, start), projectToPage(view, stop)];
      if (from && to) this.#place({ candidate, from, to });
    }
    this.#next = end;
  }

  #place(placed: Placed): void {
    const { from, to } = placed;
    const columns = Math.abs(cellOf(to[0]) - cellOf(from[0])) + 1;
    const rows = Math.abs(cellOf(to[1]) - cellOf(from[1])) + 1;
    if (columns * rows > LONG_CELLS) {
      this.#long.push(placed);
      return;
    }
    for (const cell of cellsBetween(from, to)) {
      const others = this.#cells.get(cell);
      if (others) others.push(placed);
      else this.#cells.set(cell, [placed]);
    }
  }

  #near(place: Vec2, radiusPx: number): HoverCandidate | null {
    const [x, y] = place;
    const cells = cellsBetween([x - radiusPx, y - radiusPx], [x + radiusPx, y + radiusPx]);
    const nearest = { point: Infinity, segment: Infinity };
    const found: { point?: HoverCandidate; segment?: HoverCandidate } = {};
    for (const { candidate, from, to } of [...cells]
      .flatMap((cell) => this.#cells.get(cell) ?? [])
      .concat(this.#long)) {
      const kind = candidate.kind === "point" ? "point" : "segment";
      const distance = distanceToSegment(place, from, to);
      if (distance > radiusPx || distance >= nearest[kind]) continue;
      nearest[kind] = distance;
      found[kind] = candidate;
    }
    return found.point ?? found.segment ?? null;
  }

  #faceUnder(ray: Ray): HoverCandidate | null {
    let [nearest, budget] = [Infinity, TRIANGLES_PER_QUERY];
    let found: HoverCandidate | null = null;
    for (const candidate of this.#candidates) {
      if (candidate.kind !== "face") continue;
      const { body, face } = candidate;
      if (boxEntry(ray, faceBounds(body, face)) >= nearest) continue;
      budget -= face.triangleCount;
      if (budget < 0) break;
      const t = nearestHit(body.mesh, face.triangleStart, face.triangleCount, ray);
      if (t < nearest) [nearest, found] = [t, candidate];
    }
    return found;
  }
}

const knownBounds = new WeakMap<ResultFace, Bounds>();

function faceBounds({ mesh: { positions, indices } }: ResultBody, face: ResultFace): Bounds {
  const known = knownBounds.get(face);
  if (known) return known;
  const min: [number, number, number] = [Infinity, Infinity, Infinity];
  const max: [number, number, number] = [-Infinity, -Infinity, -Infinity];
  for (let at = 3 * face.triangleStart; at < 3 * (face.triangleStart + face.triangleCount); at += 1) {
    for (const axis of [0, 1, 2] as const) {
      const value = positions[3 * (indices[at] ?? 0) + axis] ?? 0;
      min[axis] = Math.min(min[axis], value);
      max[axis] = Math.max(max[axis], value);
    }
  }
  const bounds = { min, max };
  knownBounds.set(face, bounds);
  return bounds;
}
