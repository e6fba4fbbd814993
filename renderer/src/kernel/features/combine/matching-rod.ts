/*
 * Compares a cylindrical tool with a cylinder of the same axis and radius on the target, and
 * rebuilds the tool if the two surfaces differ in orientation or in where they begin. Each check
 * that fails hands back the tool itself, so callers can pass any shape.
 */
import type { gp_Dir } from "replicad-opencascadejs";

import { vecDistance, vecDot, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Face } from "#kernel/library/oc.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { FaceIdentity } from "#kernel/topology/face-record.ts";

/**
 * Serves for lengths in millimetres as well as for directions.
 */
const SAME = 1e-6;

/**
 * Where a rod or a drill goes on from a shaft or a hole of the target, the library makes one face of both only if their
 * surfaces run round the same way. So such a tool is made anew, like the target; any other stays as it is.
 */
export function matchingRod(context: KernelContext, target: NamedShape, tool: NamedShape, isCut: boolean): NamedShape {
  const { oc, topologyOf } = context;
  const shaft = tool.faces.findIndex(({ id }) => id.type === "cylinder");
  const [start, end] = tool.faces.filter(({ normal }) => normal);
  const own = tool.faces[shaft]?.id;
  if (tool.faces.length !== 3 || !start?.normal || !end || own?.type !== "cylinder") return tool;
  // Both ends must be square to the axis, as the new rod is a straight prism. The cosine falls by
  // half the square of the angle, hence the square here.
  if (Math.abs(vecDot(start.normal, own.axis)) < 1 - SAME ** 2) return tool;
  const other = topologyOf(target.shape).faces[target.faces.findIndex(({ id }) => isSameShaft(own, id))];
  const drawn = topologyOf(tool.shape).faces[shaft];
  if (!other || !drawn) return tool;

  const beginning = (face: TopoDS_Face): gp_Dir =>
    new oc.BRepAdaptor_Surface(face, true).Cylinder().XAxis().Direction();
  // A cut turns the tool's faces round, so there the tool has to be opposite to the target. The
  // wall of a hole that is reversed, for example, calls for a drill that is not.
  const wanted = isReversed(other) !== isCut;
  if (isReversed(drawn) === wanted && beginning(drawn).IsEqual(beginning(other), SAME)) return tool;

  const along = vecSub(end.centroid, start.centroid);
  const axis = new oc.gp_Dir(...vecNormalize(along));
  // The circle's sense decides the orientation of the side, and the target's own direction decides
  // where it begins.
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...start.centroid), wanted ? axis : axis.Reversed(), beginning(other));
  const circle = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, own.radius)).Edge();
  const base = new oc.BRepBuilderAPI_MakeFace(new oc.BRepBuilderAPI_MakeWire(circle).Wire(), true).Face();
  // The new faces take over the tool's records by identity, so names survive the rebuilding.
  return nameNewShapeBy(
    context,
    prismOf(oc, base, along),
    ({ id }) => tool.faces.find((face) => sameFaceIdentity(face.id, id)) ?? start,
  );
}

const isReversed = (face: TopoDS_Face): boolean => face.Orientation() === "TopAbs_REVERSED";

const isSameShaft = (rod: Extract<FaceIdentity, { type: "cylinder" }>, other: FaceIdentity): boolean =>
  other.type === "cylinder" &&
  vecDistance(rod.axis, other.axis) < SAME &&
  vecDistance(rod.point, other.point) < SAME &&
  Math.abs(rod.radius - other.radius) < SAME;
