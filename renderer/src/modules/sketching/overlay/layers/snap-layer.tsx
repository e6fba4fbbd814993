/*
 * Marks the place a snap leads to, with its guide lines and, if the preferences allow, the reasons
 * in words.
 */
import type { ReactNode } from "react";

import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { SketchSnap, SnapHint } from "../../snapping/sketch-snap.ts";
import type { PlaneView } from "../plane-view.ts";
import { screenPaths } from "../screen-path.ts";

/**
 * The Record type demands an entry for each hint, so a new one can't be forgotten.
 */
const SNAP_HINT_LABELS: Readonly<Record<SnapHint, string>> = {
  endpoint: "Endpoint",
  center: "Center",
  origin: "Origin",
  midpoint: "Midpoint",
  on: "On curve",
  horizontal: "Horizontal",
  vertical: "Vertical",
  perpendicular: "Perpendicular",
  parallel: "Parallel",
  grid: "",
  vertex: "Vertex",
  edgeMidpoint: "Edge midpoint",
  circleCenter: "Circle center",
  farEdge: "Edge (behind)",
};

/** Where a click would land, and why. */
export function SnapLayer({ snap, view }: { readonly snap: SketchSnap; readonly view: PlaneView }): ReactNode {
  const showsHints = useSelected(preferencesStore, ({ snapHints }) => snapHints);
  const place = view.toScreen(snap.pos);
  // Without a place on the screen the guides are left out too.
  if (!place) return null;
  // Hints with no label add no word and no separator; a midpoint that is also horizontal reads
  // "Midpoint · Horizontal".
  const words = snap.hints.map((hint) => SNAP_HINT_LABELS[hint]).filter(Boolean);
  return (
    <>
      <path className="kor-sketch-guide" d={screenPaths(view, snap.guides)} />
      <circle className="kor-sketch-snap" cx={place[0]} cy={place[1]} r={4} />
      {showsHints && (
        <text className="kor-sketch-hint" x={place[0] + 10} y={place[1] + 20}>
          {words.join(" · ")}
        </text>
      )}
    </>
  );
}
