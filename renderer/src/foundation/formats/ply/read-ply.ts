/*
 * Reads a PLY mesh into triangles and a single colour drawn from its vertices. A header without
 * vertices, faces, coordinates or corner lists is refused before any row is read. Then the rows of
 * all elements are walked in header order, even those of no use here, because that is what moves
 * the reader on to the next element. Triangles are built only after the walk, when all points are
 * known.
 */
import { addPolygon } from "../mesh-files/add-polygon.ts";
import { singleMeshFile, type ImportedMeshFile, type ReadProgress } from "../mesh-files/imported-mesh-file.ts";
import { MeanColour } from "../mesh-files/mean-colour.ts";
import { MeshAccumulator } from "../mesh-files/mesh-accumulator.ts";

import { readPlyHeader, type PlyElement } from "./ply-header.ts";
import { plyRowReader } from "./ply-rows.ts";

/**
 * Gives the place of the first scalar property with one of the names, or -1. Lists are passed
 * over, as their values don't land in the row's scalars.
 */
const scalarAt = ({ properties }: PlyElement, ...names: readonly string[]): number =>
  properties.findIndex(({ name, countType }) => !countType && names.includes(name));

export function readPly(bytes: Uint8Array, fileName: string, onProgress: ReadProgress): ImportedMeshFile {
  const header = readPlyHeader(bytes, fileName);
  const [vertex, face] = ["vertex", "face"].map((wanted) => header.elements.find(({ name }) => name === wanted));
  const fault = (what: string): Error => new Error(`"${fileName}" ${what}`);
  if (!vertex?.count) throw fault("has no vertices.");
  if (!face?.count) {
    throw fault("is a point cloud with no triangle faces; mesh it first before importing as a reference mesh.");
  }
  const [x, y, z] = [scalarAt(vertex, "x"), scalarAt(vertex, "y"), scalarAt(vertex, "z")];
  if (Math.min(x, y, z) < 0) throw fault("vertices are missing x/y/z coordinates.");
  const cornersAt = face.properties.findIndex(
    ({ name, countType }) => countType && /^vertex_ind(ices|ex)$/u.test(name),
  );
  if (cornersAt < 0) throw fault("face element is missing vertex_indices.");
  const [r, g, b] = [scalarAt(vertex, "red", "r"), scalarAt(vertex, "green", "g"), scalarAt(vertex, "blue", "b")];
  // One missing channel gives -1 and makes the whole mesh count as uncoloured.
  const isColoured = Math.min(r, g, b) >= 0;
  // Float channels are taken as 0 to 1 and others as 0 to 255, so a byte of 51 becomes 0.2. The
  // type of red decides for all three.
  const brightest = vertex.properties[r]?.type.isFloat ? 1 : 255;

  const points: number[] = [];
  const colour = new MeanColour();
  // Faces may come before their vertices.
  const faces: (readonly number[])[] = [];
  const readRows = plyRowReader(bytes, header, fileName);
  for (const element of header.elements) {
    readRows(element, ({ scalars, lists }) => {
      if (element === face) faces.push(lists[cornersAt] ?? []);
      if (element !== vertex) return;
      points.push(scalars[x] ?? NaN, scalars[y] ?? NaN, scalars[z] ?? NaN);
      if (isColoured)
        colour.add([(scalars[r] ?? 0) / brightest, (scalars[g] ?? 0) / brightest, (scalars[b] ?? 0) / brightest]);
    });
    if (element === vertex) onProgress(0.5);
    if (element === face) onProgress(0.95);
  }

  const triangles = new MeshAccumulator(faces.length);
  const skipped = faces.reduce((sum, corners) => sum + addFace(triangles, points, corners), 0);
  const warnings = skipped > 0 ? [`${skipped} out-of-range face vertex reference(s) skipped`] : [];
  const file = singleMeshFile("ply", fileName, { mesh: triangles.finish(), color: colour.hex() }, warnings);
  onProgress(1);
  return file;
}

/** Answers how many of its pieces were skipped for naming vertices that aren't there. */
function addFace(triangles: MeshAccumulator, points: readonly number[], corners: readonly number[]): number {
  // Points hold three numbers for each vertex: with 4 vertices, corner 3 gives 9 < 12 and exists,
  // corner 4 gives 12 and doesn't.
  const exists = (corner: number): boolean => Number.isInteger(corner) && corner >= 0 && 3 * corner < points.length;
  if (corners.length < 3 || corners.every((corner) => exists(corner))) {
    addPolygon(triangles, points, corners);
    return 0;
  }
  const [first = 0] = corners;
  // All triangles of the fan share the first corner, so without it the face is lost and counts as
  // one piece.
  if (!exists(first)) return 1;
  let skipped = 0;
  // With 4 vertices, corners 0 1 9 2 3 lose the triangles 0 1 9 and 0 9 2, keep 0 2 3, and answer
  // 2.
  for (let at = 2; at < corners.length; at++) {
    const [second = 0, third = 0] = [corners[at - 1], corners[at]];
    if (exists(second) && exists(third)) triangles.add(points, first, second, third);
    else skipped++;
  }
  return skipped;
}
