/*
 * Finds the feature under the pointer: points and lines by their distance on the page, flat faces
 * by casting the pointer's ray. Projected features are sorted into square cells, so a query reads
 * the cells around the pointer and a list of long lines. The cells hold for one view; a query with
 * another view empties them and starts the sorting over, in batches that later queries continue.
 * The list of faces depends on no view and is built once, when a ray first has to decide.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { nearestHit } from "#foundation/geometry/triangles/tree/ray-triangle.ts";
import { faceBounds } from "#foundation/model/evaluation/face-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { boxEntry, distanceToSegment } from "#view/picking/ray-picks.ts";

import type { SnapFeature } from "./snap-features.ts";
import { isSameView, projectToPage, type SnapView } from "./snap-view.ts";

export interface OfferedFeatures {
  readonly body: ResultBody;
  readonly features: readonly SnapFeature[];
}

export interface FoundFeature {
  readonly body: ResultBody;
  readonly feature: SnapFeature;
}

type FoundFace = FoundFeature & { readonly feature: SnapFeature & { readonly kind: "face" } };

const CELL_PX = 48;
/**
 * Makes one number of row and column: row 2, column 3 gives 16387. Columns outside 0 to 8191 share
 * numbers with other rows, which only adds candidates, since #near measures real distances.
 */
const COLUMNS = 8192;
/** A line over more cells is looked at everywhere. */
const LONG_CELLS = 64;
/** Large models are sorted into cells over several moves of the pointer. */
const BATCH = 3000;
const MAX_FACES = 256;
const MAX_TRIANGLES = 20_000;
const TRIANGLES_PER_QUERY = 4000;

/**
 * For a point, both ends are the same place.
 */
interface Placed extends FoundFeature {
  readonly from: Vec2;
  readonly to: Vec2;
}

const cellOf = (place: number): number => Math.floor(place / CELL_PX);

/**
 * Covers the whole rectangle around the two places, so a diagonal across 3 by 3 cells yields all
 * nine.
 */
function* cellsBetween([ax, ay]: Vec2, [bx, by]: Vec2): Generator<number> {
  for (let row = cellOf(Math.min(ay, by)); row <= cellOf(Math.max(ay, by)); row += 1) {
    for (let column = cellOf(Math.min(ax, bx)); column <= cellOf(Math.max(ax, bx)); column += 1) {
      yield row * COLUMNS + column;
    }
  }
}

/** Finds what lies under the pointer without looking at everything on each move. */
export class HoverGrid {
  readonly #offered: readonly OfferedFeatures[];
  readonly #cells = new Map<number, Placed[]>();
  #long: Placed[] = [];
  #faces: readonly FoundFace[] | null = null;
  #view: SnapView | null = null;
  /** The next feature to be sorted into cells. */
  #next = { body: 0, feature: 0 };

  constructor(offered: readonly OfferedFeatures[]) {
    this.#offered = offered;
  }

  /** A point wins over a line, and both over a face. */
  find(place: Vec2, radiusPx: number, view: SnapView, ray: Ray | null): FoundFeature | null {
    if (!this.#view || !isSameView(this.#view, view)) {
      this.#cells.clear();
      this.#long = [];
      this.#next = { body: 0, feature: 0 };
      this.#view = view;
    }
    this.#placeMore(view);
    return this.#near(place, radiusPx) ?? (ray && this.#faceUnder(ray));
  }

  /**
   * Resumes at #next and takes up to BATCH features, counting the skipped faces too. With bodies
   * of 2000 and 4000 features, the first call ends at feature 1000 of the second body; until later
   * calls get further, the rest can't be found.
   */
  #placeMore(view: SnapView): void {
    let left = BATCH;
    while (left > 0) {
      const { body: at, feature: start } = this.#next;
      const offered = this.#offered[at];
      if (!offered) return;
      const { body, features } = offered;
      const end = Math.min(start + left, features.length);
      for (const feature of features.slice(start, end)) {
        // Where a curved face begins is no point that people see.
        if (feature.kind === "face" || feature.kind === "fillet") continue;
        const from = projectToPage(view, feature.kind === "edge" ? feature.ends[0] : feature.anchor);
        const to = feature.kind === "edge" ? projectToPage(view, feature.ends[1]) : from;
        if (from && to) this.#place({ body, feature, from, to });
      }
      left -= end - start;
      this.#next = end < features.length ? { body: at, feature: end } : { body: at + 1, feature: 0 };
    }
  }

  #place(placed: Placed): void {
    const { from, to } = placed;
    const columns = Math.abs(cellOf(to[0]) - cellOf(from[0])) + 1;
    const rows = Math.abs(cellOf(to[1]) - cellOf(from[1])) + 1;
    // A diagonal from (0, 0) to (480, 480) spans 11 by 11 cells, 121 in all, and goes to the long
    // list.
    if (columns * rows > LONG_CELLS) {
      this.#long.push(placed);
      return;
    }
    for (const cell of cellsBetween(from, to)) addToList(this.#cells, cell, placed);
  }

  #near(place: Vec2, radiusPx: number): FoundFeature | null {
    const [x, y] = place;
    const cells = cellsBetween([x - radiusPx, y - radiusPx], [x + radiusPx, y + radiusPx]);
    const nearest = { point: Infinity, line: Infinity };
    const found: { point?: FoundFeature; line?: FoundFeature } = {};
    for (const placed of [...cells].flatMap((cell) => this.#cells.get(cell) ?? []).concat(this.#long)) {
      const kind = placed.feature.kind === "edge" ? "line" : "point";
      const distance = distanceToSegment(place, placed.from, placed.to);
      // A line can turn up once for each cell it shares with the search; the strict comparison
      // drops the repeats, and the first of equally near features stays.
      if (distance > radiusPx || distance >= nearest[kind]) continue;
      nearest[kind] = distance;
      found[kind] = placed;
    }
    return found.point ?? found.line ?? null;
  }

  #faceUnder(ray: Ray): FoundFeature | null {
    this.#faces ??= firstFaces(this.#offered);
    let [nearest, budget] = [Infinity, TRIANGLES_PER_QUERY];
    let found: FoundFeature | null = null;
    for (const candidate of this.#faces) {
      const { body, feature } = candidate;
      const { face } = feature;
      const bounds = faceBounds(body.mesh, face);
      if (!bounds || boxEntry(ray, bounds) >= nearest) continue;
      // Only faces whose box the ray enters before the nearest hit use up the budget. The first
      // that doesn't fit ends the search, with the best hit so far as the result.
      budget -= face.triangleCount;
      if (budget < 0) break;
      const t = nearestHit(body.mesh, face.triangleStart, face.triangleCount, ray);
      if (t < nearest) [nearest, found] = [t, candidate];
    }
    return found;
  }
}

/** No more than can be looked through on every move. */
function firstFaces(offered: readonly OfferedFeatures[]): readonly FoundFace[] {
  const faces: FoundFace[] = [];
  let triangles = 0;
  for (const { body, features } of offered) {
    for (const feature of features) {
      // Checked before a face is added, so the last one may take the total past MAX_TRIANGLES.
      if (faces.length === MAX_FACES || triangles >= MAX_TRIANGLES) return faces;
      if (feature.kind !== "face") continue;
      faces.push({ body, feature });
      triangles += feature.face.triangleCount;
    }
  }
  return faces;
}
