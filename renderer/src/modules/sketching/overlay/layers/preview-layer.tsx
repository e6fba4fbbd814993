/*
 * Draws what the current tool is about to do: the existing geometry it would work on, the curves
 * and points it would make, and arrows that flip the loops of an offset. Everything is given in
 * the plane and projected through the view. Only the arrows take presses, which go to the session
 * store.
 */
import type { PointerEvent, ReactNode } from "react";

import { DEGREE } from "#foundation/basics/math/angles.ts";
import { angleOf } from "#foundation/basics/math/direction.ts";
import { add2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { sketchSessionStore } from "../../session/store.ts";
import type { SketchToolPreview } from "../../tools/sketch-tool-preview.ts";
import { mmPerPixel, type PlaneView } from "../plane-view.ts";
import { pathThrough, sampleForView, screenPaths } from "../screen-path.ts";

import type { LayerProps } from "./layer-props.ts";

/** With round caps, a path without length is a dot. */
const dotsAt = (view: PlaneView, positions: readonly Vec2[]): string =>
  positions
    .map(view.toScreen)
    .map((place) => (place ? pathThrough([place, place]) : ""))
    .join("");

/** What the next click would make, and what it would work on. */
export function PreviewLayer({
  preview,
  sketch,
  view,
}: Omit<LayerProps, "stateOf"> & { readonly preview: SketchToolPreview }): ReactNode {
  const { entities, curves } = sketchIndex(sketch);
  // An id may name a curve or a point, so each is looked up both ways: here among the curves,
  // below among the points.
  const highlighted = new Set(preview.highlight);
  const pieces = curves().filter(({ entityId }) => highlighted.has(entityId));
  const points = preview.highlight.map((id) => pointOf(entities, id)).filter((position) => position !== undefined);
  return (
    <>
      <path
        className="kor-sketch-highlight"
        d={screenPaths(
          view,
          pieces.map(({ curve }) => sampleForView(view, curve)),
        )}
      />
      <path className="kor-sketch-highlight" data-state="points" d={dotsAt(view, points)} />
      <path className="kor-sketch-preview" d={screenPaths(view, preview.curves)} />
      <path className="kor-sketch-preview" data-state="points" d={dotsAt(view, preview.points)} />
      {preview.arrows.map((arrow) => (
        <OffsetArrow key={arrow.index} {...arrow} view={view} />
      ))}
    </>
  );
}

function OffsetArrow({
  index,
  at,
  dir,
  view,
}: SketchToolPreview["arrows"][number] & { readonly view: PlaneView }): ReactNode {
  // The second place lies about one pixel further along the direction. Projecting both gives the
  // angle as it looks on the screen, even in a tilted view.
  const [from, to] = [view.toScreen(at), view.toScreen(add2(at, scale2(dir, mmPerPixel(view, at))))];
  if (!from || !to) return null;
  const flip = (event: PointerEvent): void => {
    if (event.button !== 0) return;
    // Otherwise the press would also reach the handlers further out.
    event.stopPropagation();
    sketchSessionStore.getState().flipOffsetLoop(index);
  };
  // The arrow is drawn pointing right, then turned by an angle in degrees, as SVG expects: 90
  // where the direction runs straight down the screen. The circle spans 2 to 34 along it and
  // encloses the arrow from 4 to 30. Index 0 is announced as loop 1.
  return (
    <g
      className="kor-sketch-arrow"
      role="button"
      aria-label={`Flip loop ${index + 1}`}
      data-offset-arrow={index}
      transform={`translate(${from.join(" ")}) rotate(${angleOf(sub2(to, from)) / DEGREE})`}
      onPointerDown={flip}
    >
      <circle cx={18} r={16} />
      <path d="M4-1H21V-5L30 0L21 5V1H4Z" />
    </g>
  );
}
