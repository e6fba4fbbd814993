import { vecCross, vecDistance, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

/** In millimetres; the numbers of meshes have seven digits. */
const SAME_PLANE = 1e-4;
/** Longer outlines are those of whole faces that could not be meshed. */
const MOST_CORNERS = 500;

/** A corner on the outline of a gap. */
interface Corner {
  /** The number of a vertex of the mesh, which has one for each face that meets there. */
  readonly vertex: number;
  readonly point: Vec3;
  readonly normal: Vec3;
  /** The face beside the outline from here on. */
  readonly face: number;
}

type Filling = readonly [a: Corner, b: Corner, c: Corner];

/**
 * Fills the gaps that are narrower than the width, and any that lie in the plane of a flat face beside them. The library
 * leaves them open where a face runs out into a cusp, or a small one is badly bent.
 */
export function withoutGaps(mesh: BodyMesh, width: number, isFlat: (face: number) => boolean): BodyMesh {
  const fillings = outlinesOfGaps(mesh).flatMap((outline) => {
    const beside = outline.find(({ face, normal }) => isFlat(face) && liesInPlane(outline, normal));
    return filled(outline, (ear) => heightOf(ear) <= width || (beside && looksAlong(ear, beside.normal))) ?? [];
  });
  if (fillings.length === 0) return mesh;

  const { indices, triangleFaces } = mesh;
  const triangles = [
    ...Array.from(triangleFaces, (face, at) => ({ face, corners: [...indices.subarray(3 * at, 3 * at + 3)] })),
    ...fillings.map((corners) => ({ face: corners[0].face, corners: corners.map(({ vertex }) => vertex) })),
  ].toSorted((a, b) => a.face - b.face);
  return {
    ...mesh,
    indices: Uint32Array.from(triangles.flatMap(({ corners }) => corners)),
    triangleFaces: Uint32Array.from(triangles, ({ face }) => face),
  };
}

/** Each runs round its gap like the triangles that would fill it. */
function outlinesOfGaps({ positions, normals, indices, triangleFaces }: BodyMesh): readonly (readonly Corner[])[] {
  const places = new Map<string, number>();
  const placeOf = Array.from({ length: positions.length / 3 }, (_, vertex) => {
    const name = positions.subarray(3 * vertex, 3 * vertex + 3).join(" ");
    const place = places.get(name) ?? places.size;
    places.set(name, place);
    return place;
  });
  const open = new Map<number, readonly [from: number, to: number, face: number]>();
  const nameOf = (from = 0, to = 0): number => from * places.size + to;
  for (let at = 0; at < indices.length; at += 1) {
    const from = indices[at] ?? 0;
    const to = indices[at % 3 === 2 ? at - 2 : at + 1] ?? 0;
    const face = triangleFaces[Math.floor(at / 3)] ?? 0;
    if (!open.delete(nameOf(placeOf[to], placeOf[from])))
      open.set(nameOf(placeOf[from], placeOf[to]), [from, to, face]);
  }

  const next = new Map<number, (readonly [from: number, to: number, face: number])[]>();
  for (const edge of open.values()) {
    const place = placeOf[edge[1]] ?? 0;
    next.set(place, [...(next.get(place) ?? []), edge]);
  }
  const outlines: Corner[][] = [];
  for (const start of next.keys()) {
    const path: { readonly place: number; readonly corner: Corner }[] = [];
    for (let place = start; ;) {
      const seen = path.findIndex((step) => step.place === place);
      if (seen >= 0) outlines.push(path.splice(seen).map(({ corner }) => corner));
      const edge = next.get(place)?.pop();
      if (!edge) break;
      const [to, from, face] = edge;
      path.push({
        place,
        corner: { vertex: from, point: tripleAt(positions, from), normal: tripleAt(normals, from), face },
      });
      place = placeOf[to] ?? 0;
    }
  }
  return outlines;
}

function tripleAt(triples: Float32Array, index: number): Vec3 {
  const [x = 0, y = 0, z = 0] = triples.subarray(3 * index, 3 * index + 3);
  return [x, y, z];
}

/** Cuts off the corner across which the way is shortest, again and again; null where none may be cut off. */
function filled(outline: readonly Corner[], mayCut: (ear: Filling) => boolean | undefined): readonly Filling[] | null {
  if (outline.length > MOST_CORNERS) return null;
  const left = [...outline];
  const triangles: Filling[] = [];
  while (left.length > 2) {
    const ears = left
      .map((corner, index): Filling => [
        left.at(index - 1) ?? corner,
        corner,
        left[(index + 1) % left.length] ?? corner,
      ])
      .toSorted(([a, , b], [c, , d]) => vecDistance(a.point, b.point) - vecDistance(c.point, d.point));
    const ear = ears.find(mayCut);
    if (!ear) return null;
    triangles.push(ear);
    left.splice(left.indexOf(ear[1]), 1);
  }
  return triangles;
}

const areaVector = ([{ point: a }, { point: b }, { point: c }]: Filling): Vec3 => vecCross(vecSub(b, a), vecSub(c, a));

function heightOf(ear: Filling): number {
  const [{ point: a }, { point: b }, { point: c }] = ear;
  return vecLength(areaVector(ear)) / Math.max(vecDistance(a, b), vecDistance(b, c), vecDistance(c, a));
}

const looksAlong = (ear: Filling, normal: Vec3): boolean => vecDot(areaVector(ear), normal) > 0;

const liesInPlane = ([first, ...others]: readonly Corner[], normal: Vec3): boolean =>
  others.every(({ point }) => first && Math.abs(vecDot(vecSub(point, first.point), normal)) < SAME_PLANE);
