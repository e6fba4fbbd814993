import type { BRepAdaptor_Surface, NCollection_Array1_double } from "replicad-opencascadejs";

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

/** The nodes in each of the stretches between the breaks. */
const spread = (nodes: readonly Node[], breaks: readonly number[]): readonly Node[] =>
  breaks.slice(1).flatMap((to, index) => {
    const from = breaks[index] ?? to;
    return nodes.map(({ at, weight }) => ({ at: from + at * (to - from), weight: weight * (to - from) }));
  });

const COARSE = gaussNodes(8);
const FINE = gaussNodes(12);
/** As a share of the patch's parameters. Where the library has cut a wall off level, the rim wavers by half of that. */
const ON_BORDER = 1e-6;
/** By how much the bounds that the library gives may be too wide. */
const NEAR_BORDER = 1e-3;

const MEASURED: ReadonlySet<string> = new Set([
  "GeomAbs_Cylinder",
  "GeomAbs_Cone",
  "GeomAbs_Sphere",
  "GeomAbs_Torus",
  "GeomAbs_BSplineSurface",
  "GeomAbs_OffsetSurface",
]);
/** So many take a second. */
const MOST_PIECES = 4000;

/** Where the surface isn't smooth to any degree, and its ends. */
function breaksOf(oc: Oc, surface: BRepAdaptor_Surface): readonly [u: readonly number[], v: readonly number[]] {
  const listed = (count: number, fill: (breaks: NCollection_Array1_double) => void) => {
    const breaks = new oc.NCollection_Array1_double(1, count + 1);
    fill(breaks);
    return Array.from({ length: count + 1 }, (_, index) => breaks.Value(index + 1));
  };
  return [
    listed(surface.NbUIntervals("GeomAbs_CN"), (breaks) => surface.UIntervals(breaks, "GeomAbs_CN")),
    listed(surface.NbVIntervals("GeomAbs_CN"), (breaks) => surface.VIntervals(breaks, "GeomAbs_CN")),
  ];
}

type Range = readonly [from: number, to: number];

/** Between which parameters a whole patch lies; null for a face with any other border. */
function bordersOf(oc: Oc, face: TopoDS_Face): { readonly u: Range; readonly v: Range } | null {
  const { UMin, UMax, VMin, VMax } = oc.BRepTools.UVBounds(face, 0, 0, 0, 0);
  const [us, vs]: [number[], number[]] = [[], []];
  for (const edge of edgesOf(oc, face)) {
    const curve = new oc.BRepAdaptor_Curve2d(edge, face);
    const [first, last] = [curve.FirstParameter(), curve.LastParameter()];
    const points = [0, 0.3, 0.7, 1].map((at) => curve.Value(first + at * (last - first)));
    const u = levelOf(
      points.map((point) => point.X()),
      UMax - UMin,
    );
    const v = levelOf(
      points.map((point) => point.Y()),
      VMax - VMin,
    );
    if (u !== null) us.push(u);
    else if (v !== null) vs.push(v);
    else return null;
  }
  const [u, v] = [rangeOf(us, [UMin, UMax]), rangeOf(vs, [VMin, VMax])];
  return u && v && { u, v };
}

/** Null where the values differ. */
function levelOf(values: readonly number[], size: number): number | null {
  const isLevel = Math.max(...values) - Math.min(...values) < ON_BORDER * size;
  return isLevel ? values.reduce((sum, value) => sum + value, 0) / values.length : null;
}

/** A seam is listed once only, so a bound may have no border of its own. Null where a border lies between the bounds. */
function rangeOf(levels: readonly number[], [min, max]: Range): Range | null {
  const near = (end: number) => levels.find((level) => Math.abs(level - end) < NEAR_BORDER * (max - min)) ?? end;
  const [from, to] = [near(min), near(max)];
  const isEnd = (level: number) => Math.min(Math.abs(level - from), Math.abs(level - to)) < ON_BORDER * (max - min);
  return levels.every(isEnd) ? [from, to] : null;
}

const within = (breaks: readonly number[], [from, to]: Range): readonly number[] => [
  from,
  ...breaks.filter((at) => at > from && at < to),
  to,
];

/**
 * The volume between the face and the plane z = 0, if that is a whole patch, such as a fillet that runs round another or
 * the side of a loft, and the result is as precise as asked. The library takes twenty times as long over these.
 */
export function volumeBelowPatch(oc: Oc, face: TopoDS_Face, precision: number): number | null {
  const surface = new oc.BRepAdaptor_Surface(face, false);
  if (!MEASURED.has(surface.GetType())) return null;
  const [us, vs] = breaksOf(oc, surface);
  if ((us.length - 1) * (vs.length - 1) > MOST_PIECES) return null;
  const domain = bordersOf(oc, face);
  if (!domain) return null;

  const measured = new oc.BRepGProp_Face(face, true);
  const [point, normal] = [new oc.gp_Pnt(), new oc.gp_Vec()];
  const integrate = (nodes: readonly Node[]): number => {
    let sum = 0;
    for (const across of spread(nodes, within(us, domain.u))) {
      for (const along of spread(nodes, within(vs, domain.v))) {
        measured.Normal(across.at, along.at, point, normal);
        sum += across.weight * along.weight * point.Z() * normal.Z();
      }
    }
    return sum;
  };
  const volume = integrate(FINE);
  return Math.abs(volume - integrate(COARSE)) <= precision * Math.abs(volume) ? volume : null;
}
