import { vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { DistinctShapes } from "#kernel/library/distinct-shapes.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { faceNormalAt } from "#kernel/library/geometry/face-normals.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { facesOf, solidsOf } from "#kernel/library/shapes.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { nameMarkedFaces } from "#kernel/operations/pieces/name-marked-faces.ts";
import { splitWithTimeLimit } from "#kernel/operations/shape-operations.ts";
import { splitWithHistory } from "#kernel/operations/splitter.ts";

import { baseKeyOf, type BodyEdit } from "../body-edit.ts";
import { smoothNeighbours } from "../fillets/smooth-neighbours.ts";
import { nameOfPieces } from "../name-of-pieces.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";
import { turnsInsideOut } from "../slabs/room-to-move.ts";
import { simpleOffsetDistance } from "../slabs/simple-offset-distance.ts";
import { extendedSurfaceFace } from "../zone/extended-surface.ts";

import { coneToTip } from "./cone-to-tip.ts";
import type { InnerBorders } from "./inner-borders.ts";

/** Their surfaces cut space into more cells than are worth sorting. */
const MOST_NEIGHBOURS = 12;

export interface BetweenNeighbours {
  /** Its neighbours meet before the face gets to its new place. */
  readonly isFaceLost: boolean;
}

/**
 * Offsets a face whose neighbours are not square to it, such as a hole through a slope: the space that the face, its
 * offset surface and the whole surfaces of its neighbours enclose is added or taken away. Null where that leaves
 * other faces than there were, and between free-form faces, which can take minutes to cut.
 */
export async function offsetBetweenNeighbours(
  edit: BodyEdit,
  pieces: readonly number[],
  distance: number,
  /** What stands on the face stays, and need not count among its neighbours. */
  inner: InnerBorders | null = null,
): Promise<BetweenNeighbours | null> {
  const { context, featureId } = edit;
  const { oc } = context;
  const neighbours = wholeNeighbours(edit, pieces, inner?.edges);
  const own = inner ? [inner.filled] : pieces.map((index) => edit.faceAt(index).face);
  const [first] = own;
  if (!first || !neighbours || turnsInsideOut(oc, first, distance)) return null;

  const margin = edit.diagonal + 10 * Math.abs(distance);
  const extend = (face: TopoDS_Face) => extendedSurfaceFace(context, face, margin);
  const isFreeForm = context.describeFace(first).surface === "other";
  const offsetSurface = (): TopoDS_Face | null => {
    // The offset of a free-form surface can't be carried on, and that of a whole cone fails at its tip.
    const maker = new oc.BRepOffsetAPI_MakeOffsetShape();
    maker.PerformBySimple(isFreeForm ? extend(first) : first, simpleOffsetDistance(oc, first, distance));
    const [moved] = facesOf(oc, maker.Shape());
    return moved && !isFreeForm ? extend(moved) : (moved ?? null);
  };
  const target = coneToTip(oc, first, distance, margin) ?? offsetSurface();
  if (!target) return null;
  const walls = [
    { face: target, name: nameOfPieces(edit, pieces) },
    ...neighbours.map((index) => ({
      face: extend(edit.faceAt(index).face),
      name: { key: edit.keyAt(index), aliases: [] },
    })),
  ];
  const space = boxAround(edit, margin / 2);
  const tools = [...own, ...walls.map(({ face }) => face)];
  const split = isFreeForm
    ? await splitWithTimeLimit(context, [space], tools, await edit.limitOfSplit())
    : splitWithHistory(oc, space, tools);
  if (!split) return null;

  const imagesOf = (face: TopoDS_Shape) => [face, ...split.history.modified(face)];
  const among = (faces: readonly TopoDS_Shape[]) => {
    const images = new DistinctShapes<TopoDS_Shape>(oc);
    for (const image of faces.flatMap(imagesOf)) images.add(image, () => image);
    return (face: TopoDS_Shape) => images.indexOf(face) >= 0;
  };
  const [isOwn, isOutside] = [among(own), among(facesOf(oc, space))];
  const looksAhead = (floor: TopoDS_Face): boolean => {
    const { point, normal } = faceMidNormal(oc, floor);
    return vecDot(normal, faceNormalAt(oc, first, point) ?? normal) * distance < 0;
  };
  const cells = solidsOf(oc, split.shape).filter((cell) =>
    facesOf(oc, cell).some((face) => isOwn(face) && looksAhead(face)),
  );
  const [firstCell, ...otherCells] = cells;
  if (!firstCell || cells.some((cell) => facesOf(oc, cell).some(isOutside))) return null;

  const marks = walls.flatMap(({ face, name }) => imagesOf(face).map((image) => ({ face: image, name })));
  const floorKey = `${featureId}:side:0:0`;
  const before = edit.body.faces.length;
  const room = edit.branch();
  // All at once: one by one, some would touch the others along an edge only.
  const whole = otherCells.length > 0 ? booleanWithHistory(oc, "fuse", firstCell, otherCells) : null;
  const wholeMarks = marks.flatMap((mark) =>
    [mark.face, ...(whole?.history.modified(mark.face) ?? [])].map((face) => ({ face, name: mark.name })),
  );
  room.take(nameMarkedFaces(context, whole?.shape ?? firstCell, wholeMarks, floorKey));
  for (const taken of inner?.spaces(distance) ?? []) room.combine(taken, "cut");
  edit.combine(room.body, distance > 0 ? "join" : "cut");
  const keys = new Set(edit.body.faces.map(baseKeyOf));
  const { length } = edit.body.faces;
  // The free-form sides of letters don't always merge with what carries them on.
  if (length > before + (inner?.edges.size ?? 0) || keys.has(floorKey) || !context.isSolidValid(edit.body.shape))
    return null;
  const isMoved = among([target]);
  return { isFaceLost: !cells.some((cell) => facesOf(oc, cell).some(isMoved)) };
}

/** One piece of each; null where their surfaces can't close a space above the face. */
function wholeNeighbours(
  edit: BodyEdit,
  pieces: readonly number[],
  without: ReadonlySet<number> = new Set(),
): readonly number[] | null {
  const { topology } = edit;
  const isOther = (index: number) => !pieces.includes(index);
  const all = pieces
    .flatMap((index) => (topology.faceEdges[index] ?? []).filter((edge) => !without.has(edge)))
    .flatMap((edge) => (topology.edgeFaces[edge] ?? []).filter(isOther));
  const neighbours = [...new Set(all.map((index) => Math.min(...piecesOfRoundFace(edit, index))))];
  const isFreeForm = neighbours.some((index) => edit.faceAt(index).geom.surface === "other");
  if (isFreeForm || neighbours.length > MOST_NEIGHBOURS) return null;
  return pieces.some((index) => smoothNeighbours(edit, index).some(isOther)) ? null : neighbours;
}

function boxAround({ context: { oc, boundsOf }, body }: BodyEdit, margin: number): TopoDS_Shape {
  const [min, max] = boundsOf(body.shape);
  const spare = vecScale([1, 1, 1], margin);
  const [from, to] = [vecSub(min, spare), vecSub(max, vecScale(spare, -1))];
  return new oc.BRepPrimAPI_MakeBox(new oc.gp_Pnt(...from), new oc.gp_Pnt(...to)).Shape();
}
