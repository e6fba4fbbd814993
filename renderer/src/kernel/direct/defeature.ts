import { DistinctShapes, numberedShapes } from "#kernel/library/distinct-shapes.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { nearestPlaces, pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { facesOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { removeFaces } from "#kernel/operations/shape-operations.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import type { BodyEdit } from "./body-edit.ts";

const SAME_PLACE = 1e-4;

/**
 * Takes faces off a solid and extends their neighbours over the gap. Null whenever that gives no sound solid. A step
 * that runs out of time meanwhile fails, lest a slower machine should make another body; but where there is another way
 * for that, a search may take only a part of the usual work and of the time.
 */
export async function defeatureWithHistory(
  context: KernelContext,
  shape: TopoDS_Shape,
  faces: readonly TopoDS_Shape[],
  part = 1,
  partOfTime = part,
): Promise<OperationResult | null> {
  const { clock, fullLibrary } = context;
  await clock.waitUncounted(fullLibrary.prepare());
  clock.requireTime();
  try {
    const removed = await removeFaces(context, shape, faces, partOfTime * clock.timeLeftMs, part);
    if (removed) return context.isSolidValid(removed.shape) ? withOwnImages(context, shape, removed) : null;
  } catch (error) {
    if (context.isFailure(error)) throw error;
  }
  clock.requireTime();
  return null;
}

/**
 * The library mixes up faces that lie on one surface, such as two collars of a shaft or the ends of two pins, since it
 * extends each along all of it. So an image that is another face's place, and not the face's own, counts as that one's
 * alone. A face that is left without any has become one that the library knows nothing of, or is gone.
 */
function withOwnImages({ oc }: KernelContext, shape: TopoDS_Shape, removed: OperationResult): OperationResult {
  const faces = numberedShapes(oc, facesOf(oc, shape));
  const images = faces.items.map((face) => removed.history.modified(face));
  const places = new DistinctShapes<TopoDS_Shape>(oc);
  const claims: number[][] = [];
  for (const [number, some] of images.entries()) {
    for (const image of some) (claims[places.add(image, () => image)] ??= []).push(number);
  }
  const unclaimed = facesOf(oc, removed.shape).filter((face) => places.indexOf(face) < 0);
  const liesOn = (number: number, image: TopoDS_Shape): boolean => {
    const face = faces.items[number];
    return !!face && pointToShapeDistance(oc, faceMidNormal(oc, oc.TopoDS.Face(face)).point, image) < SAME_PLACE;
  };
  const touches = (number: number, image: TopoDS_Shape): boolean => {
    const face = faces.items[number];
    return !!face && (nearestPlaces(oc, face, image)?.Value() ?? 0) < SAME_PLACE;
  };
  const own = images.map((some, number): readonly TopoDS_Shape[] => {
    const kept = some.filter((image) => {
      const others = (claims[places.indexOf(image)] ?? []).filter((other) => other !== number);
      return others.length === 0 || liesOn(number, image) || !others.some((other) => liesOn(other, image));
    });
    if (kept.length > 0 || some.length === 0) return kept;
    const unknown = unclaimed.filter((face) => liesOn(number, face));
    // The middle of a face may lie in one of its holes.
    return unknown.length > 0 ? unknown : some.filter((image) => touches(number, image));
  });
  return { ...removed, history: { ...removed.history, modified: (source) => own[faces.indexOf(source)] ?? [] } };
}

/** False, with the body as it was, when the faces at these positions can't be taken off. */
export async function defeature(
  edit: BodyEdit,
  faces: readonly number[],
  part?: number,
  partOfTime?: number,
): Promise<boolean> {
  const raw = faces.map((index) => edit.faceAt(index).face);
  const removed = await defeatureWithHistory(edit.context, edit.body.shape, raw, part, partOfTime);
  if (!removed || !keepsTheRest(edit, removed, faces)) return false;
  edit.apply(removed);
  return true;
}

/**
 * Where nothing can close the gap, as at the end of a shaft, the library may answer with a scrap of the body. The halves
 * in which other systems write round faces may come back as one.
 */
function keepsTheRest({ context, body, topology }: BodyEdit, { history }: OperationResult, gap: readonly number[]) {
  const touched = new Set(gap.flatMap((index) => [index, ...adjacentFaceIndices(topology, index)]));
  const images = new DistinctShapes<TopoDS_Shape>(context.oc);
  const areas: { before: number; after: number; isTouched: boolean }[] = [];
  for (const [index, face] of topology.faces.entries()) {
    const after = history.modified(face);
    const [image] = after;
    const isTouched = touched.has(index);
    if (!image && !isTouched) return false;
    if (!image) continue;
    const whole = (areas[images.add(image, () => image)] ??= {
      before: 0,
      after: after.reduce((sum, piece) => sum + context.describeFace(context.oc.TopoDS.Face(piece)).area, 0),
      isTouched: false,
    });
    whole.before += body.faces[index]?.area ?? 0;
    whole.isTouched ||= isTouched;
  }
  return areas.every(({ before, after, isTouched }) => isTouched || Math.abs(after - before) <= 1e-3 * before);
}
