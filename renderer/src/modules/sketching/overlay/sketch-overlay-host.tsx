/*
 * Ties the open sketch to the 3D viewport: it makes one surface per host and plane, and renders
 * the overlay with the view that the camera gives at that moment. Without an open sketch there is
 * no frame, hence no surface and no overlay.
 */
import { useEffect, useMemo, type ReactNode } from "react";

import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import { useSelected } from "#store/use-selected.ts";

import { sketchSessionStore } from "../session/store.ts";

import { createOverlayMarks } from "./overlay-marks.ts";
import { planeView } from "./plane-view.ts";
import { SketchOverlay } from "./sketch-overlay.tsx";
import type { SketchSurface } from "./sketch-surface.ts";
import { useSketchCamera } from "./use-sketch-camera.ts";

function bindSketchView(host: ViewportHost, frame: PlaneFrame): SketchSurface {
  const { camera, element } = host;
  // The layers compare views by identity, so an unchanged camera and size should give the same
  // object again.
  const viewFor = rememberLast(planeView);
  const view = () => viewFor(camera.pose, element.clientWidth, element.clientHeight, frame);
  return { host, view, marks: createOverlayMarks() };
}

/** Rendered with every picture of the 3D view; the overlay follows only those in which the camera has moved. */
export function SketchOverlayHost({ host }: { readonly host: ViewportHost }): ReactNode {
  const frame = useSelected(sketchSessionStore, ({ session }) => session?.frame);
  const featureId = useSelected(sketchSessionStore, ({ session }) => session?.featureId);
  const surface = useMemo(() => frame && bindSketchView(host, frame), [host, frame]);
  useSketchCamera(host);
  // The view leaves the open sketch to the overlay.
  useEffect(
    () =>
      sketchSessionStore.subscribe(({ session }, previous) => {
        // Edits within the same sketch also pass here; just opening, closing or switching one asks
        // for a new picture.
        if (session?.featureId !== previous.session?.featureId) host.redraw();
      }),
    [host],
  );
  // The key mounts the overlay afresh for another sketch, so no local state crosses over.
  return surface && <SketchOverlay key={featureId} view={surface.view()} surface={surface} />;
}
