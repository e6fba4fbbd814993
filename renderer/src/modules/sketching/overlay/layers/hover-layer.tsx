/*
 * Follows the hovered id in the surface's marks, looks it up in the sketch and draws that entity
 * over the rest with "hovered" added to its state. Points, curves and glyphs go through the
 * components of the other layers.
 */
import { memo, type ReactNode } from "react";

import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { useSelected } from "#store/use-selected.ts";

import { revealGlyphs, type AnnotationLayout } from "../annotations.ts";
import type { SketchSurface } from "../sketch-surface.ts";

import { curveState, Curves } from "./curves-layer.tsx";
import { GlyphsLayer } from "./glyphs-layer.tsx";
import type { LayerProps } from "./layer-props.ts";
import { Point } from "./points-layer.tsx";

interface HoverProps extends LayerProps {
  readonly layout: AnnotationLayout;
  readonly surface: SketchSurface;
}

/** Draws the item under the pointer once more, stronger and with its constraints, so that the sketch needn't be. */
export const HoverLayer = memo(function HoverLayer({ layout, ...props }: HoverProps): ReactNode {
  const { sketch, view, stateOf, surface } = props;
  const id = useSelected(surface.marks, ({ hoveredId }) => hoveredId);
  const { entities, curves } = sketchIndex(sketch);
  const entity = entities.get(id ?? "");
  // Covers both no hover and an id that belongs to no entity.
  if (!entity) return null;
  const state = `${stateOf(entity.id)} hovered`;
  // The slice relies on revealGlyphs putting its additions after the glyphs of the layout, and
  // leaves just those additions to draw.
  return (
    <>
      {entity.kind === "point" && <Point point={entity} view={view} state={state} />}
      {curves()
        .filter(({ entityId }) => entityId === id)
        .map((piece) => (
          <Curves key={piece.id} members={[piece]} view={view} state={`${curveState(piece, stateOf)} hovered`} />
        ))}
      <GlyphsLayer {...props} glyphs={revealGlyphs(layout, [entity.id]).glyphs.slice(layout.glyphs.length)} />
    </>
  );
});
