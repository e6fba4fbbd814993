import { faceArea } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, facesOf } from "#kernel/library/shapes.ts";
import { replaceParts } from "#kernel/operations/join-corners.ts";

const SAMPLES = 32;
/** In radians: a seam needs some room beside the openings. */
const NARROWEST = 0.1;
/** As a share of the area. */
const SAME_AREA = 1e-3;

/**
 * The solid with balls turned about their axes, until their seams run from pole to pole beside all openings. A file can't
 * say on which side of an opening that cuts the seam in two the ball goes on, so readers fill pockets and hollow balls out.
 */
export function turnCutBalls(oc: Oc, shape: TopoDS_Shape): TopoDS_Shape {
  const turned = facesOf(oc, shape).flatMap((face) => {
    const other = turnedBall(oc, face);
    return other ? [[other, face] as const] : [];
  });
  return turned.length > 0 ? replaceParts(oc, shape, turned) : shape;
}

/** Null for any face but a ball with both poles and a seam in several pieces, and where no place is left for the seam. */
function turnedBall(oc: Oc, face: TopoDS_Face): TopoDS_Face | null {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  if (surface.GetType() !== "GeomAbs_Sphere") return null;
  const edges = [...explore(oc, face.Oriented("TopAbs_FORWARD"), "TopAbs_EDGE")].map((edge) => oc.TopoDS.Edge(edge));
  const poles = edges.filter((edge) => oc.BRep_Tool.Degenerated(edge));
  const others = edges.filter((edge) => !poles.includes(edge));
  const rims = others.filter((edge) => !oc.BRep_Tool.IsClosed(edge, face));
  // Each piece of the seam counts twice.
  if (poles.length !== 2 || others.length - rims.length < 4) return null;
  const longitude = freeLongitude(rims.flatMap((edge) => longitudesOf(oc, edge, face)));
  if (longitude === null) return null;

  const ball = surface.Sphere();
  const frame = ball.Position();
  const turned = frame.Rotated(frame.Axis(), frame.Direct() ? longitude : -longitude);
  const whole = new oc.BRepBuilderAPI_MakeFace(new oc.Geom_SphericalSurface(turned, ball.Radius()), 1e-7).Face();
  const builder = new oc.TopoDS_Builder();
  for (const ring of ringsOf(oc, rims)) {
    const wire = new oc.TopoDS_Wire();
    builder.MakeWire(wire);
    for (const edge of ring) builder.Add(wire, edge);
    wire.Closed(true);
    builder.Add(whole, wire);
  }
  const fix = new oc.ShapeFix_Face(whole);
  fix.Perform(new oc.Message_ProgressRange());
  const result = oc.TopoDS.Face(fix.Face().Oriented("TopAbs_FORWARD"));
  const area = faceArea(oc, face);
  return Math.abs(faceArea(oc, result) - area) < SAME_AREA * area ? result : null;
}

function longitudesOf(oc: Oc, edge: TopoDS_Edge, face: TopoDS_Face): readonly number[] {
  const curve = new oc.BRepAdaptor_Curve2d(edge, face);
  const [first, last] = [curve.FirstParameter(), curve.LastParameter()];
  return Array.from({ length: SAMPLES + 1 }, (_, at) => curve.Value(first + ((last - first) * at) / SAMPLES).X());
}

/** The middle of the widest gap between them. */
function freeLongitude(longitudes: readonly number[]): number | null {
  const round = 2 * Math.PI;
  const sorted = longitudes.map((angle) => ((angle % round) + round) % round).toSorted((a, b) => a - b);
  const gaps = sorted.map((from, index) => ({ from, width: (sorted[index + 1] ?? (sorted[0] ?? 0) + round) - from }));
  const widest = gaps.reduce((best, gap) => (gap.width > best.width ? gap : best), { from: 0, width: 0 });
  return widest.width > NARROWEST ? widest.from + widest.width / 2 : null;
}

/** The edges in groups that hang together. */
function ringsOf(oc: Oc, edges: readonly TopoDS_Edge[]): readonly (readonly TopoDS_Edge[])[] {
  const cornersOf = (edge: TopoDS_Edge) => [...explore(oc, edge, "TopAbs_VERTEX")];
  const meet = (a: TopoDS_Edge, b: TopoDS_Edge) =>
    cornersOf(a).some((corner) => cornersOf(b).some((other) => corner.IsSame(other)));
  let rings: (readonly TopoDS_Edge[])[] = [];
  for (const edge of edges) {
    const touched = rings.filter((ring) => ring.some((other) => meet(edge, other)));
    rings = [...rings.filter((ring) => !touched.includes(ring)), [edge, ...touched.flat()]];
  }
  return rings;
}
