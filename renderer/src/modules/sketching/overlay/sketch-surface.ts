/*
 * Leads from a place on the page to a position on the sketch plane, and from there to what the
 * sketch has at that position. The surface gives its view through a function, and the session is
 * read from the store on each call, so a handler that keeps the surface still measures against the
 * current state.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import type { Store } from "#store/observable.ts";
import type { PointerSample } from "#view/input/pointer-event.ts";

import type { SketchSession } from "../session/sketch-session.ts";
import { currentSketchSession } from "../session/store.ts";
import { hitTestSketch } from "../snapping/hit-test.ts";
import { sketchHitScale } from "../snapping/tolerances.ts";
import type { SketchHit } from "../tools/sketch-tool-event.ts";

import type { OverlayMarks } from "./overlay-marks.ts";
import { mmPerPixel, type PlaneView } from "./plane-view.ts";

/** What input in a sketch is aimed at. */
export interface SketchSurface {
  readonly host: Pick<ViewportHost, "toView" | "pickAt" | "adoptTouches" | "openContextMenu" | "endHover">;
  /** As it is drawn now. */
  readonly view: () => PlaneView;
  readonly marks: Store<OverlayMarks>;
}

/**
 * During a drag the preview takes the place of the stored sketch, so hits agree with the moved
 * geometry.
 */
export const drawnSketch = ({ dragPreview, sketch }: SketchSession): Sketch => dragPreview ?? sketch;

/** The position on the plane under a place of the page. */
export const positionAt = ({ host, view }: SketchSurface, place: Vec2): Vec2 | null =>
  view().toPlane(host.toView(place));

/** What a pointer of its kind hits. */
export function hitUnder(
  surface: SketchSurface,
  { place, type }: Pick<PointerSample, "place" | "type">,
  options?: Parameters<typeof hitTestSketch>[3],
): SketchHit | null {
  const [session, position] = [currentSketchSession(), positionAt(surface, place)];
  if (!session || !position) return null;
  // The reach is set in pixels and so grows in mm as the view zooms out: at 0.5 mm per pixel and a
  // factor of 2 for the pointer type, the scale is 1.
  const scale = mmPerPixel(surface.view(), position) * sketchHitScale(type);
  return hitTestSketch(drawnSketch(session), position, scale, options);
}
