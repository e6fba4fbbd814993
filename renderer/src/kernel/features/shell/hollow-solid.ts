import { isTorn } from "#kernel/library/geometry/is-torn.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { offsetShapeByJoin, type CornerJoin } from "#kernel/operations/offset-shape.ts";
import { thickSolidWithHistory } from "#kernel/operations/thick-solid.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { wallsFit, wallsOf, type Walls } from "./checks/walls-fit.ts";
import type { ShellJob, WallOptions } from "./shell-job.ts";
import { wallKey } from "./wall-key.ts";

export interface HollowSolid extends NamedShape {
  readonly walls: Walls;
}

/**
 * Turns the solid into walls of one thickness, open at some faces. Where two walls meet at a corner that points into
 * the solid, they run into a sharp edge, or round it.
 */
export function hollowSolid({ context, state, request, options }: ShellJob, isSharp: boolean): HollowSolid {
  const { oc, topologyOf, nameResult } = context;
  const { solid, openFaces } = request;
  const { featureId, thickness, outward } = options;
  const skin = topologyOf(solid.shape).faces;
  const open = skin.filter((_, index) => openFaces.has(index));
  const { shape, history } = buildWalls(context, solid.shape, open, options, isSharp);
  // A wall without any extent can't even be described. Torn ones, as those of a curved duct with round edges are, print,
  // but nothing can be joined with them.
  if (!context.isSolidValid(shape) || isTorn(oc, shape, [solid.shape], thickness / 4)) failForRoom(thickness);

  const generators = skin.map((raw, index) => {
    const key = solid.faces[index]?.key ?? "";
    return { raw, role: wallKey(featureId, key, outward ? "outer" : "inner") };
  });
  const faces = nameResult(shape, history, [solid], state.featureOrder, () => `${featureId}:new`, generators);
  const hollow = { shape, faces, walls: wallsOf(context, solid, shape, history) };
  history.free();
  if (!wallsFit(context, solid, openFaces, hollow, hollow.walls, thickness)) failForRoom(thickness);
  if (isFilledIn(context, hollow, thickness)) failForRoom(thickness);
  requireHollow(context, solid, shape, options);
  return hollow;
}

function buildWalls(
  { oc, isFailure, describeError, fail }: KernelContext,
  shape: TopoDS_Shape,
  open: readonly TopoDS_Face[],
  { thickness, outward }: WallOptions,
  isSharp: boolean,
): OperationResult {
  try {
    if (open.length === 0) return closedWalls(oc, shape, thickness, isSharp ? "GeomAbs_Intersection" : "GeomAbs_Arc");
    if (!isSharp) return thickSolidWithHistory(oc, shape, open, thickness);
    // The library keeps corners sharp on its way outwards, which a negative thickness turns round.
    return thickSolidWithHistory(oc, shape, open, outward ? thickness : -thickness, true);
  } catch (error) {
    if (isFailure(error)) throw error;
    const advice = `A wall of ${thickness} mm may not fit here; try a thinner wall`;
    return fail(`Shell failed: ${describeError(error)}. ${advice}`);
  }
}

/** The library's own hollowing answers with the room alone when no face is open. */
function closedWalls(oc: Oc, solid: TopoDS_Shape, thickness: number, join: CornerJoin): OperationResult {
  const room = offsetShapeByJoin(oc, solid, -thickness, join);
  const { shape, history } = booleanWithHistory(oc, "cut", solid, room.shape, { simplify: false });
  return {
    shape,
    history: {
      modified: (source) => history.modified(source),
      generated: (source) => room.history.generated(source),
      isDeleted: (source) => history.isDeleted(source),
      free() {
        room.history.free();
        history.free();
      },
    },
  };
}

/**
 * Not where free-form faces pass into each other without a kink, as those of a loft from a circle to a slot: the library
 * would write beyond its arrays, which can crash any later step.
 */
export function canRoundCorners(context: KernelContext, solid: NamedShape): boolean {
  const isFreeForm = (face: number) => solid.faces[face]?.surface === "other";
  return !context
    .topologyOf(solid.shape)
    .edgeFaces.some(
      (faces, edge) =>
        faces.length === 2 && faces.every(isFreeForm) && convexityOfEdge(context, solid, edge) === "smooth",
    );
}

/**
 * Where the library loses a wall, it may leave the room behind it filled, and call the result valid. A wall holds its
 * thickness times the mean of the areas of its two sides; saddles and corners make that a little more.
 */
function isFilledIn({ volumeOf }: KernelContext, { shape, faces }: NamedShape, thickness: number): boolean {
  const area = faces.reduce((sum, face) => sum + face.area, 0);
  return volumeOf(shape) > 1.5 * thickness * (area / 2);
}

/** Fails unless the shape is a sound solid, and one inside the given solid that leaves room in it. */
export function requireHollow(
  context: KernelContext,
  solid: NamedShape,
  shape: TopoDS_Shape,
  { thickness, outward }: Pick<WallOptions, "thickness" | "outward">,
): void {
  const { isSolidValid, volumeOf } = context;
  const whole = volumeOf(solid.shape);
  const volume = isSolidValid(shape) ? volumeOf(shape) : 0;
  if (!(volume > 1e-6 * whole) || !(outward || volume < whole * (1 - 1e-9))) failForRoom(thickness);
}

/** Its advice is still to be tried. */
export class NoRoomError extends FeatureError {}

export function failForRoom(thickness: number): never {
  throw new NoRoomError(`Shell failed: a ${thickness} mm wall does not fit in this body; try a thinner wall`);
}
