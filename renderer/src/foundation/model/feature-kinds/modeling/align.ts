/*
 * Defines the step that moves bodies or sketches until a reference on them meets a target, along
 * with the checks a stored step must pass. Each end of the move can be stored in two ways, as a
 * bare face or as a tagged reference, and `alignEnds` turns both into the tagged form. Validation
 * asks for one of the two per end, and `formatCapabilities` lists what a step uses beyond the
 * plain pair of faces.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import type { AlignReference } from "../../references/align-reference.ts";
import { validateAxisRef } from "../../references/axis-refs.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { validatePlaneRef } from "../../references/plane-refs.ts";
import { fieldChecks, objectChecks } from "../field-checks.ts";

import { bodyIdsOf, listCapability, withBodyIds } from "./listed-items.ts";

/** Moves a body or a sketch so that a reference on it lands on a target. */
export interface AlignFeature extends FeatureRecord {
  readonly kind: "align";
  /** Empty when a sketch is what moves. */
  readonly bodyId: string;
  /** These move along. */
  readonly bodyIds?: readonly string[];
  readonly sketchIds?: readonly string[];
  /** Along u and v of the target plane. */
  readonly shift?: Vec2;
  /** Two planar faces are stored in these, which every release reads; `from` and `to` win over them. */
  readonly face?: FaceRef;
  readonly target?: FaceRef;
  readonly from?: AlignReference;
  readonly to?: AlignReference;
  readonly flip: boolean;
  readonly center: boolean;
  /** The gap between planes, or the slide along an axis. */
  readonly offset: number;
  /** In degrees, about the target's normal or axis. */
  readonly turn?: number;
}

/**
 * Each end is settled on its own, so a step with `face` and `to` gives `{ kind: "face", face }`
 * for the one and `to` unchanged for the other. An end is undefined only when both of its fields
 * are absent, which `validate` refuses.
 */
export const alignEnds = ({
  from,
  face,
  to,
  target,
}: AlignFeature): Readonly<Record<"from" | "to", AlignReference | undefined>> => ({
  from: from ?? (face && { kind: "face", face }),
  to: to ?? (target && { kind: "face", face: target }),
});

export const alignKind: FeatureKindDefinition<AlignFeature> = {
  kind: "align",
  module: "modeling",
  label: "Align",
  // There is no `copyIds` here, so copies/follow-copies.ts takes this for a step that moves its
  // bodies: if it mentions only some copies of a pattern, steps behind it don't follow that
  // pattern's change.
  bodyList: (step) => ({ ids: bodyIdsOf(step), withIds: (ids) => withBodyIds(step, ids) }),
  formatCapabilities: [
    { id: "align.from", label: "Align from an edge, axis or curved face", usedBy: ({ from }) => from !== undefined },
    { id: "align.to", label: "Align to an edge, axis, datum or curved face", usedBy: ({ to }) => to !== undefined },
    { id: "align.turn", label: "Align with a turn", usedBy: ({ turn = 0 }) => turn !== 0 },
    {
      id: "align.sketch",
      label: "Align with a sketch profile",
      // Comes on top of `align.from` or `align.to`; sketches that move along are covered by
      // `sketchIds` below.
      usedBy: ({ from, to }) => from?.kind === "sketch" || to?.kind === "sketch",
    },
    listCapability("align", "bodyIds", "Align of several bodies"),
    listCapability("align", "sketchIds", "Align moving sketches"),
    {
      id: "align.shift",
      label: "Align with a slide in the plane",
      // An absent shift and `[0, 0]` ask for nothing, while `[0, 2]` does.
      usedBy: ({ shift }) => shift?.some((part) => part !== 0) ?? false,
    },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.str("bodyId");
    check.optionalNonEmptyStrList("bodyIds");
    check.optionalNonEmptyStrList("sketchIds");
    // The default lets an absent shift pass. It doesn't replace null, which is then refused as not
    // being an array.
    const { shift = [0, 0] } = feature;
    if (!(Array.isArray(shift) && shift.length === 2 && shift.every(isFiniteNumber))) {
      check.refuse("shift", "expected two numbers");
    }
    // A face is required only where no reference takes its place.
    if (check.has("from")) check.value("from", validateAlignReference);
    else check.face("face");
    if (check.has("to")) check.value("to", validateAlignReference);
    else check.face("target");
    // Faces kept beside `from` and `to` skip the checks above, so they are checked here if
    // present.
    check.optionalValue("face", context.faceRef);
    check.optionalValue("target", context.faceRef);
    check.bool("flip");
    check.bool("center");
    check.num("offset");
    check.optionalNum("turn");
  },
};

/**
 * The kind decides which other fields are needed; a sketch can do without `regionKey`.
 */
function validateAlignReference(value: unknown, path: string, context: ValidationContext): void {
  const check = objectChecks(value, path, context);
  switch (check.oneOf("kind", ["face", "axis", "plane", "sketch"], 'expected "face", "axis", "plane" or "sketch"')) {
    case "face":
      return check.face("face");
    case "axis":
      return check.value("axis", validateAxisRef);
    case "plane":
      return check.value("plane", validatePlaneRef);
    case "sketch":
      check.str("featureId");
      return check.optionalStr("regionKey");
  }
}
