/*
 * Decides how a shift of a sketch or of one profile enters the list of features, without changing
 * that list. planSketchMove splits the shift into parts within the sketch plane and along its
 * normal, and picks the outcome from these, from whether the whole sketch moves and from whether
 * later steps mention it. The caller carries out the plan.
 */
import { vecDot } from "#foundation/basics/math/vec3.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { rememberRegions } from "#foundation/model/profiles/following/region-memory/region-memory.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { moveSketchGeometry } from "#foundation/sketch-edit/move-geometry/move-sketch-geometry.ts";

import { anglesOf, deltaOf, type MoveTool } from "./state.ts";

export type SketchMove =
  | { readonly kind: "refused"; readonly reason: string }
  /** A step of its own moves the sketch, so that what is built on it stays. */
  | { readonly kind: "translate" }
  | { readonly kind: "edited"; readonly sketch: SketchFeature };

const NO_LIFT_MM = 1e-9;
const NO_SHIFT_MM = 1e-12;

const refused = (reason: string): SketchMove => ({ kind: "refused", reason });

/** What becomes of the History when the tool moves a sketch, or one of its profiles. */
export function planSketchMove(
  features: readonly FeatureRecord[],
  tool: MoveTool,
  { featureId, regionKey, frame }: NonNullable<MoveTool["sketch"]>,
): SketchMove {
  const sketch = sketchFeatureById(features, featureId);
  if (!sketch) return refused("The sketch no longer exists.");
  if (anglesOf(tool).some((degrees) => degrees !== 0)) {
    return refused(
      "Sketch profiles move, they do not rotate here (it would break horizontal/vertical constraints); rotate the body, or the curves in sketch mode.",
    );
  }
  const delta = deltaOf(tool);
  // For a frame with u along x and the normal along z, a shift of 3, 0, 5 gives du = 3, dv = 0 and
  // dn = 5.
  const [du, dv, dn] = [vecDot(delta, frame.u), vecDot(delta, frame.v), vecDot(delta, frame.normal)];
  const lifts = Math.abs(dn) > NO_LIFT_MM;
  const shifts = Math.abs(du) > NO_SHIFT_MM || Math.abs(dv) > NO_SHIFT_MM;
  const isWhole = regionKey === undefined;
  // Checked before the plane or the geometry is edited, so a whole sketch that later steps mention
  // is never rewritten here. A single profile doesn't take this way.
  if (isWhole && (lifts || shifts) && referencedByLaterStep(features, sketch)) return { kind: "translate" };

  let { plane } = sketch;
  if (lifts) {
    if (!isWhole) {
      return refused("A profile moves within its sketch plane; move the whole sketch (double-click it) to lift it.");
    }
    // Only this kind of plane has its offset changed here; on another kind the lift becomes a step
    // of its own.
    if (plane.kind !== "plane") return { kind: "translate" };
    // The sketch's normal can point against that of the principal plane. The product is then -1,
    // and a lift of 5 lowers the offset by 5.
    plane = { ...plane, offset: plane.offset + dn * vecDot(principalPlaneFrame(plane.plane, 0).normal, frame.normal) };
  }
  // Covers a pure lift, and also a shift of zero, which yields the sketch with its plane as it
  // was.
  if (!shifts) return { kind: "edited", sketch: { ...sketch, plane } };
  const moved = moveSketchGeometry(sketch, regionKey, du, dv);
  if (!moved.ok) return refused(moved.reason);
  const { entities, dimensions } = moved.sketch;
  return { kind: "edited", sketch: rememberRegions({ ...sketch, plane, entities, dimensions }, sketch) };
}

/**
 * Letters, digits, underscore and hyphen count as part of an id. The key "s1:r2" splits into "s1"
 * and "r2" and so mentions "s1", but "s12" does not.
 */
const BETWEEN_IDS = /[^\w-]/u;

/** Whatever the kind of step, it names the sketch by its id, alone or as part of a key. */
function referencedByLaterStep(features: readonly FeatureRecord[], sketch: SketchFeature): boolean {
  const mentions = (value: unknown): boolean => {
    // The plain substring test comes first, so that strings without the id are never split.
    if (isString(value)) return value.includes(sketch.id) && value.split(BETWEEN_IDS).includes(sketch.id);
    if (Array.isArray(value)) return value.some(mentions);
    // `data` is an imported file of many megabytes.
    return isRecord(value) && Object.entries(value).some(([name, field]) => name !== "data" && mentions(field));
  };
  // indexOf compares by identity, so the sketch must be the very object in this list. With -1 the
  // search would start at the first feature and find the sketch's own id.
  return features.slice(features.indexOf(sketch) + 1).some(mentions);
}
