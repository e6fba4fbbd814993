import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Face, TopoDS_Wire } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { asPiece, gatherPieces, joinPieces } from "#kernel/operations/pieces/join-pieces.ts";

import { taperSides } from "./taper-sides.ts";

/** A straight stretch of an extrusion, in millimetres along the normal; it may run backwards. */
export interface Stretch {
  readonly from: number;
  readonly to: number;
  /** A second stretch, which runs the other way. */
  readonly isBack: boolean;
}

export interface TaperedExtrusion {
  readonly featureId: string;
  readonly face: TopoDS_Face;
  /** Any point of the profile's plane. */
  readonly point: Vec3;
  readonly normal: Vec3;
  readonly from: number;
  readonly to: number;
  /** Where the profile has its drawn size; between `from` and `to`. */
  readonly start: number;
  /** A positive taper narrows the extrusion away from the start. */
  readonly degrees: number;
  /** Builds the straight prism on a face whose edges are those of the profile, or some of them. */
  readonly buildPrism: (face: TopoDS_Face, stretch: Stretch) => NamedShape;
}

const TOLERANCE = 1e-9;

/** Extrudes a planar face with leaning walls. */
export function extrudeTapered(
  context: KernelContext,
  state: Pick<EvaluationState, "featureOrder">,
  extrusion: TaperedExtrusion,
): NamedShape {
  const pieces = stretchesOf(extrusion).map((stretch) => taperedPiece(context, state, extrusion, stretch));
  return joinPieces(context, state, extrusion.featureId, pieces);
}

/** All begin at the start plane, so that both sides of an extrusion narrow away from it. */
function stretchesOf({ from, to, start }: TaperedExtrusion): readonly Stretch[] {
  if (from < start - TOLERANCE && to > start + TOLERANCE) {
    return [
      { from: start, to, isBack: false },
      { from: start, to: from, isBack: true },
    ];
  }
  return [from >= start - TOLERANCE ? { from, to, isBack: false } : { from: to, to: from, isBack: false }];
}

function taperedPiece(
  context: KernelContext,
  { featureOrder }: Pick<EvaluationState, "featureOrder">,
  { featureId, face, point, normal, degrees, buildPrism }: TaperedExtrusion,
  stretch: Stretch,
): NamedShape {
  const { from, to } = stretch;
  const taper = (base: TopoDS_Face, angle: number): NamedShape =>
    taperSides(context, { featureId, featureOrder }, buildPrism(base, stretch), {
      pull: vecScale(normal, Math.sign(to - from)),
      neutralPoint: vecAdd(point, vecScale(normal, from)),
      height: Math.abs(to - from),
      degrees: angle,
    });
  try {
    return taper(face, degrees);
  } catch (error) {
    const { outer, holes } = wiresOf(context.oc, face);
    if (!(error instanceof FeatureError) || degrees < 0 || holes.length === 0) throw error;
    try {
      // Widening holes may run into each other or through the outer walls: so they are cut from the piece without them.
      const piece = asPiece(taper(faceWithin(context.oc, outer), degrees));
      const tools = holes.map((hole) => taper(faceWithin(context.oc, hole), -degrees));
      for (const tool of gatherPieces(context, tools)) context.combine(piece, tool, "cut", featureId, featureOrder);
      return piece;
    } catch (second) {
      throw second instanceof FeatureError ? error : second;
    }
  }
}

function wiresOf(oc: Oc, face: TopoDS_Face): { readonly outer: TopoDS_Wire; readonly holes: readonly TopoDS_Wire[] } {
  const outer = oc.BRepTools.OuterWire(face);
  const wires = [...explore(oc, face, "TopAbs_WIRE")].map((wire) => oc.TopoDS.Wire(wire));
  return { outer, holes: wires.filter((wire) => !wire.IsSame(outer)) };
}

const faceWithin = (oc: Oc, wire: TopoDS_Wire): TopoDS_Face => new oc.BRepBuilderAPI_MakeFace(wire, true).Face();
