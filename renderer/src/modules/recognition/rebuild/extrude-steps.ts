/*
 * Rebuilds a base body, and the pockets and bosses on it, as pairs of a sketch and an extrude.
 * Each function first settles the sketch plane, then rewrites the recognized loops in that plane's
 * coordinates, and finally adds both steps together. The base comes first because its function
 * answers the body id that prisms need as their target. Distances are measured along the sketch
 * plane's normal, which may be opposite to the recognized one.
 */
import { vecDot } from "#foundation/basics/math/vec3.ts";
import type { Group } from "#foundation/basics/values/group-alike.ts";
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import { sketchProfileRef } from "#foundation/model/feature-kinds/profile-ref.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import type { ExtrudeData, PrismData, RecognizedFeature } from "../finders/recognized-feature.ts";
import { largestBy } from "../geometry/numbers.ts";
import { stepSize } from "../new-steps.ts";

import { flatFaceHolding } from "./flat-face-holding.ts";
import { groupName, type GrowingHistory } from "./growing-history.ts";
import { loopInSketch, sketchFromLoops, sketchPlaneFor, sketchPlaneOn, type SketchPlane } from "./sketches.ts";

/**
 * A height of 10 becomes -10 if the sketch plane faces against the recognized frame, so the solid
 * still grows to the same side.
 */
const distanceFrom = (plane: SketchPlane, { normal }: PlaneFrame, alongNormal: number): number =>
  stepSize(vecDot(plane.frame.normal, normal) < 0 ? -alongNormal : alongNormal);

/** Answers the id of the new body. */
export async function addBaseExtrude(
  history: GrowingHistory,
  base: RecognizedFeature<ExtrudeData>,
  resultBodyName: string,
): Promise<string> {
  const { frame, height, loops } = base.data;
  const plane = await sketchPlaneFor(history, frame, [base], "Base");
  // The loops are written in the base's own frame, while the sketch plane can have another origin
  // and other axes.
  const sketch = sketchFromLoops(
    history,
    "Base profile",
    plane,
    loops.map((loop) => loopInSketch(frame, plane, loop)),
  );
  // The windows of a profile are regions too, and would be filled.
  const region = loops.length > 1 ? largestBy(sketchProfiles(sketch), ({ holes }) => holes.length) : undefined;
  const extrude: ExtrudeFeature = {
    ...history.header("extrude", "Base extrude"),
    profile: sketchProfileRef(sketch.id, region?.key),
    distance: distanceFrom(plane, frame, height),
    symmetric: false,
    operation: "new",
    resultBodyName,
  };
  // The sketch goes before the extrude, which refers to it by id.
  await history.add([base], sketch, extrude);
  return featureBodyId(extrude.id);
}

/**
 * One sketch and one extrude serve the whole group. Kind, depth and normal are read from the first
 * member, so all members must agree in them.
 */
export async function addPrisms(
  history: GrowingHistory,
  targetBodyId: string,
  group: Group<RecognizedFeature<PrismData>>,
): Promise<void> {
  const [{ kind, label, data: first }] = group;
  const name = groupName(label, group.length);
  // Takes the start points of the segments of every member, because the one sketch needs a face
  // that suits the whole group.
  const rim = group.flatMap(({ data: { frame, loop } }) => loop.map(({ a }) => planePoint(frame, ...a)));
  const base = flatFaceHolding(history.body(targetBodyId), rim, first.frame.normal);
  // On the face it stands on, it follows when that moves.
  const plane = base?.normal
    ? sketchPlaneOn(targetBodyId, base, base.normal)
    : await sketchPlaneFor(history, first.frame, group, label);
  const sketch = sketchFromLoops(
    history,
    `${name} profile`,
    plane,
    group.map(({ data }) => loopInSketch(data.frame, plane, data.loop)),
  );
  // The frame lies at the rim with the cap's normal. A pocket's floor faces its opening, so a
  // depth of 5 is cut at -5, against the normal, while a boss grows along it at +5.
  const extrude: ExtrudeFeature = {
    ...history.header("extrude", name),
    profile: sketchProfileRef(sketch.id),
    distance: distanceFrom(plane, first.frame, kind === "pocket" ? -first.depth : first.depth),
    symmetric: false,
    operation: kind === "pocket" ? "cut" : "join",
    targetBodyId,
  };
  await history.add(group, sketch, extrude);
}
