/*
 * Builds a clip from a disc with a joined tab, then cuts a bore and an opening that turn the disc
 * into an open ring, and finishes with two blind holes and rounded corners on the tab.
 */
import { circleProfile, holesAt, onFace, rectangleProfile, templateApi, type TemplateCall } from "./template-api.ts";

export async function buildCableClipTemplate(call: TemplateCall): Promise<void> {
  const api = templateApi(call);
  const ring = await api.sketch("XY", circleProfile(0, 0, 7));
  const bodyId = await api.extrude(ring, { distance: 8, resultBodyName: "Cable clip" });
  // Reaches up to y = -6: 1 mm into the disc of radius 7, so that both join into one body, yet
  // clear of the bore of radius 5.
  const tab = await api.sketch("XY", rectangleProfile(-12, -11, 24, 5));
  await api.extrude(tab, { distance: 8, operation: "join", targetBodyId: bodyId });

  const top = onFace({ bodyId, select: ">Z" });
  // As deep as both extrusions are high, so the cuts go right through.
  const cut = { distance: -8, operation: "cut", targetBodyId: bodyId };
  await api.extrude(await api.sketch(top, circleProfile(0, 0, 5)), cut);
  // Runs from y = 3, inside the bore, to y = 8, beyond the ring. At 5 mm it is half as wide as the
  // bore.
  await api.extrude(await api.sketch(top, rectangleProfile(-2.5, 3, 5, 5)), cut);
  await api.create("hole", {
    face: { bodyId, select: "-Y and <Y" },
    placements: holesAt([-8, 4], [8, 4]),
    diameter: 3.5,
    extent: { kind: "blind", depth: 5 },
  });
  await api.fillet(bodyId, "|Z and <Y", 1.5);
}
