import type { TopoDS_Face, TopoDS_Shape } from "../../../library/oc.ts";
import { compoundOf, explore, facesOf, solidsOf } from "../../../library/shapes.ts";
import type { KernelContext } from "../../../model/kernel-context.ts";
import type { TopologyIndex } from "../../../topology/topology-index.ts";

type Services = Pick<KernelContext, "oc" | "fail">;

/** A shape with the position, for each of its faces, of the one that the face was made from; −1 for a new one. */
export interface JoinedFaces {
  readonly shape: TopoDS_Shape;
  readonly origins: readonly number[];
}

/** The body with other faces in the places of its own; solids and shells that keep all of theirs stay as they are. */
export function joinFaces(
  services: Services,
  body: TopoDS_Shape,
  { faces: before, faceIndexOf }: TopologyIndex,
  faces: readonly TopoDS_Face[],
  tolerance: number,
): JoinedFaces {
  const { oc, fail } = services;
  const isKept = (index: number) => faces[index] === before[index];
  const joinShell = (shell: TopoDS_Shape): JoinedFaces => {
    const indices = facesOf(oc, shell).map(faceIndexOf);
    if (indices.every(isKept)) return { shape: shell, origins: indices };
    const taken = indices.flatMap((index) => faces[index] ?? []);
    const sewn = sewShell(services, taken, tolerance);
    return { shape: sewn.shape, origins: sewn.origins.map((position) => indices[position] ?? -1) };
  };
  const joinSolid = (solid: TopoDS_Shape): JoinedFaces => {
    const shells = [...explore(oc, solid, "TopAbs_SHELL")].map(joinShell);
    const origins = shells.flatMap((shell) => shell.origins);
    return { shape: origins.every(isKept) ? solid : closeSolid(services, shells.map(shapeOf)), origins };
  };
  const solids = solidsOf(oc, body).map(joinSolid);
  const [only, second] = solids;
  if (!only) return fail("Fillet failed: the rebuilt faces do not make a solid");
  const shape = second ? compoundOf(oc, solids.map(shapeOf)) : only.shape;
  return { shape, origins: solids.flatMap(({ origins }) => origins) };
}

const shapeOf = ({ shape }: JoinedFaces): TopoDS_Shape => shape;

/** Joins faces whose borders lie within the tolerance of each other. */
export function sewShell({ oc, fail }: Services, faces: readonly TopoDS_Face[], tolerance: number): JoinedFaces {
  const sewing = new oc.BRepBuilderAPI_Sewing(tolerance, true, true, true, false);
  for (const face of faces) sewing.Add(face);
  sewing.Perform(new oc.Message_ProgressRange());
  const [shell, second] = explore(oc, sewing.SewedShape(), "TopAbs_SHELL");
  if (!shell || second) return fail("Fillet failed: the rebuilt faces do not close up (try G1, or a smaller size)");
  const sewn = faces.map((face) => sewing.ModifiedSubShape(face));
  return { shape: shell, origins: facesOf(oc, shell).map((face) => sewn.findIndex((origin) => origin.IsSame(face))) };
}

/** The solid inside the shells, whose faces keep their order. */
export function closeSolid({ oc, fail }: Services, shells: readonly TopoDS_Shape[]): TopoDS_Shape {
  const solid = new oc.TopoDS_Solid();
  const builder = new oc.TopoDS_Builder();
  builder.MakeSolid(solid);
  for (const shell of shells) builder.Add(solid, shell);
  const fix = new oc.ShapeFix_Solid(solid);
  fix.Perform(new oc.Message_ProgressRange());
  const shape = fix.Solid();
  return shape.ShapeType() === "TopAbs_SOLID" ? shape : fail("Fillet failed: the rebuilt faces do not make a solid");
}
