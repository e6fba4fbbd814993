import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { registerDirectEditModule } from "#kernel/features/direct-edit-module.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { evaluateByKind } from "#kernel/model/evaluator-registry.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { polygonFace, prismOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { addBlock, emptyModel } from "./kernel-context.ts";
import { solidMaker } from "./kernel-solids.ts";

registerDirectEditModule();

const { oc } = emptyModel().context;
export const make = solidMaker(oc);

/** The solid with the edges rounded or bevelled that run through the points; without any, all of them. */
export function blended(kind: "fillet" | "chamfer", solid: TopoDS_Shape, size: number, ...points: readonly Vec3[]) {
  const edges = edgesOf(oc, solid).filter(
    (edge) => points.length === 0 || points.some((point) => pointToShapeDistance(oc, point, edge) < 1e-6),
  );
  return filletOrChamferWithHistory(oc, kind, solid, edges, size).shape;
}

/** An upright cylinder of two halves. */
export function halvedRod([x, y, z]: Vec3, radius: number, height: number): TopoDS_Shape {
  const at = (way: Vec3) => new oc.gp_Pnt(...vecAdd([x, y, z], vecScale(way, radius)));
  const wire = new oc.BRepBuilderAPI_MakeWire();
  for (const side of [1, -1]) {
    const arc = new oc.GC_MakeArcOfCircle(at([side, 0, 0]), at([0, side, 0]), at([-side, 0, 0]));
    wire.Add(new oc.BRepBuilderAPI_MakeEdge(arc.Value()).Edge());
  }
  return prismOf(oc, new oc.BRepBuilderAPI_MakeFace(wire.Wire(), true).Face(), [0, 0, height]);
}

/** Leaves the halves of the tool's faces apart. */
export const unmerged = (kind: "cut" | "fuse", body: TopoDS_Shape, tool: TopoDS_Shape): TopoDS_Shape =>
  booleanWithHistory(oc, kind, body, tool, { simplify: false }).shape;

const indexAt = (shapes: readonly TopoDS_Shape[], point: Vec3): number => {
  const index = shapes.findIndex((shape) => pointToShapeDistance(oc, point, shape) < 1e-4);
  if (index < 0) throw new Error(`Nothing runs through ${point.join(", ")}`);
  return index;
};

/** A body to edit directly, in steps called "z"; its faces and edges are picked by a point on them. */
export function editedPart(solid: TopoDS_Shape, model = emptyModel()) {
  const { context, state } = model;
  const body = addBlock(model, solid);
  const faceOf = (owner: BodyRecord, point: Vec3): FaceRef => {
    const face = owner.faces[indexAt(context.topologyOf(owner.shape).faces, point)];
    if (!face) throw new Error("A face has no record");
    const { key, surface, normal, centroid, area } = face;
    return { bodyId: owner.id, key, signature: { surface, normal, centroid, area, adjacentFaces: 0 } };
  };
  return {
    ...model,
    body,
    face: (...point: Vec3): FaceRef => faceOf(body, point),
    /** A face of a second body. */
    faceOfOther: (other: TopoDS_Shape, point: Vec3): FaceRef => faceOf(addBlock(model, other, "body:other"), point),
    edge: (...point: Vec3): EdgeRef => {
      const { edges, edgeGeoms } = context.topologyOf(body.shape);
      const index = indexAt(edges, point);
      const [key, signature] = [context.edgeKeysOf(body)[index], edgeGeoms[index]];
      if (!key || !signature) throw new Error("An edge has no record");
      return { bodyId: body.id, key, signature };
    },
    keys: (): readonly string[] => body.faces.map(({ key }) => key).toSorted(),
    /** By how much the step changes the volume. */
    grow: async (kind: string, fields: object): Promise<number> => {
      const before = context.volumeOf(body.shape);
      await evaluateByKind({ id: "z", name: "Edit", kind, suppressed: false, ...fields }, state, context);
      return context.volumeOf(body.shape) - before;
    },
  };
}

export type EditedPart = ReturnType<typeof editedPart>;

/** 40 wide, 30 deep and 10 high. */
export const plate = (): TopoDS_Shape => make.box([40, 30, 10]);

/** 30 deep; its top rises from 10 at x = 0 to 20 at x = 40. */
export function ramp(): TopoDS_Shape {
  const side = polygonFace(oc, [
    [0, 0, 0],
    [40, 0, 0],
    [40, 0, 20],
    [0, 0, 10],
  ]);
  return prismOf(oc, side, [0, 30, 0]);
}

/** 6 wide; its straight part is 16 long. */
export const slot = (height: number, z: number) =>
  make.fuse(
    make.fuse(make.box([16, 6, height], [12, 12, z]), make.cylinder(3, height, [12, 15, z])),
    make.cylinder(3, height, [28, 15, z]),
  );
export const slotted = () => make.cut(plate(), slot(7, 4));

/** With a hole of radius 3 in two halves, at (10, 15). */
export const drilled = (solid = plate()): TopoDS_Shape => unmerged("cut", solid, halvedRod([10, 15, -1], 3, 40));

/** With a boss of radius 4 and height 6 in two halves, at (10, 15). */
export const withBoss = (): TopoDS_Shape => unmerged("fuse", plate(), halvedRod([10, 15, 10], 4, 6));

/** The plate with a hole of that section at (10, 15), in one piece. */
export function bored(...outline: readonly (readonly [radius: number, z: number])[]): TopoDS_Shape {
  const section = polygonFace(
    oc,
    outline.map(([radius, z]) => [10 + radius, 15, z]),
  );
  return make.cut(plate(), turnOf(oc, section, [10, 15, 0], [0, 0, 1]));
}

export const countersunk = () => bored([0, 0], [2, 0], [2, 8], [4, 10], [0, 10]);
export const counterbored = () => bored([0, 0], [2, 0], [2, 7], [4, 7], [4, 10], [0, 10]);
/** Ends in the point of the drill. */
export const pointed = () => bored([0, 2], [2, 4], [2, 10], [0, 10]);
