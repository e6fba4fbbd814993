/*
 * Supplies solids to hollow and a `shell` function that runs the real shell step on them. One
 * model, context and state are made at import and shared by every call, and the sample solids are
 * built at the same time with the same library instance. The selectors choose edges by direction
 * or height, and `rounded` blends the chosen ones.
 */
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { tiltFaces } from "#kernel/direct/tilt-faces.ts";
import { evaluateShell } from "#kernel/features/shell/evaluate-shell.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { filletOrChamferWithHistory, type EdgeBlendKind } from "#kernel/operations/fillet-chamfer.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { addBlock, emptyModel } from "./kernel-context.ts";
import { solidMaker } from "./kernel-solids.ts";

export const model = emptyModel();
export const { context } = model;
/** The faces of the block come from earlier steps than the shell. */
const earlier = ["top", "bottom", "left", "right", "front", "back", "round"];
/**
 * Numbers the names from 0 for "top" to 6 for "round". The shell's own id, "s", has no entry.
 */
export const state = { ...model.state, featureOrder: new Map(earlier.map((key, index) => [key, index])) };
const { oc, topologyOf } = context;
export const make = solidMaker(oc);

/**
 * Whatever is given here replaces the defaults of `shell`. The faces are left out because they are
 * named by key in `open` and `walls` and become references only there.
 */
export interface ShellRequest extends Partial<Omit<ShellFeature, "faces" | "faceThickness">> {
  readonly open?: readonly string[];
  /** Thicknesses by face. */
  readonly walls?: Readonly<Record<string, number>>;
}

/** What is hollowed, how, and the volume that is left. */
export type ShellCase = readonly [name: string, solid: TopoDS_Shape, request: ShellRequest, volume: number];

/** Hollows the solid to 2 mm and opens its top, unless asked otherwise; faces go by where they look. */
export async function shell(solid: TopoDS_Shape, { open = ["top"], walls = {}, ...fields }: ShellRequest = {}) {
  const body = addBlock(model, solid);
  const refTo = (key: string): FaceRef => {
    // A key may name a body after an "@": "top@body:other" gives a reference to "body:other". The
    // face is still looked up in the body being hollowed, so the signature is that body's.
    const [name = "", bodyId = body.id] = key.split("@");
    const face = body.faces.find((record) => record.key === name);
    if (!face) throw new Error(`No face ${name} among ${body.faces.map((record) => record.key).join(" ")}`);
    return { bodyId, key: name, signature: { ...face, adjacentFaces: 0 } };
  };
  // An empty `open` leaves the hollow closed on all sides. With `walls` of { left: 4 }, the left
  // wall gets 4 and the others keep the 2.
  const feature: ShellFeature = {
    id: "s",
    name: "Shell",
    kind: "shell",
    suppressed: false,
    bodyId: body.id,
    faces: open.map(refTo),
    thickness: 2,
    faceThickness: Object.entries(walls).map(([key, thickness]) => ({ face: refTo(key), thickness })),
    ...fields,
  };
  await evaluateShell(feature, state, context);
  return body;
}

export function rounded(
  solid: TopoDS_Shape,
  radius: number,
  isRounded: (edge: EdgeGeometry) => boolean,
  kind: EdgeBlendKind = "fillet",
): TopoDS_Shape {
  const { edges, edgeGeoms } = topologyOf(solid);
  // The slice holds the edge's geometry, or nothing if there is none, in which case `some` is
  // false and the edge is left alone.
  const chosen = edges.filter((_, index) => edgeGeoms.slice(index, index + 1).some(isRounded));
  return filletOrChamferWithHistory(oc, kind, solid, chosen, radius).shape;
}

export const box = make.box([40, 30, 20]);
/**
 * An L of 40 × 10 + 10 × 20 = 600 in section and 20 high, so its volume is 12000.
 */
export const angle = make.prism(
  [
    [0, 0],
    [40, 0],
    [40, 10],
    [10, 10],
    [10, 30],
    [0, 30],
  ],
  20,
);

/**
 * Takes edges that run up or down, even slightly tilted ones. An edge without a direction counts
 * as 0 and is left out.
 */
export const isUpright = ({ direction }: EdgeGeometry): boolean => Math.abs(direction?.[2] ?? 0) > 0.9;
/**
 * An upright edge of the box has its midpoint at z = 10, so only edges that lie in the bottom
 * match.
 */
export const isAtBottom = ({ midpoint: [, , z] }: EdgeGeometry): boolean => z === 0;
/**
 * Fits solids that are 20 high, such as `box` and `angle`.
 */
export const isAtTop = ({ midpoint: [, , z] }: EdgeGeometry): boolean => z === 20;

/**
 * Only the four sides have a normal without any z, so the top and bottom aren't tilted. The
 * neutral point lies at the level of the bottom.
 */
const leaning = tiltFaces(
  oc,
  box,
  context
    .facesOf(box)
    .filter((face) => context.describeFace(face).normal?.[2] === 0)
    .map((face) => ({ face, pull: [0, 0, 1], neutralPoint: [0, 0, 0], angle: 0.2 })),
);
// A failed tilt comes back as a message. Throwing it here stops the import, and below this line
// the type is sure to have a shape.
if (typeof leaning === "string") throw new Error(leaning);
/** The box with a draft at all sides. */
export const leaningBox = leaning.shape;

export const tub = rounded(box, 3, isAtBottom);
/**
 * The cylinder goes from z = 18 to 28: it starts 2 inside the box, so that the two overlap. Only
 * the circle at its foot, z = 20, is rounded, not the one on top.
 */
export const post = rounded(
  make.fuse(box, make.cylinder(5, 10, [20, 15, 18])),
  1,
  ({ curve, midpoint: [, , z] }) => curve === "circle" && z === 20,
);

/** Cuts a hole with a countersink of 45° from below. */
export const sunkInto = (solid: TopoDS_Shape, radius: number, reach: number): TopoDS_Shape => {
  const [x, y] = [3, 15];
  const section = polygonFace(oc, [
    [x, y, 0],
    [x + reach, y, 0],
    [x, y, reach],
  ]);
  // The section is a triangle with one side on the axis. Turned, it becomes a cone with radius
  // `reach` at z = 0 that narrows to a point at z = `reach`. The cylinder is 20 high, enough to go
  // right through the box.
  return make.cut(make.cut(solid, make.cylinder(radius, 20, [x, y, 0])), turnOf(oc, section, [x, y, 0], [0, 0, 1]));
};

/** What is left of a disc when a line at that distance from its centre cuts the smaller part off. */
export const cutDisc = (radius: number, distance: number): number =>
  radius ** 2 * (Math.PI - Math.acos(distance / radius)) + distance * Math.sqrt(radius ** 2 - distance ** 2);

export const noRoom = (thickness: number) =>
  `Shell failed: a ${thickness} mm wall does not fit in this body; try a thinner wall`;
/**
 * Sorted, so that a comparison doesn't depend on the order in which the kernel lists the faces.
 */
export const keysOf = ({ faces }: BodyRecord) => faces.map(({ key }) => key).toSorted();
