/*
 * Works out what a tool would do at the pointer. The wishes gathered from the document and
 * preference stores steer the snap, a separate hit test finds the entity under the pointer, and
 * the tool's preview is built from both. Snap and hit use the same scale in mm per pixel, so their
 * reach follows the zoom together. The stores are read at the time of the call and not subscribed
 * to, so a caller has to ask again after a change.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { effectiveGridStep } from "#view/handles/grid-step.ts";
import { visibleBodies } from "#view/snapping/visible-bodies.ts";

import type { SketchSession } from "../session/sketch-session.ts";
import { sketchPreferencesStore } from "../sketch-preferences-store.ts";
import { bodySnapPoints } from "../snapping/body-targets.ts";
import { hitTestSketch } from "../snapping/hit-test.ts";
import type { SketchSnap } from "../snapping/sketch-snap.ts";
import { snapSketchPoint, type SnapOptions } from "../snapping/snap-point.ts";
import { SKETCH_POINT_SNAP_PX } from "../snapping/tolerances.ts";
import type { SketchHit } from "../tools/sketch-tool-event.ts";
import { EMPTY_PREVIEW, type SketchToolPreview } from "../tools/sketch-tool-preview.ts";
import {
  sketchToolKind,
  sketchToolPreview,
  toolAnchorPoint,
  toolHasPendingInput,
  type SketchTool,
} from "../tools/sketch-tools.ts";

import { mmPerPixel, type PlaneView } from "./plane-view.ts";
import { drawnSketch } from "./sketch-surface.ts";

/** Nobody aims at a corner that can't be seen. */
const shownBodies = rememberLast(
  (
    evaluation: DocumentState["evaluation"],
    hiddenBodyIds: DocumentState["hiddenBodyIds"],
    isolatedBodyIds: DocumentState["isolatedBodyIds"],
  ) => visibleBodies({ evaluation, hiddenBodyIds, isolatedBodyIds }),
);

/**
 * Takes the very array that shownBodies answers, so while the document's fields stay the same,
 * both remembered results can be used again.
 */
const bodyTargets = rememberLast((bodies: readonly ResultBody[], frame: PlaneFrame, orthographic: boolean) =>
  bodySnapPoints(bodies, frame, { orthographic }),
);

/** How the user wants to snap on this plane. */
export function snapWishes(frame: PlaneFrame, mmPerPx: number): SnapOptions {
  const { viewState, evaluation, hiddenBodyIds, isolatedBodyIds } = documentStore.getState();
  const { snaps, projection } = preferencesStore.getState();
  const bodies = shownBodies(evaluation, hiddenBodyIds, isolatedBodyIds);
  // A null grid step means that the grid is switched off. Any projection other than "perspective"
  // counts as orthographic.
  return {
    mmPerPx,
    snaps,
    gridStep: viewState.snapToGrid ? effectiveGridStep(viewState) : null,
    body: bodyTargets(bodies, frame, projection !== "perspective"),
  };
}

export function snapForTool(sketch: Sketch, tool: SketchTool, cursor: Vec2, wishes: SnapOptions): SketchSnap {
  // A spline closes on its first point, which is no point of the sketch yet.
  const first = tool.kind === "spline" && tool.points.length >= 2 ? tool.points[0] : undefined;
  // Tested before the general snap, so closing the spline wins over other targets nearby. The
  // limit is inclusive and constant on screen: at 0.1 mm per pixel it is a tenth of the pixel
  // constant, in mm.
  if (first && dist2(first.pos, cursor) <= SKETCH_POINT_SNAP_PX * wishes.mmPerPx) {
    return { pos: first.pos, hints: ["endpoint"], guides: [] };
  }
  // The tool's anchor goes in as the start that the snap can relate to. The unsnapped cursor is
  // added to the result here, but not when a spline closes.
  return { ...snapSketchPoint(sketch, cursor, { ...wishes, from: toolAnchorPoint(sketch, tool) }), cursor };
}

/** What a click of the tool picks. */
export function hitForTool(sketch: Sketch, tool: SketchTool, position: Vec2, mmPerPx: number): SketchHit | null {
  // A tool kind that says nothing picks points and curves but not the origin.
  const { picksOrigin: origin = false, picksOnlyCurves = false } = sketchToolKind(tool.kind);
  return hitTestSketch(sketch, position, mmPerPx, { origin, points: !picksOnlyCurves });
}

/** What a click at the pointer would do. */
export interface ToolAim {
  /**
   * Null without a pointer and for the select tool.
   */
  readonly snap: SketchSnap | null;
  /** It has chips only while the tool takes typed values. */
  readonly preview: SketchToolPreview;
}

/**
 * Expects the pointer in plane coordinates, not in pixels.
 */
export function toolAim(session: SketchSession, view: PlaneView, pointer: Vec2 | null): ToolAim {
  const { tool, frame, construction } = session;
  if (!pointer || tool.kind === "select") return { snap: null, preview: EMPTY_PREVIEW };
  const sketch = drawnSketch(session);
  // Measured at the pointer, because the scale can differ across the plane in a perspective view.
  const mmPerPx = mmPerPixel(view, pointer);
  const snap = snapForTool(sketch, tool, pointer, snapWishes(frame, mmPerPx));
  const { circleDimension } = sketchPreferencesStore.getState();
  // Uses the raw pointer, not the snapped position, so a snap to something nearby doesn't change
  // which entity is picked.
  const hit = hitForTool(sketch, tool, pointer, mmPerPx);
  const preview = sketchToolPreview(sketch, tool, snap, hit, { construction, circleDimension });
  return { snap, preview: toolHasPendingInput(tool) ? preview : { ...preview, chips: [] } };
}
