import { boundsOfCoordinates } from "#foundation/model/evaluation/face-bounds.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
import { visibleBodiesBounds, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

import {
  ACCENT_COLOUR,
  EDGE_COLOUR,
  EDGE_COLOUR_ON_DARK,
  opaquePixel,
  pixelOfBytes,
  RENDER_BACKGROUNDS,
} from "./colours.ts";
import { downSample } from "./down-sample.ts";
import { drawEdges, keepCutsOnly } from "./draw-edges.ts";
import { drawMarkers } from "./draw-markers.ts";
import { drawSurfaces } from "./draw-surfaces.ts";
import { drawTriad } from "./draw-triad.ts";
import { gridCamera, type GridCamera } from "./grid-camera.ts";
import { PixelGrid } from "./pixel-grid.ts";
import type { SoftwareRenderBody, SoftwareRenderInput } from "./software-render-input.ts";
import { LineBrush, type LineStyle } from "./stamp-lines.ts";

/** Larger pictures are drawn as they come out. */
const MOST_FINE_PIXELS = 1_100_000;
const FINEST = 3;

/**
 * Draws bodies without any graphics device. Answers straight colours, the top row first. Whoever draws several pictures
 * keeps the grid for the next one.
 */
export const renderSoftware = (input: SoftwareRenderInput, grid = new PixelGrid()): Uint8ClampedArray<ArrayBuffer> =>
  downSample(grid, drawPicture(input, grid));

/** The same for whoever is done with a picture before the grid draws the next one: large ones aren't copied out of it. */
export function renderInGrid(input: SoftwareRenderInput, grid: PixelGrid): Uint8ClampedArray<ArrayBuffer> {
  const scale = drawPicture(input, grid);
  const { buffer, byteOffset, byteLength } = grid.colours;
  return scale === 1 ? new Uint8ClampedArray(buffer, byteOffset, byteLength) : downSample(grid, scale);
}

/** Answers how many of the grid's rows and columns make one of the picture's. */
function drawPicture(input: SoftwareRenderInput, grid: PixelGrid): number {
  const { mode, bodies, background, axes = true, markers = [], clip = null } = input;
  const width = Math.max(1, Math.floor(input.width));
  const height = Math.max(1, Math.floor(input.height));
  const fineness = input.supersample ?? (width * height <= MOST_FINE_PIXELS ? 2 : 1);
  const scale = Math.max(1, Math.min(FINEST, Math.floor(fineness)));
  const [red, green, blue, alpha] = RENDER_BACKGROUNDS[background];
  const backgroundPixel = pixelOfBytes(red, green, blue, alpha);
  grid.clear(width * scale, height * scale, backgroundPixel);
  const camera = gridCamera(input.pose, meshBounds(bodies), grid.width, grid.height);
  const brush = new LineBrush(grid, camera, clip);
  if (mode === "wireframe") {
    const pixel = opaquePixel(background === "dark" ? EDGE_COLOUR_ON_DARK : EDGE_COLOUR);
    const wire: LineStyle = { pixel, width: Math.max(1, Math.round(1.2 * scale)), depthTest: false };
    for (const { segments } of bodies.flatMap(({ edges }) => edges)) brush.drawSegments(segments, wire);
  } else if (clip && input.sectionOnly) {
    // Glass is cut as everything else, and so is what X-Ray shows.
    const options = { clip, seeThrough: false, cutFirst: true };
    const { outlines } = drawSurfaces(grid, camera, bodies.map(asSolid), options);
    keepCutsOnly(grid, backgroundPixel, RENDER_BACKGROUNDS[background], input.sectionOnly === "background");
    drawCutOutlines(grid, camera, outlines, scale);
  } else {
    // What is behind glass has to be there before it.
    const glass = bodies.filter(isGlass);
    const ordered = [...bodies.filter((body) => !isGlass(body)), ...glass];
    const { outlines } = drawSurfaces(grid, camera, ordered, { clip, seeThrough: mode === "xray", cutFirst: false });
    if (mode !== "shaded") drawEdges(grid);
    if (mode === "shadedEdges") {
      drawCutOutlines(grid, camera, outlines, scale);
      const line: LineStyle = { pixel: opaquePixel(EDGE_COLOUR), width: scale, depthTest: true };
      for (const { segments } of glass.flatMap(({ edges }) => edges)) brush.drawSegments(segments, line);
    }
  }
  const accent: LineStyle = { pixel: opaquePixel(ACCENT_COLOUR), width: Math.max(2, 3 * scale), depthTest: true };
  for (const { edges, accentEdges = [] } of bodies) {
    for (const { segments } of accentEdges.flatMap((edge) => edges[edge] ?? [])) brush.drawSegments(segments, accent);
  }
  drawMarkers(brush, markers, scale);
  if (axes) drawTriad(brush, camera, scale);
  return scale;
}

/** Where bodies overlap, the cut of one hides that of the other, but not its outline. */
function drawCutOutlines(grid: PixelGrid, camera: GridCamera, outlines: readonly Float32Array[], scale: number): void {
  // They lie in the section plane, and aren't cut by it.
  const brush = new LineBrush(grid, camera, null);
  const line: LineStyle = { pixel: opaquePixel(EDGE_COLOUR), width: scale, depthTest: true };
  for (const outline of outlines) brush.drawSegments(outline, line);
}

const isGlass = ({ opacity = 1 }: SoftwareRenderBody): boolean => opacity < 1;
const asSolid = (body: SoftwareRenderBody): SoftwareRenderBody => ({ ...body, opacity: 1 });

/** The box around all that the bodies show. */
export const meshBounds = (bodies: readonly Pick<SoftwareRenderBody, "id" | "mesh">[]): Bounds | null =>
  visibleBodiesBounds(
    bodies.flatMap(({ id, mesh }) => {
      const bounds = boxOf(mesh);
      return bounds ? { id, ...bounds } : [];
    }),
    [],
    null,
  );

const boxes = new WeakMap<BodyMesh, Bounds | null>();

function boxOf(mesh: BodyMesh): Bounds | null {
  const known = boxes.get(mesh);
  if (known !== undefined) return known;
  const box = boundsOfCoordinates(mesh.positions);
  boxes.set(mesh, box);
  return box;
}
