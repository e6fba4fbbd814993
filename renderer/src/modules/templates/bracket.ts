/*
 * Builds an L-shaped bracket in a fixed series of API requests: a base plate, an upright joined
 * along its back, a rounded inner corner, a slot in the base and two holes in the upright. Later
 * steps find faces and edges by direction and position, so they depend on the sizes given in the
 * earlier ones.
 */
import { holesAt, nearlyEqual, onFace, rectangleProfile, templateApi, type TemplateCall } from "./template-api.ts";

export async function buildBracketTemplate(call: TemplateCall): Promise<void> {
  const api = templateApi(call);
  const base = await api.sketch("XY", rectangleProfile(0, 0, 60, 30));
  const bodyId = await api.extrude(base, { distance: 5, resultBodyName: "Bracket" });
  const upright = await api.sketch(onFace({ bodyId, select: ">Z" }), rectangleProfile(0, 25, 60, 5));
  await api.extrude(upright, { distance: 40, operation: "join", targetBodyId: bodyId });
  // The upright's front stands at y = 25 on the base's top at z = 5, so the inner corner is the
  // edge along X with its midpoint there.
  const corner = (await api.edges(bodyId, "|X")).filter(({ at }) => nearlyEqual(at[1], 25) && nearlyEqual(at[2], 5));
  await api.create("fillet", { edges: corner.map(({ ref }) => ref), radius: 4 });

  // The lowest face that looks up is the base's top at z = 5; the highest is now the upright's at
  // z = 45.
  const slot = await api.sketch(onFace({ bodyId, select: "+Z and <Z" }));
  await call("sketch.addSlot", { featureId: slot.featureId, start: [23, 12], end: [37, 12], width: 6 });
  await api.extrude(slot, { distance: -5, operation: "cut", targetBodyId: bodyId });
  // The base's front at y = 0 looks the same way, so the upright's is told apart by its centroid.
  const front = (await api.faces(bodyId, "-Y")).find(({ at }) => nearlyEqual(at[1], 25));
  await api.create("hole", { face: front?.ref, placements: holesAt([15, 30], [45, 30]), diameter: 5 });
  await api.fillet(bodyId, "|Z and <Y", 3);
}
