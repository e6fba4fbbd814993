/*
 * Displaces a sketch, or one region of it, by the tool's current shift for display, and leaves the
 * evaluated sketches untouched. The full shift is added to the evaluated positions on every call,
 * so nothing adds up between calls. Sketches and profiles that don't move come back as the same
 * objects.
 */
import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluatedProfile, EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";

import { deltaOf, type MoveTool } from "./state.ts";

function movedProfile(profile: EvaluatedProfile, delta: Vec3): EvaluatedProfile {
  const moved = (point: Vec3): Vec3 => vecAdd(point, delta);
  // The copy goes without outlineNumbers: it is not shifted here, and would still belong to the
  // unmoved outline.
  const { outlineNumbers: _, ...rest } = profile;
  // The triangles are a flat run of x, y, z, so the index modulo 3 picks the part of the shift:
  // entry 4 is a y and gets delta[1].
  return {
    ...rest,
    outline: profile.outline.map(moved),
    holes: profile.holes.map((hole) => hole.map(moved)),
    triangles: Float64Array.from(profile.triangles, (part, at) => part + (delta[at % 3] ?? 0)),
    center: moved(profile.center),
  };
}

/** The sketches, with the one that the tool moves, or only its region, in the new place. */
export function sketchesWhileMoving(tool: MoveTool, shown: readonly EvaluatedSketch[]): readonly EvaluatedSketch[] {
  const { sketch: moving } = tool;
  if (!moving) return shown;
  const { regionKey } = moving;
  const delta = deltaOf(tool);
  return shown.map((sketch) => {
    if (sketch.featureId !== moving.featureId) return sketch;
    const profiles = sketch.profiles.map((profile) =>
      regionKey === undefined || profile.key === regionKey ? movedProfile(profile, delta) : profile,
    );
    // With a region key the sketch's curves stay put, and just the matching profile is displaced.
    if (regionKey !== undefined) return { ...sketch, profiles };
    const curves = sketch.curves.map((curve) =>
      Object.assign({}, curve, { points: curve.points.map((point) => vecAdd(point, delta)) }),
    );
    return { ...sketch, profiles, curves };
  });
}
