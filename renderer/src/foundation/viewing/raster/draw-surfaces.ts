import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isClosedMesh } from "#foundation/geometry/is-closed-mesh.ts";
import { cutOutline, heightsOverPlane } from "#foundation/geometry/triangles/cut-outline.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import type { PlaneEquation } from "../section/section-plane.ts";

import { backBrightness, BEHIND, frontBrightness, lightingAt } from "./brightness.ts";
import { clipPolygonToPlane, type Corner } from "./clip-polygon.ts";
import { mixColours, opaquePixel, parseBodyColour, type Rgb } from "./colours.ts";
import { fillCut } from "./fill-cut.ts";
import { fillTriangle, VERTEX_SIZE } from "./fill-triangle.ts";
import { toGridPoint, type GridCamera } from "./grid-camera.ts";
import type { PixelGrid } from "./pixel-grid.ts";
import { IN_SECTION_PLANE, projectVertices, UNSEEN, type ProjectedVertices } from "./project-vertices.ts";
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
  const { vertices, places } = projected;
  const size = VERTEX_SIZE;
  let face = 0;
  let faceCount = 1;
  let paint = paints.ofFace(0);
  for (let triangle = 0, at = 0; at < indices.length; triangle += 1, at += 3) {
    const a = indices[at] ?? 0;
    const b = indices[at + 1] ?? 0;
    const c = indices[at + 2] ?? 0;
    if (triangleFaces[triangle] !== face) {
      face = triangleFaces[triangle] ?? 0;
      faceCount = Math.max(faceCount, face + 1);
      paint = paints.ofFace(face);
    }
    if (places) {
      const placeA = places[a] ?? 0;
      const placeB = places[b] ?? 0;
      const placeC = places[c] ?? 0;
      const shared = placeA & placeB & placeC;
      if (shared & UNSEEN) continue;
      // A face in the plane is the end of what is left, or else the start of what is taken away.
      if (shared & IN_SECTION_PLANE && cut && vecDot(normalAt(mesh, a), cut.plane.normal) < 0) continue;
      if ((placeA | placeB | placeC) & UNSEEN) {
        const corners = seenPart(camera, mesh, [a, b, c], cut);
        const start = writeCorners(projected, camera, corners);
        for (let corner = 2; corner < corners.length; corner += 1) {
          const last = start + corner * size;
          fillTriangle(grid, vertices, start, last - size, last, firstFace + face, paint);
        }
        continue;
      }
    }
    fillTriangle(grid, vertices, a * size, b * size, c * size, firstFace + face, paint);
  }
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

/** Into the room at the end; answers where they begin. */
function writeCorners({ vertices }: ProjectedVertices, camera: GridCamera, corners: readonly Corner[]): number {
  const start = vertices.length - MOST_CORNERS * VERTEX_SIZE;
  for (const [index, { position, normal }] of corners.entries()) {
    const lighting = lightingAt(camera, normal, position);
    const brightness = [frontBrightness(...lighting), backBrightness(...lighting)];
    vertices.set([...toGridPoint(camera, position), ...brightness], start + index * VERTEX_SIZE);
  }
  return start;
}
