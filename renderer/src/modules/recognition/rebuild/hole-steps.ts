/*
 * Turns a group of equal recognised holes into one hole step on the rebuilt body and has the
 * history evaluate it. The entry face is looked up on the body as it stands at that moment, so the
 * steps that make this face must have been added before.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecNegate } from "#foundation/basics/math/vec3.ts";
import type { Group } from "#foundation/basics/values/group-alike.ts";
import { faceRefOf } from "#foundation/model/evaluation/find-topology.ts";
import type { HoleFeature, HolePlacement } from "#foundation/model/feature-kinds/modeling/hole.ts";
import { frameFromNormal, planeCoordinates } from "#foundation/model/references/plane-frame.ts";

import type { HoleData, RecognizedFeature } from "../finders/recognized-feature.ts";
import { stepSize } from "../new-steps.ts";

import { flatFaceHolding } from "./flat-face-holding.ts";
import { groupName, Refusal, type GrowingHistory } from "./growing-history.ts";
import { holeExtent, type Obstacles } from "./hole-extent.ts";

/**
 * Throws a Refusal if no flat face holds the entry, or if the history refuses the step.
 */
export async function addHoles(
  history: GrowingHistory,
  bodyId: string,
  group: Group<RecognizedFeature<HoleData>>,
  imported: Obstacles,
  threads: boolean,
): Promise<void> {
  // The first hole gives the type, diameter, counterbore, countersink and thread for the whole
  // group; placements and extent take in every member.
  const [{ label, data: hole }] = group;
  const { counterbore, countersink, thread } = hole;
  // The axis points into the material, so the face looks the other way. Only the first entry is
  // looked up.
  const face = flatFaceHolding(history.body(bodyId), [hole.entry], vecNegate(hole.axis));
  if (!face?.normal) throw new Refusal(`The face "${label}" is drilled into is not on the rebuilt body`);
  const frame = frameFromNormal(face.normal, face.centroid);
  const step: HoleFeature = {
    ...history.header("hole", groupName(label, group.length)),
    face: faceRefOf(bodyId, face),
    placements: group.map(({ data }): HolePlacement => {
      // The other entries are expressed in the frame of that same face, so the group has to share
      // its plane.
      const { u, v } = planeCoordinates(frame, data.entry);
      return { kind: "point", u: stepSize(u), v: stepSize(v) };
    }),
    holeType: hole.type,
    diameter: stepSize(hole.diameter),
    extent: holeExtent(
      group.map(({ data }) => data),
      imported,
    ),
    ...(counterbore && {
      counterboreDiameter: stepSize(counterbore.diameter),
      counterboreDepth: stepSize(counterbore.depth),
    }),
    ...(countersink && {
      countersinkDiameter: stepSize(countersink.diameter),
      countersinkAngle: roundTo(countersink.angle, 6),
    }),
    ...(threads && thread !== undefined && { thread }),
  };
  await history.add(group, step);
}
