import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks, objectChecks } from "../field-checks.ts";

export const MAX_HOLES = 200;
export const HOLE_TYPES = ["simple", "counterbore", "countersink"] as const;
/** Included angles, in degrees. */
export const COUNTERSINK_ANGLE = { minimum: 30, maximum: 150, default: 90 } as const;

export type HolePlacement =
  /** In the frame of the face's plane. */
  | { readonly kind: "point"; readonly u: number; readonly v: number }
  /** A point of a sketch, or the centre of a circle or arc, dropped onto the face. */
  | { readonly kind: "sketchPoint"; readonly featureId: string; readonly entityId: string };

export type HoleExtent =
  | {
      readonly kind: "blind";
      readonly depth: number;
      /** Through the wall that it begins in, however thick that gets, but not through the next one. */
      readonly throughWall?: boolean;
    }
  | { readonly kind: "through" };

/** Holes of one size in a planar face. */
export interface HoleFeature extends FeatureRecord {
  readonly kind: "hole";
  readonly face: FaceRef;
  readonly placements: readonly HolePlacement[];
  readonly holeType: (typeof HOLE_TYPES)[number];
  readonly diameter: number;
  readonly diameterExpression?: string;
  readonly extent: HoleExtent;
  readonly counterboreDiameter?: number;
  readonly counterboreDepth?: number;
  readonly countersinkDiameter?: number;
  readonly countersinkAngle?: number;
  /** A label such as "M3"; no thread is cut. */
  readonly thread?: string;
  /** The name of the preset that the size came from. */
  readonly preset?: string;
}

export const isHole = (step: FeatureRecord | undefined): step is HoleFeature => step?.kind === "hole";

export const holeKind: FeatureKindDefinition<HoleFeature> = {
  kind: "hole",
  module: "modeling",
  label: "Hole",
  expressionFields: ["diameter"],
  sketchIdsUsedBy: ({ placements }) => [
    ...new Set(placements.flatMap((placement) => (placement.kind === "sketchPoint" ? placement.featureId : []))),
  ],
  booleanResult: () => true,
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.face("face");
    check.list("placements", validatePlacement);
    check.oneOf("holeType", HOLE_TYPES);
    check.num("diameter");
    check.optionalStr("diameterExpression");
    const extent = check.object("extent");
    if (extent.oneOf("kind", ["blind", "through"], 'expected "blind" or "through"') === "blind") {
      extent.num("depth");
      extent.optionalBool("throughWall");
    }
    check.optionalNum("counterboreDiameter");
    check.optionalNum("counterboreDepth");
    check.optionalNum("countersinkDiameter");
    check.optionalNum("countersinkAngle");
    check.optionalStr("thread");
    check.optionalStr("preset");
  },
};

function validatePlacement(value: unknown, path: string, context: ValidationContext): void {
  const check = objectChecks(value, path, context);
  if (check.oneOf("kind", ["point", "sketchPoint"], 'expected "point" or "sketchPoint"') === "point") {
    check.num("u");
    check.num("v");
  } else {
    check.str("featureId");
    check.str("entityId");
  }
}
