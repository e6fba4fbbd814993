/*
 * Draws the open sketch in two parts that keep different pace with the camera. The plane, and for
 * big sketches a bare outline, follow each view, while the details carry curves, points, glyphs
 * and labels. Placement of the annotations is computed from the solved sketch and the resting
 * view; the drawn sketch and the current view then merely shift it. This split keeps drags and
 * camera moves cheap, so a dependency added to one of the memos can undo it.
 */
import { memo, useDeferredValue, useMemo, type ReactNode } from "react";

import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { documentStore } from "#store/document/document-store.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { SketchSession } from "../session/sketch-session.ts";

import { layOutAnnotations, revealGlyphs, shownDimension } from "./annotations.ts";
import { DimensionLabel } from "./dimension-label.tsx";
import { itemStates, type StateOf } from "./emphasis.ts";
import { isLargeSketch } from "./large-sketches.ts";
import { CurvesLayer } from "./layers/curves-layer.tsx";
import { DimensionLines } from "./layers/dimension-lines.tsx";
import { DeleteButton, GlyphsLayer } from "./layers/glyphs-layer.tsx";
import { HoverLayer } from "./layers/hover-layer.tsx";
import { InkLayer } from "./layers/ink-layer.tsx";
import { OutlineLayer } from "./layers/outline-layer.tsx";
import { PlaneLayer } from "./layers/plane-layer.tsx";
import { PointsLayer } from "./layers/points-layer.tsx";
import { RegionsLayer } from "./layers/regions-layer.tsx";
import type { PlaneView } from "./plane-view.ts";
import { drawnSketch, type SketchSurface } from "./sketch-surface.ts";

/** Of a larger sketch only the curves go along with a moving camera; the rest waits unseen until that rests. */
const MOST_FOLLOWING_ENTITIES = 300;

interface SketchDrawingProps {
  readonly session: SketchSession;
  readonly view: PlaneView;
  /** Labels and glyphs are laid out for this one, and only go along with the camera and with drags. */
  readonly restingView: PlaneView;
  readonly surface: SketchSurface;
}

/** The sketch with its dimensions and constraints. */
export function SketchDrawing({ session, view, restingView, surface }: SketchDrawingProps): ReactNode {
  const { sketch: solved, selection, determined, problem, featureId } = session;
  // This may be the preview of a drag, while the solved sketch stays the same until the drag ends.
  // What is costly depends on the solved one.
  const sketch = drawnSketch(session);
  // All but the outline of a large sketch is prepared piece by piece, while the window goes on working.
  const preparedView = useDeferredValue<PlaneView | null>(restingView, null);
  // For a large sketch this is null in the first render, and no details are mounted until the
  // deferred one has them ready.
  const detailedView = isLargeSketch(sketch) ? preparedView : restingView;
  // Views are compared by identity. With 301 entities a moving camera switches to the outline,
  // with 300 the details go along themselves.
  const isOutlined = view !== detailedView && sketch.entities.length > MOST_FOLLOWING_ENTITIES;
  // The outline itself comes a moment after the tools that open with the sketch.
  const isOpen = useDeferredValue(true, !isLargeSketch(sketch));
  // Undefined as long as the document's evaluation has no entry for this sketch.
  const projections = useSelected(
    documentStore,
    ({ evaluation }) => evaluation.sketches.find((evaluated) => evaluated.featureId === featureId)?.projections,
  );
  const stateOf = useMemo(
    () => itemStates({ sketch: solved, selection, determined, problem }, projections),
    [solved, selection, determined, problem, projections],
  );
  // While the outline stands in, the details get their old view twice. Their props then stay the
  // same from frame to frame, and the memo skips them.
  return (
    <>
      <svg>
        <PlaneLayer view={view} frame={session.frame} />
        {isOutlined && isOpen && <OutlineLayer sketch={sketch} view={view} stateOf={stateOf} />}
      </svg>
      {detailedView && (
        <SketchDetails
          session={session}
          view={isOutlined ? detailedView : view}
          restingView={detailedView}
          surface={surface}
          stateOf={stateOf}
          isWaiting={isOutlined}
        />
      )}
    </>
  );
}

interface SketchDetailsProps extends SketchDrawingProps {
  readonly stateOf: StateOf;
  readonly isWaiting: boolean;
}

/**
 * The memo compares props by identity, so an object or function made anew in the parent's render
 * would defeat it.
 */
const SketchDetails = memo(function SketchDetails({
  session,
  view,
  restingView,
  surface,
  stateOf,
  isWaiting,
}: SketchDetailsProps): ReactNode {
  const { sketch: solved, selection, problem } = session;
  const sketch = drawnSketch(session);
  const lengthUnit = useLengthUnit();
  const touch = useSelected(inputEnvironmentStore, ({ tablet }) => tablet);
  const movedLabel = useSelected(surface.marks, (marks) => marks.movedLabel);
  // Typing without a field was meant for the tool ahead of the solver. Without any typing the
  // comparison is with undefined, and gives false.
  const isTypedAhead = useSelected(surface.marks, ({ typing }) => typing?.field === null);
  const usual = useMemo(
    () => layOutAnnotations(solved, restingView, lengthUnit, touch),
    [solved, restingView, lengthUnit, touch],
  );
  // Revealing is a step of its own, so that a click that changes the selection doesn't lay out the
  // labels again.
  const layout = useMemo(
    () => revealGlyphs(usual, [...(problem?.ids ?? []), ...selection]),
    [usual, problem, selection],
  );
  const dimensions = useMemo(() => {
    // The drop place overrides the stored placement of the one dimension with the same id; the
    // sketch itself is not changed by dragging a label.
    const placed = sketch.dimensions.map((one) => (one.id === movedLabel?.id ? { ...one, ...movedLabel } : one));
    return placed.flatMap((dimension) => shownDimension(sketch, dimension, view, usual) ?? []);
  }, [sketch, movedLabel, view, usual]);
  // The delete button needs a single selected item that is a constraint with a visible glyph;
  // otherwise this is false or undefined.
  const deletable = selection.length === 1 && layout.glyphs.find(({ constraint }) => constraint.id === selection[0]);
  const layer = { sketch, view, stateOf };
  return (
    <div className="kor-sketch-drawing" data-waiting={isWaiting || undefined}>
      <svg>
        <RegionsLayer solved={solved} sketch={sketch} view={view} />
        <DimensionLines shown={dimensions} stateOf={stateOf} surface={surface} />
        <CurvesLayer {...layer} />
        <PointsLayer {...layer} />
        <GlyphsLayer {...layer} glyphs={layout.glyphs} surface={surface} />
      </svg>
      <svg>
        <HoverLayer {...layer} layout={layout} surface={surface} />
        {deletable && <DeleteButton glyph={deletable} sketch={sketch} view={view} />}
        <InkLayer surface={surface} />
      </svg>
      {dimensions.map(({ dimension, label: [x, y] }) => (
        <DimensionLabel
          key={dimension.id}
          {...{ dimension, x, y, lengthUnit, view, surface }}
          state={stateOf(dimension.id)}
          isRequested={dimension.id === session.editDimensionId && !isTypedAhead}
        />
      ))}
    </div>
  );
});
