import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isClosedMesh } from "#foundation/geometry/is-closed-mesh.ts";
import { cutOutline, heightsOverPlane } from "#foundation/geometry/triangles/cut-outline.ts";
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
  const paints = new BodyPaints(body, seeThrough);
  const cutFace = drawTriangles(grid, camera, mesh, clip && heights && { plane: clip, heights }, paints, firstFace);
  const isOpened = clip && heights && !seeThrough && opacity === 1 && reachesBelow(heights) && isSolid(mesh);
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

const solidMeshes = new WeakMap<BodyMesh, boolean>();

function isSolid(mesh: BodyMesh): boolean {
  const known = solidMeshes.get(mesh) ?? isClosedMesh(mesh);
  solidMeshes.set(mesh, known);
  return known;
}

class BodyPaints {
  readonly bodyColour: Rgb;
  readonly #body: SoftwareRenderBody;
  readonly #seeThrough: boolean;
  readonly #byPixel = new Map<number, SurfacePaint>();

  constructor(body: SoftwareRenderBody, seeThrough: boolean) {
    this.#body = body;
    this.#seeThrough = seeThrough;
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
    const paint = this.#byPixel.get(pixel) ?? surfacePaint(colour, this.#body.opacity ?? 1, this.#seeThrough);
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
  let face = 0;
  let faceCount = 1;
  let paint = paints.ofFace(0);
  // The triangles from there on belong to one face and are wholly seen, but aren't drawn yet.
  let start = 0;
  const fillUpTo = (end: number): void => {
    if (end > start) fillTriangles(grid, projected, indices, start, end, firstFace + face, paint);
  };
  for (let triangle = 0, at = 0; at < indices.length; triangle += 1, at += 3) {
    if (triangleFaces[triangle] !== face) {
      fillUpTo(at);
      start = at;
      face = triangleFaces[triangle] ?? 0;
      faceCount = Math.max(faceCount, face + 1);
      paint = paints.ofFace(face);
    }
    if (!places) continue;
    const [a = 0, b = 0, c = 0] = [indices[at], indices[at + 1], indices[at + 2]];
    const placeA = places[a] ?? 0;
    const placeB = places[b] ?? 0;
    const placeC = places[c] ?? 0;
    const shared = placeA & placeB & placeC;
    const isHidden =
      (shared & UNSEEN) !== 0 ||
      // A face in the plane is the end of what is left, or else the start of what is taken away.
      ((shared & IN_SECTION_PLANE) !== 0 && cut !== null && vecDot(normalAt(mesh, a), cut.plane.normal) < 0);
    if (!isHidden && ((placeA | placeB | placeC) & UNSEEN) === 0) continue;
    fillUpTo(at);
    start = at + 3;
    if (isHidden) continue;
    const fan = writeCorners(projected, camera, seenPart(camera, mesh, [a, b, c], cut), mesh.positions.length / 3);
    fillTriangles(grid, projected, fan, 0, fan.length, firstFace + face, paint);
  }
  fillUpTo(indices.length);
  return firstFace + faceCount;
}

const pointAt = (coordinates: Float32Array, vertex: number): Vec3 => [
  coordinates[3 * vertex] ?? 0,
  coordinates[3 * vertex + 1] ?? 0,
  coordinates[3 * vertex + 2] ?? 0,
];

const normalAt = ({ normals }: BodyMesh, vertex: number): Vec3 => pointAt(normals, vertex);

function seenPart(
  { nearPlane }: GridCamera,
  mesh: BodyMesh,
  triangle: readonly number[],
  cut: Cut | null,
): readonly Corner[] {
  const corners = triangle.map((vertex) => ({
    position: pointAt(mesh.positions, vertex),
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

/** Adds the corners of a polygon to the vertices, from that number on, and answers the triangles that it is made of. */
function writeCorners(
  { vertices, gaps }: ProjectedVertices,
  camera: GridCamera,
  corners: readonly Corner[],
  start: number,
): Uint32Array {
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
