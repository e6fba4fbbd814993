/*
 * Draws the current snap over the view: the outline of the edge or face, a guide from the moving
 * point to the anchor, a dot and a label. The snap comes from `publishedSnap` in model space, and
 * `session.project` turns its points into pixels on each render.
 */
import type { ReactNode } from "react";

import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { publishedSnap } from "#view/snapping/published-snap.ts";

import type { ViewSession } from "../view-session.ts";

import { snapOutline } from "./snap-outline.ts";

import "./snap-hint.css";

/** A shorter guide would only be a blot. */
const MIN_GUIDE_PX = 2;

/** Shows what the running drag snaps to. */
export function SnapHint({ session }: { readonly session: ViewSession }): ReactNode {
  // The count itself goes unused: selecting it renders the hint again when it changes, so that the
  // points are projected anew.
  useSelected(session.frames, ({ count }) => count);
  const { target, moving } = useSelected(publishedSnap, (snap) => snap);
  const hasLabel = useSelected(preferencesStore, ({ snapHints }) => snapHints);
  if (!target) return null;
  const { kind, label, value, ref, anchor } = target;
  // Without a `ref` the outline is empty, and no path is drawn.
  const outline = ref ? snapOutline(session.visibleBodies(), ref, session.project) : "";
  const at = anchor ? session.project(anchor) : null;
  const from = moving && session.project(moving);
  // Anchor (100, 50) and moving point (101, 51) are 1.41 px apart, so there is no guide; at (103,
  // 50) they are 3 px apart and get one.
  const isApart = at && from && Math.hypot(at[0] - from[0], at[1] - from[1]) > MIN_GUIDE_PX;
  return (
    <>
      <svg
        className="kor-snap"
        data-snap-kind={kind}
        data-snap-label={label}
        data-snap-value={value}
        data-snap-ref={ref && ("faceKey" in ref ? ref.faceKey : ref.edgeKey)}
      >
        {outline && <path d={outline} />}
        {isApart && <line x1={at[0]} y1={at[1]} x2={from[0]} y2={from[1]} />}
        {at && kind !== "face" && kind !== "edge" && <circle cx={at[0]} cy={at[1]} r={4} />}
      </svg>
      {hasLabel && at && (
        <span className="kor-snap-label" data-side="left" style={{ left: at[0] - 10, top: at[1] - 10 }}>
          {label}
        </span>
      )}
      {hasLabel && !at && from && (
        <span className="kor-snap-label" style={{ left: from[0] + 12, top: from[1] - 12 }}>
          {label}
        </span>
      )}
    </>
  );
}
