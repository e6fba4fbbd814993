/*
 * Builds a box, cylinder, sphere, cone or torus standing on a plane and applies it to the model by
 * the operation of the feature. Sizes and centre are checked first, then a frame is set up at the
 * foot of the centre on the plane. The solid is built in that frame, and its faces are named from
 * the same frame. Both must therefore agree on u, v and the direction of growth.
 */
import { footOnPlane, vecAdd, vecCross, vecDot, vecNegate, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import {
  PRIMITIVE_SHAPE_LABELS,
  PRIMITIVE_SHAPES,
  PRIMITIVE_SIZE_FIELDS,
  type PrimitiveFeature,
  type PrimitiveShape,
  type PrimitiveSize,
} from "#foundation/model/feature-kinds/modeling/primitive.ts";
import { frameOnPlane } from "#foundation/model/references/face-frame.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, prismOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { resolvePlane } from "#kernel/references/resolve-axis-and-plane.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { applyOperationMode, labelled } from "./apply-operation.ts";

/** In millimetres. */
const MAX_SIZE = 100_000;
/**
 * The cosine of about 0.08 degrees: directions closer than that count as parallel.
 */
const PARALLEL = 1 - 1e-6;

export function evaluatePrimitive(feature: PrimitiveFeature, state: EvaluationState, context: KernelContext): void {
  const { id, shape, center, flip } = feature;
  if (!PRIMITIVE_SHAPES.includes(shape)) throw new FeatureError(`Unknown primitive "${shape}"`);
  const label = PRIMITIVE_SHAPE_LABELS[shape];
  // A size that is not given becomes NaN, which fails both comparisons in the check and so is
  // refused.
  for (const size of PRIMITIVE_SIZE_FIELDS[shape]) checkSize(shape, size, feature[size] ?? NaN);
  if (!center.every(Number.isFinite)) throw new FeatureError(`${label} needs a centre point`);

  const { point, normal } = resolvePlane(context, state, feature.plane);
  // u and v are taken before the flip, so a flipped box keeps its side numbers where they were.
  const base: PlaneFrame = {
    ...frameOnPlane(feature.plane, normal, point),
    origin: footOnPlane(center, point, normal),
    normal: flip ? vecNegate(normal) : normal,
  };
  const solid = failingAs(context, label, () => primitiveSolid(context.oc, feature, base));
  // Written as a negation so that a NaN volume is refused as well.
  if (!(context.volumeOf(solid) > 0)) throw new FeatureError(`${label} failed: the result is not a closed solid`);
  const piece = keyNewShapeBy(context, solid, (face) => `${id}:${roleOf(shape, face, base)}`);
  applyOperationMode(context, state, feature, piece, labelled(feature, label));
}

/**
 * Zero is let through only for the top radius of a cone, which then ends in a point.
 */
function checkSize(shape: PrimitiveShape, size: PrimitiveSize, value: number): void {
  const isTip = shape === "cone" && size === "radius2";
  if ((value >= MIN_FEATURE_SIZE && value <= MAX_SIZE) || (isTip && value === 0)) return;
  const torusWord = size === "radius" ? "ring radius" : "tube radius";
  const rule = isTip ? "top radius must be zero or" : `${shape === "torus" ? torusWord : size} must be`;
  throw new FeatureError(`${PRIMITIVE_SHAPE_LABELS[shape]} ${rule} at least ${MIN_FEATURE_SIZE} mm`);
}

/** Stands on the frame's origin and grows along its normal. */
function primitiveSolid(oc: Oc, feature: PrimitiveFeature, base: PlaneFrame): TopoDS_Shape {
  const { width = 0, depth = 0, height = 0, radius = 0, radius2 = 0 } = feature;
  const { origin, u, normal } = base;
  // A point in the half plane through the axis: so far out along u, so far up along the growth.
  const at = (across: number, up: number): Vec3 => vecAdd(planePoint(base, across, 0), vecScale(normal, up));
  const axes = (point: Vec3, direction: Vec3) =>
    new oc.gp_Ax2(new oc.gp_Pnt(...point), new oc.gp_Dir(...direction), new oc.gp_Dir(...u));

  switch (feature.shape) {
    case "box": {
      // Width runs along u and depth along v, centred on the origin: 20 by 10 gives corners at ±10
      // and ±5, listed in order round the outline.
      const corner = (x: number, y: number) => planePoint(base, (x * width) / 2, (y * depth) / 2);
      const corners = [corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)];
      return prismOf(oc, polygonFace(oc, corners), vecScale(normal, height));
    }
    case "cylinder":
      return new oc.BRepPrimAPI_MakeCylinder(axes(origin, normal), radius, height).Shape();
    case "sphere":
      // Raised by its radius, so that the sphere touches the plane instead of being halved by it.
      return new oc.BRepPrimAPI_MakeSphere(axes(at(0, radius), normal), radius).Shape();
    case "cone": {
      if (Math.abs(radius - radius2) < 1e-9) throw new FeatureError("Cone radii are equal; add a cylinder instead");
      // Half the cross-section, closed along the axis. With a pointed tip the corner at the top
      // radius would coincide with the last one, so it is left out: radius 5 and height 9 give the
      // triangle (0, 0), (5, 0), (0, 9).
      const corners = [origin, at(radius, 0), ...(radius2 > 0 ? [at(radius2, height)] : []), at(0, height)];
      return turnOf(oc, polygonFace(oc, corners), origin, normal);
    }
    case "torus": {
      if (radius2 >= radius) throw new FeatureError("The tube radius must be smaller than the ring radius");
      // The circle stands upright in the plane of u and the normal, lifted by the tube radius.
      // Ring 10 and tube 2 span 8 to 12 outwards and 0 to 4 upwards, so the ring rests on the
      // plane.
      const circle = new oc.gp_Circ(axes(at(radius, radius2), vecCross(u, normal)), radius2);
      const wire = new oc.BRepBuilderAPI_MakeWire(new oc.BRepBuilderAPI_MakeEdge(circle).Edge()).Wire();
      return turnOf(oc, new oc.BRepBuilderAPI_MakeFace(wire, true).Face(), origin, normal);
    }
  }
}

/**
 * Later steps refer to faces by these names, so they depend on the frame and not on the order of
 * faces in the solid. Top is the end in the direction of growth, even when that points down.
 */
function roleOf(shape: PrimitiveShape, { normal }: FaceGeometry, base: PlaneFrame): string {
  if (shape === "sphere" || shape === "torus") return "surface";
  if (!normal) return "side";
  const upwards = vecDot(normal, base.normal);
  if (Math.abs(upwards) > PARALLEL) return upwards > 0 ? "top" : "bottom";
  // This order fixes the numbers: 0 faces u, 1 faces v, 2 and 3 face the opposite ways.
  const sides = [base.u, base.v, vecNegate(base.u), vecNegate(base.v)];
  return `side:${sides.findIndex((side) => vecDot(normal, side) > PARALLEL)}`;
}
