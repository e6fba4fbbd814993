import type { Geom_CylindricalSurface } from "replicad-opencascadejs";

import { directionAt } from "#foundation/basics/math/direction.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { framePoint, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Edge, TopoDS_Shape, TopoDS_Wire } from "#kernel/library/oc.ts";
import { edgesOf, explore, facesOf } from "#kernel/library/shapes.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

/** The air next to a thread: a tube with a ridge for each groove on one of its walls. */
export interface ThreadedTube {
  /** Radii: of the wall with the ridges, of their tips, and of the plain wall. */
  readonly crest: number;
  readonly root: number;
  readonly back: number;
  /** Of a groove, along the axis. */
  readonly crestWidth: number;
  readonly rootWidth: number;
  readonly pitch: number;
  readonly starts: number;
  readonly leftHanded: boolean;
  /** Heights: where the middle of the first groove begins on the u axis, and where all grooves end. */
  readonly from: number;
  readonly to: number;
  /** Of the tube's ends. */
  readonly bottom: number;
  readonly top: number;
}

/** One turn of a groove from the u axis on, or what is left of its last one. */
interface Winding {
  readonly height: number;
  readonly turns: number;
}

/** Of a pitch: the least by which a groove ends away from the seam. */
const SEAM_GAP = 0.02;
const SEWING_TOLERANCE = 1e-4;
/** A chamfer crosses a helix at so sharp an angle that, with the usual 1e-5, the two miss their common corner. */
const HELIX_TOLERANCE = 1e-7;

/**
 * Sews the tube from its faces. Cutting it from a body is several times faster than cutting the grooves, whose flanks
 * would all have to be intersected with the crest.
 */
export function threadedTube(oc: Oc, frame: MakerFrame, tube: ThreadedTube): TopoDS_Shape {
  const windings = windingsOf(tube);
  const drawing = new CylinderDrawing(oc, frame, tube);
  const faces = [
    ...plainFaces(oc, frame, tube),
    ...crestOutlines(tube, windings).map((outline) => drawing.face(tube.crest, outline)),
    ...windings.flatMap((winding, index) => ridgeFaces(oc, drawing, tube, winding, index < tube.starts)),
  ];
  const sewing = new oc.BRepBuilderAPI_Sewing(SEWING_TOLERANCE, true, true, false, false);
  for (const face of faces) sewing.Add(face);
  sewing.Perform(new oc.Message_ProgressRange());
  const [shell, second] = explore(oc, sewing.SewedShape(), "TopAbs_SHELL");
  if (!shell || second || sewing.NbFreeEdges() > 0) throw new FeatureError("Thread failed: the groove does not close");
  const maker = new oc.BRepBuilderAPI_MakeSolid();
  maker.Add(oc.TopoDS.Shell(shell));
  const solid = maker.Solid();
  oc.BRepLib.OrientClosedSolid(solid);
  return solid;
}

/** From the bottom up; the last one of each start is never a whole turn. */
function windingsOf({ pitch, starts, from, to }: ThreadedTube): readonly Winding[] {
  const whole = Math.floor((to - from) / pitch - SEAM_GAP);
  const pitches = Math.min((to - from) / pitch, whole + 1 - SEAM_GAP);
  return Array.from({ length: whole + 1 }, (_, index) => ({
    height: from + index * pitch,
    turns: Math.min(1, (pitches - index) / starts),
  }));
}

/** The plain wall and the two ends. */
function plainFaces(oc: Oc, frame: MakerFrame, { crest, back, bottom, top }: ThreadedTube): readonly TopoDS_Shape[] {
  const point = ([radius, height]: Vec2) => new oc.gp_Pnt(...framePoint(frame, radius, 0, height));
  const turned = (from: Vec2, to: Vec2): TopoDS_Shape =>
    turnOf(oc, new oc.BRepBuilderAPI_MakeEdge(point(from), point(to)).Edge(), frame.origin, frame.n);
  return [
    turned([crest, bottom], [back, bottom]),
    turned([back, bottom], [back, top]),
    turned([back, top], [crest, top]),
  ];
}

/**
 * What the ridges leave of their wall, unrolled into turns and heights: the part below the first winding, a strip
 * between each two whole ones, and the part above, into which the last windings reach.
 */
function crestOutlines(tube: ThreadedTube, windings: readonly Winding[]): readonly (readonly Vec2[])[] {
  const { crestWidth, pitch, starts, bottom, top } = tube;
  const border = ({ height, turns }: Winding, side: 1 | -1): readonly [Vec2, Vec2] => {
    const start = height + (side * crestWidth) / 2;
    return [
      [0, start],
      [turns, start + turns * starts * pitch],
    ];
  };
  // The two sides of the seam are sewn together, so both need a corner wherever one has.
  const stops = windings.flatMap((winding) => [border(winding, -1)[0][1], border(winding, 1)[0][1]]);
  const upTheSeam = (from: number, to: number): readonly Vec2[] =>
    stops.filter((stop) => stop > from + 1e-7 && stop < to - 1e-7).map((stop) => [1, stop]);
  const between = (lower: readonly [Vec2, Vec2], upper: readonly [Vec2, Vec2]): readonly Vec2[] => [
    ...lower,
    ...upTheSeam(lower[1][1], upper[1][1]),
    ...upper.toReversed(),
  ];

  const outlines: (readonly Vec2[])[] = [];
  let lower: readonly [Vec2, Vec2] = [
    [0, bottom],
    [1, bottom],
  ];
  for (const winding of windings.filter(({ turns }) => turns === 1)) {
    outlines.push(between(lower, border(winding, -1)));
    lower = border(winding, 1);
  }
  const notches = windings
    .filter(({ turns }) => turns < 1)
    .toReversed()
    .flatMap((winding) => border(winding, 1).concat(border(winding, -1).toReversed()));
  return [
    ...outlines,
    [
      ...between(lower, [
        [0, top],
        [1, top],
      ]),
      ...notches,
    ],
  ];
}

/** The two flanks and the root, and a cap where the groove begins or ends. */
function ridgeFaces(
  oc: Oc,
  drawing: CylinderDrawing,
  tube: ThreadedTube,
  { height, turns }: Winding,
  isFirst: boolean,
): readonly TopoDS_Shape[] {
  const { crest, root, crestWidth, rootWidth } = tube;
  const rise = turns * tube.starts * tube.pitch;
  const profile: readonly Vec2[] = [
    [crest, height - crestWidth / 2],
    [root, height - rootWidth / 2],
    [root, height + rootWidth / 2],
    [crest, height + crestWidth / 2],
  ];
  const bands = new oc.BRepOffsetAPI_ThruSections(false, true, 1e-6);
  bands.CheckCompatibility(false);
  for (const [radius, start] of profile)
    bands.AddWire(
      drawing.wire(radius, [
        [0, start],
        [turns, start + rise],
      ]),
    );
  bands.Build(new oc.Message_ProgressRange());
  if (!bands.IsDone()) throw new FeatureError("Thread failed: a flank could not be built");
  const cap = (turn: number, lift: number): TopoDS_Shape =>
    polygonFace(
      oc,
      profile.map(([radius, start]) => drawing.point(radius, [turn, start + lift])),
    );
  return [...facesOf(oc, bands.Shape()), ...(isFirst ? [cap(0, 0)] : []), ...(turns < 1 ? [cap(turns, rise)] : [])];
}

/** Draws on cylinders about the frame's axis, in turns of the thread's hand and in heights. */
class CylinderDrawing {
  readonly #oc: Oc;
  readonly #frame: MakerFrame;
  readonly #leftHanded: boolean;

  constructor(oc: Oc, frame: MakerFrame, { leftHanded }: ThreadedTube) {
    this.#oc = oc;
    this.#frame = frame;
    this.#leftHanded = leftHanded;
  }

  point(radius: number, [turn, height]: Vec2) {
    const [cos, sin] = directionAt(this.#angle(turn));
    return framePoint(this.#frame, radius * cos, radius * sin, height);
  }

  wire(radius: number, corners: readonly Vec2[], surface = this.#surface(radius)): TopoDS_Wire {
    const oc = this.#oc;
    const wire = new oc.BRepBuilderAPI_MakeWire();
    for (const [index, end] of corners.slice(1).entries()) wire.Add(this.#edge(surface, corners[index] ?? end, end));
    return wire.Wire();
  }

  /** The outline runs counter-clockwise in turns and heights. */
  face(radius: number, outline: readonly Vec2[]): TopoDS_Shape {
    const surface = this.#surface(radius);
    const corners = this.#leftHanded ? outline.toReversed() : outline;
    const wire = this.wire(radius, [...corners, ...corners.slice(0, 1)], surface);
    return new this.#oc.BRepBuilderAPI_MakeFace(surface, wire, false).Face();
  }

  #angle(turn: number): number {
    return FULL_TURN * (this.#leftHanded ? 1 - turn : turn);
  }

  #surface(radius: number): Geom_CylindricalSurface {
    const oc = this.#oc;
    const { origin, n, u } = this.#frame;
    return new oc.Geom_CylindricalSurface(
      new oc.gp_Ax3(new oc.gp_Pnt(...origin), new oc.gp_Dir(...n), new oc.gp_Dir(...u)),
      radius,
    );
  }

  #edge(surface: Geom_CylindricalSurface, from: Vec2, to: Vec2): TopoDS_Edge {
    const oc = this.#oc;
    if (from[1] === to[1]) return this.#circle(surface, from[1], this.#angle(from[0]) < this.#angle(to[0]));
    const point = ([turn, height]: Vec2) => new oc.gp_Pnt2d(this.#angle(turn), height);
    const edge = new oc.BRepBuilderAPI_MakeEdge(
      new oc.GC_MakeSegment2d(point(from), point(to)).Value(),
      surface,
    ).Edge();
    oc.BRepLib.BuildCurve3d(edge, HELIX_TOLERANCE, "GeomAbs_C1", 14, 30);
    return edge;
  }

  /** Taken from a face, so that it is a true circle: it may stay in the body, as the foot of the thread. */
  #circle(surface: Geom_CylindricalSurface, height: number, forward: boolean): TopoDS_Edge {
    const oc = this.#oc;
    const band = new oc.BRepBuilderAPI_MakeFace(surface, 0, FULL_TURN, height, height + 1, 1e-7).Face();
    const lower = edgesOf(oc, band).find(
      (edge) => !oc.BRep_Tool.IsClosed(edge, band) && edge.Orientation() === "TopAbs_FORWARD",
    );
    if (!lower) throw new FeatureError("Thread failed: the groove does not close");
    return forward ? lower : oc.TopoDS.Edge(lower.Reversed());
  }
}
