import { vecCross, vecDistance, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

/** A corner on the outline of a gap. */
interface Corner {
  /** The number of a vertex of the mesh, which has one for each face that meets there. */
  readonly vertex: number;
  readonly point: Vec3;
  /** The face beside the outline from here on. */
  readonly face: number;
}

type Filling = readonly [a: Corner, b: Corner, c: Corner];

/**
 * Fills the gaps that are narrower than the width. The library leaves them open where a face runs out into a cusp, or a
 * small one is badly bent.
 */
export function withoutGaps(mesh: BodyMesh, width: number): BodyMesh {
  const fillings = outlinesOfGaps(mesh).flatMap((outline) => filled(outline, width) ?? []);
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
function outlinesOfGaps({ positions, indices, triangleFaces }: BodyMesh): readonly (readonly Corner[])[] {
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
      const [x = 0, y = 0, z = 0] = positions.subarray(3 * from, 3 * from + 3);
      path.push({ place, corner: { vertex: from, point: [x, y, z], face } });
      place = placeOf[to] ?? 0;
    }
  }
  return outlines;
}

/** Cuts off the corner across which the way is shortest, again and again; null where the gap is too wide. */
function filled(outline: readonly Corner[], width: number): readonly Filling[] | null {
  const left = [...outline];
  const triangles: Filling[] = [];
  while (left.length > 2) {
    const ears = left.map((corner, at): Filling => [
      left.at(at - 1) ?? corner,
      corner,
      left[(at + 1) % left.length] ?? corner,
    ]);
    const across = ears.map(([before, , after]) => vecDistance(before.point, after.point));
    const best = across.indexOf(Math.min(...across));
    const ear = ears[best];
    if (!ear || heightOf(ear) > width) return null;
    triangles.push(ear);
    left.splice(best, 1);
  }
  return triangles;
}

function heightOf([{ point: a }, { point: b }, { point: c }]: Filling): number {
  const longest = Math.max(vecDistance(a, b), vecDistance(b, c), vecDistance(c, a));
  return vecLength(vecCross(vecSub(b, a), vecSub(c, a))) / longest;
}
