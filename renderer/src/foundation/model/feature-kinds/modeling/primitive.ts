/*
 * Describes a step that makes a box, cylinder, sphere, cone or torus on a plane, and checks the
 * fields of such a step. The shape and size types are derived from the two lists, so that the
 * types and the checks at run time can't drift apart. A table ties both together by telling which
 * sizes a shape needs, and validate therefore has to read the shape before it can ask for them.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { validatePlaneRef, type PlaneRef } from "../../references/plane-refs.ts";
import { checkOperationFields, type BodyOperationFields } from "../body-operation.ts";
import { fieldChecks } from "../field-checks.ts";

export const PRIMITIVE_SHAPES = ["box", "cylinder", "sphere", "cone", "torus"] as const;
export type PrimitiveShape = (typeof PRIMITIVE_SHAPES)[number];

const SIZES = ["width", "depth", "height", "radius", "radius2"] as const;
export type PrimitiveSize = (typeof SIZES)[number];

/** `radius2` is the top of a cone and the tube of a torus. */
export const PRIMITIVE_SIZE_FIELDS: Readonly<Record<PrimitiveShape, readonly PrimitiveSize[]>> = {
  box: ["width", "depth", "height"],
  cylinder: ["radius", "height"],
  sphere: ["radius"],
  cone: ["radius", "radius2", "height"],
  torus: ["radius", "radius2"],
};

/**
 * Every size is optional here and can come with a text beside it, as radius with radiusExpression.
 * Which sizes a shape can't do without is settled in validate.
 */
type Sizes = Readonly<Partial<Record<PrimitiveSize, number> & Record<`${PrimitiveSize}Expression`, string>>>;

/** A simple solid that stands on a plane. */
export interface PrimitiveFeature extends FeatureRecord, BodyOperationFields, Sizes {
  readonly kind: "primitive";
  readonly shape: PrimitiveShape;
  readonly plane: PlaneRef;
  /** Projected onto the plane, the middle of the base. */
  readonly center: Vec3;
  /** Grows against the normal. */
  readonly flip?: boolean;
}

export const primitiveKind: FeatureKindDefinition<PrimitiveFeature> = {
  kind: "primitive",
  module: "modeling",
  label: "Primitive",
  expressionFields: ["width", "depth", "height", "radius"],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    const shape = check.oneOf("shape", PRIMITIVE_SHAPES, `expected one of ${PRIMITIVE_SHAPES.join(", ")}`);
    check.value("plane", validatePlaneRef);
    check.vec3("center");
    // Covers sizes that the shape has no use for as well: a sphere may carry a height, but it
    // still has to pass optionalSize.
    for (const size of SIZES) {
      check.optionalSize(size);
      check.optionalStr(`${size}Expression`);
    }
    check.optionalBool("flip");
    // Now the sizes of this shape become required: a cone without radius2 gets through the loop
    // above and fails here, while a cylinder without it passes both.
    for (const size of PRIMITIVE_SIZE_FIELDS[shape]) check.num(size);
    checkOperationFields(check);
  },
};

/** A step is called after its shape. */
export const PRIMITIVE_SHAPE_LABELS: Readonly<Record<PrimitiveShape, string>> = {
  box: "Box",
  cylinder: "Cylinder",
  sphere: "Sphere",
  cone: "Cone",
  torus: "Torus",
};
