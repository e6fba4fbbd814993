/*
 * Draws the constraint glyphs that are in view, and a button that deletes a constraint. Places are
 * worked out anew from sketch and view, then handed to the memoized glyphs, so that those that
 * didn't move are skipped. A left press selects through the session store, while a right click and
 * the button both end in deleteConstraint.
 */
import { memo, type MouseEvent, type PointerEvent, type ReactNode } from "react";

import type { SketchConstraint } from "#foundation/model/sketch/sketch.ts";
import { constraintStyle } from "#foundation/sketch-edit/constraint-palette.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "#foundation/viewing/input/navigation.ts";
import { samplePointer } from "#interface/viewport/pointer-sample.ts";

import { sketchSessionStore } from "../../session/store.ts";
import { glyphPlace, type PlacedGlyph } from "../annotations.ts";
import { GLYPH_BOX_PX } from "../label-layout.ts";
import { hitUnder, type SketchSurface } from "../sketch-surface.ts";

import type { LayerProps } from "./layer-props.ts";

interface GlyphsProps extends LayerProps {
  readonly glyphs: readonly PlacedGlyph[];
  readonly surface: SketchSurface;
}

export const GlyphsLayer = memo(function GlyphsLayer({
  glyphs,
  sketch,
  view,
  stateOf,
  surface,
}: GlyphsProps): ReactNode {
  return glyphs.map(({ key, constraint, shift }) => {
    // Without a place both are NaN. Every comparison with NaN is false, so the glyph counts as out
    // of view.
    const [x = NaN, y = NaN] = glyphPlace(sketch, view, constraint, shift) ?? [];
    // A glyph is centred on its place and reaches half a box around it, so with a whole box as
    // margin it is gone from sight before it is dropped.
    const isInView =
      x > -GLYPH_BOX_PX && y > -GLYPH_BOX_PX && x < view.width + GLYPH_BOX_PX && y < view.height + GLYPH_BOX_PX;
    // On whole pixels its letter is sharp.
    const place = { x: Math.round(x), y: Math.round(y) };
    return (
      isInView && (
        <Glyph key={key} constraint={constraint} {...place} state={stateOf(constraint.id)} surface={surface} />
      )
    );
  });
});

/**
 * The store deletes whatever is selected, so the constraint must be selected first. Preventing the
 * default keeps the browser's context menu closed.
 */
function deleteConstraint(event: MouseEvent, id: string): void {
  event.preventDefault();
  event.stopPropagation();
  const store = sketchSessionStore.getState();
  store.select([id]);
  void store.deleteSelection();
}

/**
 * The place comes as two numbers because memo compares props by identity, and a new pair would
 * differ each time.
 */
interface GlyphProps {
  readonly constraint: SketchConstraint;
  readonly x: number;
  readonly y: number;
  readonly state: string;
  readonly surface: SketchSurface;
}

const Glyph = memo(function Glyph({ constraint: { id, kind }, x, y, state, surface }: GlyphProps): ReactNode {
  const press = (event: PointerEvent): void => {
    // Handlers further out don't see the right press; the deletion follows with the contextmenu
    // event.
    if (event.button === RIGHT_BUTTON) event.stopPropagation();
    // Only a point goes before the glyph. A curve under it doesn't, unlike with dimension lines.
    if (event.button !== LEFT_BUTTON || hitUnder(surface, samplePointer(event))?.kind === "point") return;
    event.stopPropagation();
    sketchSessionStore.getState().select([id], { additive: event.shiftKey });
  };
  return (
    <g
      className="kor-sketch-glyph"
      data-constraint={id}
      data-state={state}
      transform={`translate(${x} ${y})`}
      onPointerDown={press}
      onContextMenu={(event) => deleteConstraint(event, id)}
    >
      <rect x={-GLYPH_BOX_PX / 2} y={-GLYPH_BOX_PX / 2} width={GLYPH_BOX_PX} height={GLYPH_BOX_PX} rx={4} />
      <text>{constraintStyle(kind).glyph}</text>
    </g>
  );
});

/** At the glyph of the one constraint that is selected. */
export function DeleteButton({
  glyph,
  sketch,
  view,
}: Omit<LayerProps, "stateOf"> & { readonly glyph: PlacedGlyph }): ReactNode {
  const { constraint, shift } = glyph;
  const place = glyphPlace(sketch, view, constraint, shift);
  if (!place) return null;
  // The button sits up and to the right: a glyph at (100, 50) has it at (114, 40).
  return (
    <g
      className="kor-sketch-delete"
      role="button"
      aria-label={`Delete ${constraintStyle(constraint.kind).label} constraint`}
      data-constraint-delete={constraint.id}
      transform={`translate(${Math.round(place[0]) + 14} ${Math.round(place[1]) - 10})`}
      onPointerDown={(event) => event.button === LEFT_BUTTON && deleteConstraint(event, constraint.id)}
    >
      <circle r={7} />
      <path d="M-2.5-2.5l5 5m0-5l-5 5" />
    </g>
  );
}
