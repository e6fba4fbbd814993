import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { SketchSession } from "../../session/sketch-session.ts";
import { sketchSessionStore } from "../../session/store.ts";
import { toolHasPendingInput } from "../../tools/sketch-tools.ts";
import type { SketchSurface } from "../sketch-surface.ts";

/** The first click of a sketch that has no plane of its own may choose a face. */
const mayMoveToFace = ({ tool, isNew, planeLocked, sketch }: SketchSession): boolean =>
  tool.kind !== "select" && isNew && !planeLocked && sketch.entities.length === 0 && !toolHasPendingInput(tool);

/** The 3D view then shows what a click would pick. */
export const picksBodies = (session: SketchSession): boolean =>
  session.tool.kind === "project" || mayMoveToFace(session);

/** Answers whether the press at this place of the page was meant for a body. */
export function pressOnBody({ host }: SketchSurface, session: SketchSession, place: Vec2): boolean {
  if (!picksBodies(session)) return false;
  const store = sketchSessionStore.getState();
  const pick = host.pickAt(place);
  if (session.tool.kind !== "project") {
    if (pick?.kind !== "face" || !store.rebaseOnFace(pick.bodyId, pick.faceKey)) return false;
    // Seen face on, nothing moves, and the click would seem lost.
    store.setNotice("The sketch is on this face now. Click again to draw.");
    return true;
  }
  if (pick?.kind === "face" || pick?.kind === "edge") {
    const key = pick.kind === "face" ? pick.faceKey : pick.edgeKey;
    void store.projectItem({ kind: pick.kind, bodyId: pick.bodyId, key }).then(store.setNotice);
  } else store.setNotice("Click an edge or a face of a body.");
  return true;
}
