import type { GeomAbs_SurfaceType } from "replicad-opencascadejs";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { MODELLING_LIMIT_MS } from "#kernel/full-library/client.ts";
import { shapeFromBytes, shapeToBytes } from "#kernel/full-library/shape-bytes.ts";
import type { ShapeWithImages } from "#kernel/full-library/worker/face-images.ts";
import { DistinctShapes, numberedShapes } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { facesOf, require3dShape } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import type { OperationHistory, OperationResult } from "#kernel/topology/operation-history.ts";

// The operations of the complete library on the kernel's own shapes. What comes back is all new objects, and unchecked.
// Each rejects with an ordinary error when the library throws, crashes or runs out of time.

type Libraries = Pick<KernelContext, "oc" | "fullLibrary">;

/** Extends the neighbours of the faces until they close the gap; null when the library finds no way. */
export async function removeFaces(
  { oc, fullLibrary }: Libraries,
  shape: TopoDS_Shape,
  faces: readonly TopoDS_Shape[],
  limitMs?: number,
  partOfWork = 1,
): Promise<OperationResult | null> {
  const all = numberedShapes(oc, facesOf(oc, shape));
  const numbers = faces.map((face) => all.indexOf(face));
  if (numbers.length === 0 || numbers.includes(-1)) return null;
  const answer = await fullLibrary.run("removeFaces", [shapeToBytes(oc, shape), numbers, partOfWork], limitMs);
  return answer && withHistory(oc, answer, [shape], "Removing faces");
}

/** A split that can be stopped, for free-form tools. The history knows the tools' faces too; null for errors. */
export async function splitWithTimeLimit(
  { oc, fullLibrary }: Libraries,
  shapes: readonly TopoDS_Shape[],
  tools: readonly TopoDS_Shape[],
  limitMs?: number,
): Promise<OperationResult | null> {
  const toBytes = (shape: TopoDS_Shape) => shapeToBytes(oc, shape);
  const answer = await fullLibrary.run("split", [shapes.map(toBytes), tools.map(toBytes)], limitMs);
  return answer && withHistory(oc, answer, [...shapes, ...tools], "The split");
}

/** The faces keep their order, but all become free-form. */
export async function scaleUnequally(
  { oc, fullLibrary }: Libraries,
  shape: TopoDS_Shape,
  centre: Vec3,
  factors: Vec3,
): Promise<TopoDS_Shape> {
  return shapeFromBytes(oc, await fullLibrary.run("scale", [shapeToBytes(oc, shape), centre, factors]));
}

/** With the number of calls that the library made for it. */
export async function healShape(
  { oc, fullLibrary }: Libraries,
  shape: TopoDS_Shape,
  mostCalls: number,
): Promise<{ readonly shape: TopoDS_Shape | null; readonly calls: number }> {
  // The calls are what counts. This ends only work that makes none, also on a busy machine.
  const limitMs = 5 * MODELLING_LIMIT_MS;
  const healed = await fullLibrary.run("heal", [shapeToBytes(oc, shape), mostCalls], limitMs);
  // Nobody knows what state the library is in.
  if (healed.calls >= mostCalls) fullLibrary.stop();
  return { shape: healed.shape && shapeFromBytes(oc, healed.shape), calls: healed.calls };
}

/** The faces keep their order; cylinders and the like take the place of swept surfaces that are just that. */
export async function withPlainSweeps(
  { oc, fullLibrary }: Libraries,
  shape: TopoDS_Shape,
): Promise<TopoDS_Shape | null> {
  const plain = await fullLibrary.run("plainSweeps", [shapeToBytes(oc, shape)]);
  return plain && shapeFromBytes(oc, plain);
}

const SWEPT: ReadonlySet<GeomAbs_SurfaceType> = new Set(["GeomAbs_SurfaceOfExtrusion", "GeomAbs_SurfaceOfRevolution"]);

/**
 * The solid with splines in place of all surfaces that a curve was extruded or revolved to: the library extends only
 * splines. Null without such surfaces.
 */
export async function withSplinedSweeps(
  { oc, fullLibrary, describeShape, withKeys }: Libraries & Pick<KernelContext, "describeShape" | "withKeys">,
  { shape, faces }: NamedShape,
): Promise<NamedShape | null> {
  if (!facesOf(oc, shape).some((face) => SWEPT.has(new oc.BRepAdaptor_Surface(face, false).GetType()))) return null;
  const splined = shapeFromBytes(oc, await fullLibrary.run("splinedSweeps", [shapeToBytes(oc, shape)]));
  return { shape: splined, faces: withKeys(describeShape(splined), faces) };
}

/** Every face that is still there counts as modified. The history knows nothing of edges and vertices. */
function withHistory(
  oc: Oc,
  answer: ShapeWithImages,
  sources: readonly TopoDS_Shape[],
  label: string,
): OperationResult {
  const result = shapeFromBytes(oc, answer.shape);
  const resultFaces = facesOf(oc, result);
  const sourceFaces = new DistinctShapes<TopoDS_Shape>(oc);
  const images: TopoDS_Shape[][] = [];
  for (const [position, face] of sources.flatMap((source) => facesOf(oc, source)).entries()) {
    const faces = (answer.images[position] ?? []).flatMap((number) => resultFaces[number] ?? []);
    (images[sourceFaces.add(face, () => face)] ??= []).push(...faces);
  }
  const history: OperationHistory = {
    modified: (source) => images[sourceFaces.indexOf(source)] ?? [],
    generated: () => [],
    isDeleted: (source) => images[sourceFaces.indexOf(source)]?.length === 0,
    free() {},
  };
  return { shape: require3dShape(oc, result, label), history };
}
