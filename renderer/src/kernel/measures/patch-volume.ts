import type { BRepAdaptor_Surface } from "replicad-opencascadejs";

import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";

interface Node {
  /** From 0 to 1. */
  readonly at: number;
  readonly weight: number;
}

/** Of Gauss's rule with so many nodes, which are the roots of a Legendre polynomial. */
function gaussNodes(count: number): readonly Node[] {
  return Array.from({ length: count }, (_, index) => {
    let x = Math.cos((Math.PI * (index + 0.75)) / (count + 0.5));
    let slope = 1;
    for (let step = 0; step < 6; step += 1) {
      let [before, value] = [1, x];
      for (let degree = 2; degree <= count; degree += 1) {
        [before, value] = [value, ((2 * degree - 1) * x * value - (degree - 1) * before) / degree];
      }
      slope = (count * (x * value - before)) / (x * x - 1);
      x -= value / slope;
    }
    return { at: (1 + x) / 2, weight: 1 / ((1 - x * x) * slope * slope) };
  });
}

const COARSE = gaussNodes(8);
const FINE = gaussNodes(12);
/** As a share of the patch's parameters. */
const ON_BORDER = 1e-9;

const isOnBorder = (shares: readonly number[]): boolean =>
  [0, 1].some((side) => shares.every((share) => Math.abs(share - side) < ON_BORDER));

const SMOOTH: ReadonlySet<string> = new Set(["GeomAbs_Cylinder", "GeomAbs_Cone", "GeomAbs_Sphere", "GeomAbs_Torus"]);

const isSmooth = (surface: BRepAdaptor_Surface): boolean =>
  surface.GetType() === "GeomAbs_BSplineSurface"
    ? surface.NbUKnots() === 2 && surface.NbVKnots() === 2
    : SMOOTH.has(surface.GetType());

/**
 * The volume between the face and the plane z = 0, if that is a whole patch of one smooth piece, such as a fillet that
 * runs round another, and the result is as precise as asked. The library takes twenty times as long over these.
 */
export function volumeBelowPatch(oc: Oc, face: TopoDS_Face, precision: number): number | null {
  const surface = new oc.BRepAdaptor_Surface(face, false);
  if (!isSmooth(surface)) return null;
  const domain = new oc.BRepGProp_Face(face, true);
  const { U1, U2, V1, V2 } = domain.Bounds();
  const [width, height] = [U2 - U1, V2 - V1];
  const isWhole = edgesOf(oc, face).every((edge) => {
    const curve = new oc.BRepAdaptor_Curve2d(edge, face);
    const [first, last] = [curve.FirstParameter(), curve.LastParameter()];
    const points = [0, 0.3, 0.7, 1].map((at) => curve.Value(first + at * (last - first)));
    return (
      isOnBorder(points.map((point) => (point.X() - U1) / width)) ||
      isOnBorder(points.map((point) => (point.Y() - V1) / height))
    );
  });
  if (!isWhole) return null;

  const [point, normal] = [new oc.gp_Pnt(), new oc.gp_Vec()];
  const integrate = (nodes: readonly Node[]): number => {
    let sum = 0;
    for (const across of nodes) {
      for (const along of nodes) {
        domain.Normal(U1 + across.at * width, V1 + along.at * height, point, normal);
        sum += across.weight * along.weight * point.Z() * normal.Z();
      }
    }
    return sum * width * height;
  };
  const volume = integrate(FINE);
  return Math.abs(volume - integrate(COARSE)) <= precision * Math.abs(volume) ? volume : null;
}
