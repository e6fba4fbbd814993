/*
 * Turns a sketch into the regions that can become faces, together with the outlines, triangles and
 * sampled curves to draw, all carried into space by the plane frame. Each region is first tried by
 * building its face; one that fails is dropped with a warning, so `regions` and
 * `evaluated.profiles` keep the same order and length. Curves come from the whole sketch, so it
 * still shows its lines when no region survives.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { splineOvershoot } from "#foundation/geometry/curves/spline-overshoot.ts";
import type { EvaluatedProfile, EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { withoutBridges } from "#foundation/model/profiles/following/whole-sides/without-bridges.ts";
import { regionPolygon } from "#foundation/model/profiles/loop-polygon.ts";
import type { SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { splineBeziers } from "#foundation/model/sketch/entity-curves.ts";
import { pointOf, type SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { withArena } from "#kernel/library/arena.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { fillPolygon } from "./fill-polygon.ts";
import { buildProfileFace } from "./profile-face.ts";

export interface SketchProfiles {
  readonly evaluated: EvaluatedSketch;
  /** Those whose faces the library can build, in the order of the evaluated profiles. */
  readonly regions: readonly SketchProfile[];
  /**
   * Overshooting splines come first, then the regions that were left out.
   */
  readonly warnings: readonly string[];
}

type Services = Pick<KernelContext, "oc" | "triangulate" | "describeError">;

/** Finds the regions of a sketch and all that the window draws of it. */
export function buildSketchProfiles(
  context: Services,
  sketch: Pick<SketchFeature, "id" | "entities">,
  frame: PlaneFrame,
): SketchProfiles {
  const warnings = [...overshootWarnings(sketch)];
  const regions = sketchProfiles(sketch).filter((region) => {
    const reason = reasonAgainst(context, frame, region);
    if (reason !== undefined) warnings.push(`Profile ${region.key} could not be built (${reason})`);
    return reason === undefined;
  });
  const inSpace = (points: readonly Vec2[]): readonly Vec3[] => points.map((point) => planePoint(frame, ...point));
  const evaluated: EvaluatedSketch = {
    featureId: sketch.id,
    frame,
    profiles: regions.map((region): EvaluatedProfile => ({
      key: region.key,
      outline: inSpace(regionPolygon(region.outer)),
      holes: region.holes.map((hole) => inSpace(regionPolygon(hole))),
      triangles: fillTriangles(context, frame, region),
      center: planePoint(frame, ...region.sample),
      area: region.area,
    })),
    curves: sketchIndex(sketch)
      .curves()
      .map(({ entityId, entity, curve }) => ({
        entityId,
        kind: entity.kind,
        construction: entity.construction === true,
        points: inSpace(sampleCurve(curve)),
      })),
  };
  return { evaluated, regions, warnings };
}

/** A fit spline through a straight run or a sharp corner bulges where nobody drew a bulge. */
function* overshootWarnings(sketch: Pick<SketchFeature, "entities">): Generator<string> {
  const { entities } = sketchIndex(sketch);
  for (const entity of sketch.entities) {
    // Construction splines are skipped along with splines of other modes.
    if (entity.kind !== "spline" || entity.mode !== "fit" || entity.construction) continue;
    const points = entity.points.map((id) => pointOf(entities, id)).filter((point) => point !== undefined);
    const found = splineOvershoot(points, splineBeziers(entities, entity));
    if (!found) continue;
    // `segmentIndex` counts from 0 and the message from 1: index 2 with a deviation of 0.5 reads
    // "by 0.50 mm near segment 3".
    const place = `by ${found.maxDeviationMm.toFixed(2)} mm near segment ${found.segmentIndex + 1}`;
    const advice = "split straight runs and sharp corners into separate lines and splines";
    yield `Spline ${entity.id} overshoots its chord ${place} (${advice})`;
  }
}

/** Why the library can't build the region's face; nothing when it can. */
function reasonAgainst({ oc, describeError }: Services, frame: PlaneFrame, region: SketchProfile): string | undefined {
  try {
    // The face is not kept; the trial only shows whether building it throws.
    withArena(() => buildProfileFace(oc, frame, region));
    return undefined;
  } catch (error) {
    // Passing this error on abandons the whole sketch. Turning it into a reason would drop one
    // region and go on to try the next with the library.
    if (endsAttempts(oc, error)) throw error;
    // `undefined` means success to the caller, and an empty description would leave empty brackets
    // in the warning, hence `||` rather than `??`.
    return describeError(error) || "kernel error";
  }
}

/** Three corners for each triangle, three numbers for each corner. */
function fillTriangles({ triangulate }: Services, frame: PlaneFrame, region: SketchProfile): readonly number[] {
  const { outer, holes } = withoutBridges(region);
  const polygons = [outer, ...holes].map((loop) => fillPolygon(loop));
  // The corners are laid out as the outer loop followed by the holes, because the indices from
  // `triangulate` are looked up as counting through all the polygons in that order. With 4 outer
  // points and a hole of 8, index 5 is the second point of the hole. Reordering one list without
  // the other would join the wrong corners.
  const corners = polygons.flat().map((point) => planePoint(frame, ...point));
  const triangles: number[] = [];
  for (const triangle of triangulate(polygons)) {
    for (const corner of triangle) {
      const point = corners[corner];
      if (point) triangles.push(point[0], point[1], point[2]);
    }
  }
  return triangles;
}
