import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { numberedShapes } from "#kernel/library/distinct-shapes.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, facesOf } from "#kernel/library/shapes.ts";
import { describeFace } from "#kernel/naming/describe-face.ts";

/** A shape with the position, for each of its faces, of the one that the face was made from; −1 for a new one. */
export interface JoinedFaces {
  readonly shape: TopoDS_Shape;
  readonly origins: readonly number[];
}

/** Joins faces whose borders lie within the tolerance of each other; fails with the message unless they make one shell. */
export function sewShell(oc: Oc, faces: readonly TopoDS_Shape[], tolerance: number, message: string): JoinedFaces {
  const sewing = new oc.BRepBuilderAPI_Sewing(tolerance, true, true, true, false);
  for (const face of faces) sewing.Add(face);
  sewing.Perform(new oc.Message_ProgressRange());
  const [shell, second] = explore(oc, sewing.SewedShape(), "TopAbs_SHELL");
  if (!shell || second) throw new FeatureError(message);
  const sewn = faces.map((face) => sewing.ModifiedSubShape(face));
  return { shape: shell, origins: facesOf(oc, shell).map((face) => sewn.findIndex((origin) => origin.IsSame(face))) };
}

/** The solid inside the shells, whose faces keep their order; fails with the message when there is none. */
export function closeSolid(oc: Oc, shells: readonly TopoDS_Shape[], message: string): TopoDS_Shape {
  const faces = shells.flatMap((shell) => facesOf(oc, shell));
  const fix = new oc.ShapeFix_Solid(solidOf(oc, shells));
  fix.Perform(new oc.Message_ProgressRange());
  const shape = fix.Solid();
  if (shape.ShapeType() !== "TopAbs_SOLID") throw new FeatureError(message);
  return inOrderOf(oc, shape, faces);
}

function solidOf(oc: Oc, shells: readonly TopoDS_Shape[]) {
  const solid = new oc.TopoDS_Solid();
  const builder = new oc.TopoDS_Builder();
  builder.MakeSolid(solid);
  for (const shell of shells) builder.Add(solid, shell);
  return solid;
}

/** The library shuffles the faces of a shell that it mends, and puts copies in the places of some. */
export function inOrderOf(oc: Oc, solid: TopoDS_Shape, before: readonly TopoDS_Face[]): TopoDS_Shape {
  const after = facesOf(oc, solid);
  if (after.every((face, index) => before[index]?.IsSame(face))) return solid;
  const [known, kept] = [numberedShapes(oc, before), numberedShapes(oc, after)];
  const replaced = before.flatMap((face, rank) => (kept.indexOf(face) < 0 ? { rank, ...placeOf(oc, face) } : []));
  const rankOfCopy = (face: TopoDS_Face): number => {
    const { centroid, size } = placeOf(oc, face);
    const gaps = replaced.map((other) => vecDistance(other.centroid, centroid) + Math.abs(other.size - size));
    return replaced[gaps.indexOf(Math.min(...gaps))]?.rank ?? before.length;
  };
  const builder = new oc.TopoDS_Builder();
  const shells = Array.from(explore(oc, solid, "TopAbs_SHELL"), (mended) => {
    const ranked = facesOf(oc, mended)
      .map((face) => ({ face, rank: known.indexOf(face) < 0 ? rankOfCopy(face) : known.indexOf(face) }))
      .toSorted((a, b) => a.rank - b.rank);
    const shell = mended.EmptyCopied().Oriented("TopAbs_FORWARD");
    for (const { face } of ranked) builder.Add(shell, face);
    shell.Closed(mended.Closed());
    return { shell, rank: ranked[0]?.rank ?? 0 };
  });
  return solidOf(
    oc,
    shells.toSorted((a, b) => a.rank - b.rank).map(({ shell }) => shell),
  );
}

function placeOf(oc: Oc, face: TopoDS_Face) {
  const { centroid, area } = describeFace(oc, face);
  return { centroid, size: Math.sqrt(Math.abs(area)) };
}
