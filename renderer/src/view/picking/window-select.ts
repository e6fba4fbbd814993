/*
 * Works out which bodies, meshes, faces, edges and sketch profiles a dragged box takes.
 * `windowSelect` hands one `WindowSelection` to a helper for each body and sketch, which weighs
 * two things: keys, telling what was seen, and projected geometry, telling where it lies. For
 * parts of bodies, a window needs a visible key and geometry wholly inside, while a crossing box
 * goes by touched keys alone. With `selectThrough`, geometry decides by itself. `mergeSelection`
 * can then join the result to an earlier selection.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAt, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { referenceMeshIdOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import {
  pointInRectangle,
  polygonTouchesRectangle,
  segmentTouchesRectangle,
  type ScreenRectangle,
} from "./screen-rectangle.ts";
import { selectionKey } from "./selection-key.ts";

/** In the order in which Tab goes through them. */
export const SELECTION_FILTERS = [
  { id: "all", key: "A", label: "All", hint: "All items" },
  { id: "bodies", key: "B", label: "Bodies", hint: "Bodies only" },
  { id: "faces", key: "F", label: "Faces", hint: "Faces only" },
  { id: "edges", key: "E", label: "Edges", hint: "Edges only" },
] as const;
export type SelectionFilter = (typeof SELECTION_FILTERS)[number]["id"];

/** "window" takes what lies wholly inside, "crossing" all that the box touches. */
export type BoxMode = "window" | "crossing";

/** Drawn to the right a box takes only what is inside. */
export const boxSelectionMode = (startX: number, endX: number): BoxMode => (endX >= startX ? "window" : "crossing");

export interface WindowSelection {
  /** In pixels of the view. */
  readonly rectangle: ScreenRectangle;
  readonly mode: BoxMode;
  readonly filter: SelectionFilter;
  readonly bodies: readonly ResultBody[];
  readonly sketches: readonly EvaluatedSketch[];
  /** Null for what lies behind the eye. */
  readonly project: (point: Vec3) => Vec2 | null;
  /** The keys of what is seen anywhere in the view; needed for "window" unless hidden things count too. */
  readonly visibleKeys: ReadonlySet<string>;
  /** The keys of what is seen within the box. */
  readonly touchedKeys: ReadonlySet<string>;
  /** Hidden things count too. */
  readonly selectThrough: boolean;
}

/** What a box selects: bodies in their order, and then profiles of sketches. */
export function windowSelect(selection: WindowSelection): readonly SelectionItem[] {
  const { bodies, sketches, filter } = selection;
  const items = bodies.flatMap((body) => itemsOfBody(body, selection));
  // Profiles have no filter of their own, so they come only with "all".
  return filter === "all" ? [...items, ...sketches.flatMap((sketch) => profilesOf(sketch, selection))] : items;
}

/**
 * Gives the body as one item, or its faces or edges one by one, depending on the filter.
 */
function itemsOfBody(body: ResultBody, selection: WindowSelection): readonly SelectionItem[] {
  const { filter, mode, selectThrough, visibleKeys, touchedKeys } = selection;
  const { mesh, id: bodyId } = body;
  const isSeen = (item: SelectionItem): boolean => selectThrough || visibleKeys.has(selectionKey(item));
  const isTouched = (item: SelectionItem): boolean => touchedKeys.has(selectionKey(item));
  const faces = body.faces.map((face) => ({ face, item: { kind: "face", bodyId, faceKey: face.key } as const }));
  const edges = body.edges.map((edge) => ({ edge, item: { kind: "edge", bodyId, edgeKey: edge.key } as const }));
  // Shared by all faces of the body, so a vertex between two faces is projected once. Creating it
  // projects nothing yet.
  const corners = new MeshOnScreen(mesh, selection);

  if (filter === "all" || filter === "bodies") {
    // A section shows the cut, which is the body itself, in place of the faces behind it.
    const parts = [{ kind: "body", bodyId } as const, ...[...faces, ...edges].map(({ item }) => item)];
    // One key among the body, its faces and its edges is enough to count as seen or touched. In a
    // window that test comes first, which spares projecting the vertices of a hidden body. Three
    // indices make a triangle, so 36 of them give a count of 12.
    const isTaken =
      mode === "window"
        ? parts.some(isSeen) && corners.isInside(0, mesh.indices.length / 3)
        : selectThrough
          ? corners.touches(0, mesh.indices.length / 3)
          : parts.some(isTouched);
    // A reference mesh comes along as a body, but is selected under its mesh id: in the tests
    // "mesh:m" gives the item "m".
    const meshId = referenceMeshIdOf(bodyId);
    if (isTaken) return [meshId === null ? { kind: "body", bodyId } : { kind: "mesh", meshId }];
    return [];
  }
  // Such a mesh is taken only as a whole, so filtering by faces or edges finds nothing on it.
  if (referenceMeshIdOf(bodyId) !== null) return [];
  if (filter === "faces") {
    return faces.flatMap(({ face: { triangleStart, triangleCount }, item }) => {
      if (mode === "window") return isSeen(item) && corners.isInside(triangleStart, triangleCount) ? [item] : [];
      return (selectThrough ? corners.touches(triangleStart, triangleCount) : isTouched(item)) ? [item] : [];
    });
  }
  return edges.flatMap(({ edge, item }) => {
    if (mode === "window") return isSeen(item) && isEdgeInside(edge.segments, selection) ? [item] : [];
    return (selectThrough ? edgeTouches(edge.segments, selection) : isTouched(item)) ? [item] : [];
  });
}

/**
 * Testing the ends suffices: a rectangle is convex, so a segment with both ends inside lies
 * inside. One end without a place in the view rules out the edge.
 */
function isEdgeInside(segments: Float32Array, { project, rectangle }: WindowSelection): boolean {
  for (let end = 0; end < segments.length / 3; end += 1) {
    const place = project(vecAt(segments, end));
    if (!place || !pointInRectangle(place, rectangle)) return false;
  }
  // An edge without segments passes the loop untested, but has nothing that could be inside.
  return segments.length > 0;
}

function edgeTouches(segments: Float32Array, { project, rectangle }: WindowSelection): boolean {
  for (let end = 0; end < segments.length / 3; end += 2) {
    const [from, to] = [project(vecAt(segments, end)), project(vecAt(segments, end + 1))];
    // Both ends need a place in the view; a segment that runs behind the eye is passed over, and
    // the next may still touch.
    if (from && to && segmentTouchesRectangle(from, to, rectangle)) return true;
  }
  return false;
}

/** A mesh's triangles in the view; each corner is projected once, and only when it matters. */
class MeshOnScreen {
  readonly #mesh: ResultBody["mesh"];
  readonly #selection: WindowSelection;
  /**
   * By vertex, not by corner, since triangles share vertices. Null is kept as well, for a vertex
   * without a place in the view, so only `undefined` means that it has yet to be projected.
   */
  readonly #places = new Map<number, Vec2 | null>();

  constructor(mesh: ResultBody["mesh"], selection: WindowSelection) {
    this.#mesh = mesh;
    this.#selection = selection;
  }

  isInside(firstTriangle: number, count: number): boolean {
    // Counts corners, three for each triangle: a first triangle of 4 and a count of 2 cover the
    // corners 12 to 17.
    for (let at = 3 * firstTriangle; at < 3 * (firstTriangle + count); at += 1) {
      const place = this.#placeOf(at);
      if (!place || !pointInRectangle(place, this.#selection.rectangle)) return false;
    }
    // An empty run passes the loop but isn't inside.
    return count > 0;
  }

  touches(firstTriangle: number, count: number): boolean {
    for (let at = 3 * firstTriangle; at < 3 * (firstTriangle + count); at += 3) {
      const [a, b, c] = [this.#placeOf(at), this.#placeOf(at + 1), this.#placeOf(at + 2)];
      // Stops at the first triangle that touches, so the remaining vertices stay unprojected.
      // Triangles partly behind the eye are skipped.
      if (a && b && c && polygonTouchesRectangle([a, b, c], this.#selection.rectangle)) return true;
    }
    return false;
  }

  /**
   * `corner` is a position in `indices`, which leads to the vertex.
   */
  #placeOf(corner: number): Vec2 | null {
    const vertex = this.#mesh.indices[corner] ?? 0;
    const known = this.#places.get(vertex);
    if (known !== undefined) return known;
    const place = this.#selection.project(vecAt(this.#mesh.positions, vertex));
    this.#places.set(vertex, place);
    return place;
  }
}

function profilesOf(
  { featureId, profiles }: EvaluatedSketch,
  { mode, project, rectangle, touchedKeys }: WindowSelection,
): readonly SelectionItem[] {
  return profiles.flatMap(({ key: regionKey, outline }) => {
    const item = { kind: "sketchProfile", featureId, regionKey } as const;
    const places = outline.map(project).filter((place) => place !== null);
    // Leaving out points behind the eye would join the wrong neighbours into another polygon, so
    // geometry counts only when each point has a place. A touched key still takes the profile in a
    // crossing box.
    const isWhole = places.length === outline.length && places.length > 0;
    const isTaken =
      mode === "window"
        ? isWhole && places.every((place) => pointInRectangle(place, rectangle))
        : touchedKeys.has(selectionKey(item)) || (isWhole && polygonTouchesRectangle(places, rectangle));
    return isTaken ? [item] : [];
  });
}

/** The found items in place of the selection, or after it. */
export function mergeSelection(
  selection: readonly SelectionItem[],
  found: readonly SelectionItem[],
  additive: boolean,
): readonly SelectionItem[] {
  // An empty find therefore clears the selection when nothing is to be added to it.
  if (!additive) return found;
  // Items selected before keep their order, and what is found again isn't moved to the end.
  const keys = new Set(selection.map(selectionKey));
  return [...selection, ...found.filter((item) => !keys.has(selectionKey(item)))];
}
