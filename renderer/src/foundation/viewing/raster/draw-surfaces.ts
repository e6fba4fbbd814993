import { vecAt, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { cutOutline, heightsOverPlane } from "#foundation/geometry/triangles/cut-outline.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import type { PlaneEquation } from "../section/section-plane.ts";

import { backBrightness, BEHIND, frontBrightness, lightingAt } from "./brightness.ts";
import { clipPolygonToPlane, type Corner } from "./clip-polygon.ts";
import { mixColours, opaquePixel, parseBodyColour, type Rgb } from "./colours.ts";
import { fillCut } from "./fill-cut.ts";
import { fillTriangles } from "./fill-triangles.ts";
import { toGridPoint, type GridCamera } from "./grid-camera.ts";
import type { PixelGrid } from "./pixel-grid.ts";
import {
  gapAt,
  IN_SECTION_PLANE,
  projectVertices,
  UNSEEN,
  VERTEX_SIZE,
  type ProjectedVertices,
} from "./project-vertices.ts";
import type { SoftwareRenderBody } from "./software-render-input.ts";
import { shadeOf, surfacePaint, type SurfacePaint } from "./surface-paint.ts";

export interface SurfaceOptions {
  /** Takes away the points with p · normal > offset. */
  readonly clip: PlaneEquation | null;
  /** Shows what is behind each surface, and no cuts. */
  readonly seeThrough: boolean;
  /** The cut is seen also where a face lies in the plane. */
  readonly cutFirst: boolean;
}

export interface DrawnSurfaces {
  /**
   * By body: the number on the grid of its first face, with the next free number at the end. The last number of a body is
   * that of its cut.
   */
  readonly starts: readonly number[];
  /** Where the section cuts the bodies: six numbers for each segment. */
  readonly outlines: readonly Float32Array[];
}

/** How far the filling of a cut stands behind the plane, or before it. */
const CUT_SHIFT = 1e-5;

export function drawSurfaces(
  grid: PixelGrid,
  camera: GridCamera,
  bodies: readonly SoftwareRenderBody[],
  options: SurfaceOptions,
): DrawnSurfaces {
  const starts = [1];
  const outlines: Float32Array[] = [];
  for (const body of bodies) {
    const { cutFace, outline } = drawBody(grid, camera, body, options, starts.at(-1) ?? 1);
    starts.push(cutFace + 1);
    if (outline) outlines.push(outline);
  }
  return { starts, outlines };
}

function drawBody(
  grid: PixelGrid,
  camera: GridCamera,
  body: SoftwareRenderBody,
  { clip, seeThrough, cutFirst }: SurfaceOptions,
  firstFace: number,
): { readonly cutFace: number; readonly outline?: Float32Array } {
  const { mesh, opacity = 1 } = body;
  const heights = clip && heightsOverPlane(mesh.positions, clip);
  const isOpaque = !seeThrough && opacity === 1;
  const hidesBacks = isOpaque && !clip && !camera.nearPlane && body.isSolid === true && isClosed(mesh);
  const paints = new BodyPaints(body, seeThrough, !hidesBacks);
  const cutFace = drawTriangles(grid, camera, mesh, clip && heights && { plane: clip, heights }, paints, firstFace);
  const isOpened = clip && heights && isOpaque && reachesBelow(heights) && isClosed(mesh);
  if (!isOpened) return { cutFace };
  const outline = cutOutline(mesh, heights);
  fillCut(grid, camera, outline, clip, {
    face: cutFace,
    pixel: shadeOf(paints.bodyColour, BEHIND),
    shift: cutFirst ? -CUT_SHIFT : CUT_SHIFT,
  });
  return { cutFace, outline };
}

const reachesBelow = (heights: Float64Array): boolean => heights.some((height) => height < 0);

const closedMeshes = new WeakMap<BodyMesh, boolean>();

function isClosed(mesh: BodyMesh): boolean {
  const known = closedMeshes.get(mesh) ?? isClosedMesh(mesh);
  closedMeshes.set(mesh, known);
  return known;
}

class BodyPaints {
  readonly bodyColour: Rgb;
  readonly #body: SoftwareRenderBody;
  readonly #seeThrough: boolean;
  readonly #showsBacks: boolean;
  readonly #byPixel = new Map<number, SurfacePaint>();

  constructor(body: SoftwareRenderBody, seeThrough: boolean, showsBacks: boolean) {
    this.#body = body;
    this.#seeThrough = seeThrough;
    this.#showsBacks = showsBacks;
    this.bodyColour = this.#tinted(parseBodyColour(body.color));
  }

  #tinted(colour: Rgb): Rgb {
    const { tint } = this.#body;
    return tint ? mixColours(colour, tint.color, tint.amount) : colour;
  }

  ofFace(face: number): SurfacePaint {
    const { faceColours, faceTints } = this.#body;
    const own = faceColours?.get(face);
    const base = own === undefined ? this.bodyColour : this.#tinted(parseBodyColour(own));
    const tint = faceTints?.get(face);
    const colour = tint ? mixColours(base, tint.color, tint.amount) : base;
    const pixel = opaquePixel(colour);
    const paint =
      this.#byPixel.get(pixel) ?? surfacePaint(colour, this.#body.opacity ?? 1, this.#seeThrough, this.#showsBacks);
    this.#byPixel.set(pixel, paint);
    return paint;
  }
}

interface Cut {
  readonly plane: PlaneEquation;
  /** Of the vertices over the plane. */
  readonly heights: Float64Array;
}

/** A triangle cut by two planes has up to five corners. */
const MOST_CORNERS = 5;

/** Answers the number that comes after those of the faces. */
function drawTriangles(
  grid: PixelGrid,
  camera: GridCamera,
  mesh: BodyMesh,
  cut: Cut | null,
  paints: BodyPaints,
  firstFace: number,
): number {
  const { indices, triangleFaces } = mesh;
  const projected = projectVertices(mesh, camera, cut?.heights ?? null, MOST_CORNERS);
  const { places } = projected;
  let faceCount = 1;
  for (let start = 0, end = 0; start < indices.length; start = end) {
    const face = triangleFaces[start / 3] ?? 0;
    end = 3 * endOfFace(triangleFaces, start / 3, indices.length / 3);
    faceCount = Math.max(faceCount, face + 1);
    const paint = paints.ofFace(face);
    const fill: Fill = (corners, from, to) =>
      fillTriangles(grid, projected, corners, from, to, firstFace + face, paint);
    if (places) fillSeenParts({ mesh, camera, cut, projected, places }, start, end, fill);
    else fill(indices, start, end);
  }
  return firstFace + faceCount;
}

function endOfFace(triangleFaces: Uint32Array, start: number, count: number): number {
  const face = triangleFaces[start];
  let end = start + 1;
  while (end < count && triangleFaces[end] === face) end += 1;
  return end;
}

type Fill = (indices: Uint32Array, start: number, end: number) => void;

interface CutMesh {
  readonly mesh: BodyMesh;
  readonly camera: GridCamera;
  readonly cut: Cut | null;
  readonly projected: ProjectedVertices;
  readonly places: Uint8Array;
}

/** Leaves out of a face what the section takes away, and what is too near to the eye. */
function fillSeenParts(cutMesh: CutMesh, start: number, end: number, fill: Fill): void {
  const { mesh, cut, places } = cutMesh;
  const { indices } = mesh;
  // From there on, the triangles are wholly seen, but aren't drawn yet.
  let waiting = start;
  for (let at = start; at < end; at += 3) {
    const a = indices[at] ?? 0;
    const b = indices[at + 1] ?? 0;
    const c = indices[at + 2] ?? 0;
    const placeA = places[a] ?? 0;
    const placeB = places[b] ?? 0;
    const placeC = places[c] ?? 0;
    const shared = placeA & placeB & placeC;
    const isGone =
      (shared & UNSEEN) !== 0 ||
      // A face in the plane is the end of what is left, or else the start of what is taken away.
      ((shared & IN_SECTION_PLANE) !== 0 && cut !== null && vecDot(normalAt(mesh, a), cut.plane.normal) < 0);
    if (!isGone && ((placeA | placeB | placeC) & UNSEEN) === 0) continue;
    if (at > waiting) fill(indices, waiting, at);
    waiting = at + 3;
    if (isGone) continue;
    const fan = writeCorners(cutMesh, seenPart(cutMesh, [a, b, c]));
    fill(fan, 0, fan.length);
  }
  if (end > waiting) fill(indices, waiting, end);
}

const normalAt = ({ normals }: BodyMesh, vertex: number): Vec3 => vecAt(normals, vertex);

function seenPart({ mesh, camera: { nearPlane }, cut }: CutMesh, triangle: readonly number[]): readonly Corner[] {
  const corners = triangle.map((vertex) => ({
    position: vecAt(mesh.positions, vertex),
    normal: normalAt(mesh, vertex),
  }));
  const kept = cut
    ? clipPolygonToPlane(
        corners,
        triangle.map((vertex) => cut.heights[vertex] ?? 0),
      )
    : corners;
  return nearPlane
    ? clipPolygonToPlane(
        kept,
        kept.map(({ position }) => vecDot(position, nearPlane.normal) - nearPlane.offset),
      )
    : kept;
}

/** Adds the corners of a polygon to the vertices, and answers the triangles that it is made of. */
function writeCorners(
  { mesh, camera, projected: { vertices, gaps } }: CutMesh,
  corners: readonly Corner[],
): Uint32Array {
  const start = mesh.positions.length / 3;
  const fan: number[] = [];
  for (const [index, { position, normal }] of corners.entries()) {
    const lighting = lightingAt(camera, normal, position);
    const brightness = [frontBrightness(...lighting), backBrightness(...lighting)];
    const [x, y, depth] = toGridPoint(camera, position);
    vertices.set([x, y, depth, ...brightness], (start + index) * VERTEX_SIZE);
    gaps[start + index] = (gapAt(y, camera.height) << 16) | gapAt(x, camera.width);
    if (index >= 2) fan.push(start, start + index - 1, start + index);
  }
  return Uint32Array.from(fan);
}
