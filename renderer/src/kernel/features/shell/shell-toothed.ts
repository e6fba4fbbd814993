/*
 * Hollows a straight prism with many sharp free-form corners through one of its flat ends, without
 * a boolean. The outlines of the open face are moved inwards in its plane, the area within them is
 * swept towards the far end to make a room, and the faces of solid, rims and room are sewn into
 * one closed solid. Face numbers index both the topology's faces and the named faces of a solid,
 * so both lists must keep one order. Null hands the body back to the caller, while a thrown error
 * refuses it.
 */
import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { drainList, edgesOf, explore } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";

import { failForRoom, requireHollow } from "./hollow-solid.ts";
import type { ShellJob } from "./shell-job.ts";
import { wallKey } from "./wall-key.ts";

/** A solid that is one face moved along its normal. */
interface Prism {
  /** The numbers of both flat ends. */
  readonly open: number;
  readonly far: number;
  readonly base: TopoDS_Face;
  readonly normal: Vec3;
  readonly height: number;
}

/** How much two sizes may differ, as a share of them. */
const SAME_SIZE = 1e-6;
/** In millimetres. */
const SEWING_TOLERANCE = 1e-5;
const NOT_CLOSED = "the walls don't close";

/**
 * Gives walls to a gear or the like, along whose teeth the library searches for a minute and finds none: the outline of
 * the room is drawn in the open face. Null for other bodies, and where the library has to try after all.
 */
export function shellToothed({ context, state, body, request, options }: ShellJob): BodyRecord | null {
  const { solid, openFaces, thicknesses } = request;
  const { featureId, thickness, outward } = options;
  const [open = -1, second] = openFaces;
  if (outward || second !== undefined || thicknesses.size > 0) return null;
  const prism = prismFrom(context, solid, open);
  // The room is as deep as the height less the floor, so walls as thick as the height or thicker
  // leave nothing to sweep.
  if (!prism || prism.height <= thickness || !isToothed(context, solid, prism)) return null;
  try {
    const room = roomIn(context, solid, prism, thickness, featureId);
    if (room) {
      const { shape, history } = joinFaces(context, solid, prism, room);
      // The room's faces look out of the room and thus into the walls; as sides of the hollow
      // solid they have to look the other way.
      const sources = [solid, { ...room.tool, reversed: true }];
      const faces = context.nameResult(shape, history, sources, state.featureOrder, () => `${featureId}:new`);
      requireHollow(context, solid, shape, options);
      return { ...body, shape, faces };
    }
  } catch (error) {
    // Errors that end all attempts go on to the caller. Others, such as sewn walls that don't
    // close, give null, so that another way can still be tried.
    if (endsAttempts(context.oc, error)) throw error;
    return null;
  }
  // Reached only when roomIn finds no room. It stands after the try, whose catch could turn this
  // refusal into null.
  return failForRoom(thickness);
}

function prismFrom({ topologyOf, volumeOf }: KernelContext, solid: NamedShape, open: number): Prism | null {
  const [base, record] = [topologyOf(solid.shape).faces[open], solid.faces[open]];
  const normal = record?.normal;
  if (!base || !normal) return null;
  const far = solid.faces.findIndex((face) => face.normal && vecDot(face.normal, normal) < SAME_SIZE - 1);
  const end = solid.faces[far];
  if (!end || Math.abs(end.area - record.area) > SAME_SIZE * record.area) return null;
  const height = vecDot(vecSub(record.centroid, end.centroid), normal);
  const volume = record.area * height;
  // Equal ends alone don't make a prism, as a groove round the sides would leave them equal: with
  // ends of 100 and a height of 5 the volume has to be 500 to within 0.0005. A far face on the
  // wrong side gives a negative height and fails here too.
  const isPrism = Math.abs(volumeOf(solid.shape) - volume) < SAME_SIZE * volume;
  return isPrism ? { open, far, base, normal, height } : null;
}

/**
 * Counted in edges, not teeth: with two sharp edges at each tip, six teeth are enough.
 */
const MANY_CORNERS = 12;

/** Whether many free-form sides end in sharp corners. */
function isToothed(context: KernelContext, solid: NamedShape, { open, far }: Prism): boolean {
  const isCorner = (faces: readonly number[], edge: number): boolean =>
    !faces.includes(open) &&
    !faces.includes(far) &&
    faces.some((face) => solid.faces[face]?.surface === "other") &&
    convexityOfEdge(context, solid, edge) === "convex";
  return context.topologyOf(solid.shape).edgeFaces.filter(isCorner).length >= MANY_CORNERS;
}

interface Room {
  readonly tool: NamedShape;
  /** Which of its faces lies in the opening. */
  readonly lid: number;
  /** What is left of the open face. */
  readonly rims: readonly TopoDS_Face[];
}

/** Null where walls grow together, which would leave nothing of some teeth but pockets in their tips. */
function roomIn(
  context: KernelContext,
  solid: NamedShape,
  { open, far, base, normal, height }: Prism,
  thickness: number,
  featureId: string,
): Room | null {
  const { oc, topologyOf } = context;
  const offset = new oc.BRepOffsetAPI_MakeOffset(base, "GeomAbs_Arc", false);
  offset.Perform(-thickness, 0);
  if (!offset.IsDone()) return null;
  const { edgeFaces, edgeIndexOf } = topologyOf(solid.shape);
  const borders = [...explore(oc, base, "TopAbs_WIRE")];
  // Ties each moved edge to the border it came from and to the side face that meets the open face
  // there: the border serves to pair the wires, the face to name the walls.
  const origins = borders.flatMap((border) =>
    edgesOf(oc, border).flatMap((edge) => {
      const face = edgeFaces[edgeIndexOf(edge)]?.find((other) => other !== open) ?? -1;
      return drainList(offset.Generated(edge)).map((shape) => ({ shape, face, border }));
    }),
  );
  const originOf = (edge: TopoDS_Shape) => origins.find(({ shape }) => shape.IsSame(edge));
  const walls = [...explore(oc, offset.Shape(), "TopAbs_WIRE")].map((inner) => {
    const found = edgesOf(oc, inner).flatMap((edge) => originOf(edge)?.border ?? []);
    return { inner, border: found[0] };
  });
  const outline = oc.BRepTools.OuterWire(base);
  const [outer, second] = walls.filter(({ border }) => border?.IsSame(outline));
  // Each border needs exactly one moved wire. A gear with a bore has two borders: if its outline
  // falls apart into two pieces, the bore's wire makes three, and the result is null.
  const isPaired = borders.every((border) => walls.some((wall) => wall.border?.IsSame(border)));
  if (!outer || second || !isPaired || walls.length !== borders.length) return null;

  const plane = new oc.BRepAdaptor_Surface(base, true).Plane();
  const inside = (wire: TopoDS_Shape) => new oc.BRepBuilderAPI_MakeFace(plane, oc.TopoDS.Wire(wire), true).Face();
  const between = (around: TopoDS_Shape, holes: readonly TopoDS_Shape[]): TopoDS_Face => {
    const maker = new oc.BRepBuilderAPI_MakeFace(inside(around));
    // Whichever way the wire ran, the face inside it gives it a known direction, and reversed it
    // bounds a hole.
    for (const hole of holes) maker.Add(oc.TopoDS.Wire(oc.BRepTools.OuterWire(inside(hole)).Reversed()));
    return maker.Face();
  };
  const holes = walls.filter((wall) => wall !== outer);
  const opening = between(
    outer.inner,
    holes.map(({ inner }) => inner),
  );
  // Round a hole the moved wire is the larger one, so there the border becomes the hole in the
  // rim.
  const rims = [between(outline, [outer.inner]), ...holes.map(({ inner, border = inner }) => between(inner, [border]))];

  // Runs against the normal, as the height exceeds the thickness: at a height of 5 and walls of
  // 0.8 the room goes 4.2 deep and leaves a floor of 0.8.
  const depth = new oc.gp_Vec(...vecScale(normal, thickness - height));
  const sweep = new oc.BRepPrimAPI_MakePrism(opening, depth, false, true);
  const shape = sweep.Shape();
  const { faceIndexOf } = topologyOf(shape);
  const origin = new Map([[faceIndexOf(sweep.LastShape()), far]]);
  for (const edge of edgesOf(oc, opening)) {
    for (const face of drainList(sweep.Generated(edge))) origin.set(faceIndexOf(face), originOf(edge)?.face ?? -1);
  }
  const tool = keyNewShapeBy(context, shape, (_, position) => {
    const key = solid.faces[origin.get(position) ?? -1]?.key;
    return key === undefined ? `${featureId}:new` : wallKey(featureId, key);
  });
  return { tool, lid: faceIndexOf(sweep.FirstShape()), rims };
}

/** The solid with the room in it. A boolean would take long, and tears the walls. */
function joinFaces(
  { oc, topologyOf }: KernelContext,
  solid: NamedShape,
  { open, base }: Prism,
  { tool, lid, rims }: Room,
): { readonly shape: TopoDS_Shape; readonly history: OperationHistory } {
  const without = (shape: TopoDS_Shape, left: number) =>
    topologyOf(shape).faces.flatMap((face, index) => (index === left ? [] : { face, source: face }));
  const pieces = [
    ...without(solid.shape, open),
    ...rims.map((face) => ({ face, source: base })),
    ...without(tool.shape, lid),
  ];
  const faces = pieces.map(({ face }) => face);
  const sewn = sewShell(oc, faces, SEWING_TOLERANCE, NOT_CLOSED);
  const shape = closeSolid(oc, [sewn.shape], NOT_CLOSED);
  // Origins are looked up by the face numbers of the closed solid, so closeSolid has to keep the
  // faces in the order in which they were sewn.
  const made = topologyOf(shape).faces.map((face, index) => ({
    face,
    source: pieces[sewn.origins[index] ?? -1]?.source,
  }));
  return {
    shape,
    history: {
      // The open face can live on in several faces, a rim for each of its borders, so all that
      // come from a source are gathered.
      modified: (source) => made.flatMap((piece) => (piece.source?.IsSame(source) ? piece.face : [])),
      generated: () => [],
      isDeleted: (source) => !made.some((piece) => piece.source?.IsSame(source)),
      free: () => undefined,
    },
  };
}
