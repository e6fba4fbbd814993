import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import type { DepthPoint } from "#view/picking/pointer-depth.ts";

import type { ViewPort } from "./view-port.ts";

/** What the user wants the model to turn about; null is the middle of the view. */
function orbitPivot(view: ViewPort, place: Vec2): DepthPoint | null {
  const { orbitAround } = preferencesStore.getState();
  if (orbitAround === "centre") return null;
  const selected = orbitAround === "selection" ? view.selectionCentre() : null;
  return selected ? { point: selected, rule: "model" } : view.depthPointAt(place, true);
}

/** Starts to turn the model about what lies at this place. */
export function beginOrbit(view: ViewPort, place: Vec2): void {
  const pivot = orbitPivot(view, place);
  view.camera.beginOrbit(pivot?.point ?? null);
  view.marks.setState({ pivot: pivot ?? { point: view.camera.pose.target, rule: "target" } });
}

export function endOrbit(view: ViewPort): void {
  view.camera.endOrbit();
  view.marks.setState({ pivot: null });
}
