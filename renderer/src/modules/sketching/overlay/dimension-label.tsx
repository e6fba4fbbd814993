/*
 * Shows a dimension's value as a button over the sketch, or as a DimensionField while it is being
 * edited. A press is kept in a ref from pointer down to pointer up; moves turn it into a drag, and
 * release decides between selecting and storing a new place. During a drag the place lives in the
 * surface's marks as movedLabel, and it reaches the sketch only on release.
 */
import { memo, useRef, useState, type KeyboardEvent, type PointerEvent, type ReactNode } from "react";

import { add2, length2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { SketchDimension } from "#foundation/model/sketch/sketch.ts";
import { dimensionPlacementAt } from "#foundation/sketch-edit/dimensions/dimension-layout.ts";

import { currentSketchSession, sketchSessionStore } from "../session/store.ts";

import { labelText } from "./annotations.ts";
import { DimensionField } from "./dimension-field.tsx";
import { DRAG_THRESHOLD_PX } from "./input/gesture.ts";
import { labelStyle } from "./label-style.ts";
import type { PlaneView } from "./plane-view.ts";
import type { SketchSurface } from "./sketch-surface.ts";

interface DimensionLabelProps {
  readonly dimension: SketchDimension;
  /** Of its middle, in pixels of the view. */
  readonly x: number;
  readonly y: number;
  readonly state: string;
  /** A tool has just made the dimension, and asks for its value. */
  readonly isRequested: boolean;
  readonly lengthUnit: DisplayUnit;
  readonly view: PlaneView;
  readonly surface: SketchSurface;
}

interface LabelPress {
  /** On the page. */
  readonly place: Vec2;
  /** Of the label then. */
  readonly centre: Vec2;
  /** Without Shift the hand may slip. */
  readonly mayMove: boolean;
  readonly hasMoved: boolean;
}

/** A dimension's value: a click selects it, a drag with Shift moves it, and a double click opens it. */
export const DimensionLabel = memo(function DimensionLabel(props: DimensionLabelProps): ReactNode {
  const { dimension, x, y, state, isRequested, lengthUnit, view, surface } = props;
  const { id, name, driven } = dimension;
  const store = sketchSessionStore.getState();
  const [isOpened, setOpened] = useState(false);
  // A ref, because moves must see the press at once and no rendering depends on it.
  const pressed = useRef<LabelPress | null>(null);
  const style = labelStyle([x, y], view);
  // A driven dimension stays a label even when a tool asks for its value.
  if ((isOpened || isRequested) && !driven) {
    const close = (): void => {
      setOpened(false);
      surface.marks.setState({ dimensionText: null });
      // The editor may have gone on to another dimension by now, and that one must stay open.
      if (currentSketchSession()?.editDimensionId === id) store.closeDimensionEditor();
    };
    const { dimensionText } = surface.marks.getState();
    // The marks hold one pending text for the whole surface, so it is used only if it was typed
    // for this dimension.
    const initialText = dimensionText?.id === id ? dimensionText.text : null;
    return <DimensionField {...{ dimension, initialText, lengthUnit, style }} onClose={close} />;
  }
  // Labels of what is out of sight would pile up along the edges.
  if (x < 0 || y < 0 || x > view.width || y > view.height) return null;

  const letGo = (): void => surface.marks.setState({ movedLabel: null });
  const press = (event: PointerEvent): void => {
    event.stopPropagation();
    if (event.button !== 0) return;
    // With the pointer captured, moves and the release still arrive here after the pointer has
    // left the small button.
    event.currentTarget.setPointerCapture(event.pointerId);
    const place: Vec2 = [event.clientX, event.clientY];
    pressed.current = { place, centre: [x, y], mayMove: event.shiftKey, hasMoved: false };
  };
  const move = (event: PointerEvent): void => {
    const [start, session] = [pressed.current, currentSketchSession()];
    if (!start || !session) return;
    event.stopPropagation();
    const way = sub2([event.clientX, event.clientY], start.place);
    // Once the threshold is passed, hasMoved stays true, so the label can also be brought back
    // close to its start. A press without Shift never becomes a drag, however far it goes.
    if (!start.mayMove || (!start.hasMoved && length2(way) < DRAG_THRESHOLD_PX)) return;
    // Escape has put it back.
    if (start.hasMoved && !surface.marks.getState().movedLabel) return;
    pressed.current = { ...start, hasMoved: true };
    // The way is measured from the press and added to the centre kept then, so steps do not add up
    // rounding errors, and the label keeps its offset from the pointer.
    const position = view.toPlane(withinView(add2(start.centre, way), view));
    const placement = position && dimensionPlacementAt(session.sketch, dimension, position);
    if (placement) surface.marks.setState({ movedLabel: { id, ...placement } });
  };
  const release = (event: PointerEvent): void => {
    const [start, { movedLabel }] = [pressed.current, surface.marks.getState()];
    pressed.current = null;
    // A press that never became a drag selects, even if the hand slipped. After Escape hasMoved is
    // true but movedLabel is null, so neither branch runs and nothing is selected or stored.
    if (start && !start.hasMoved) store.select([id], { additive: event.shiftKey });
    // It stays where it was dropped until the sketch has it there too.
    else if (start && movedLabel) void store.moveDimensionLabel(id, movedLabel).then(letGo);
  };
  const takeKey = (event: KeyboardEvent): void => {
    if (event.key !== "Enter" && event.key !== "F2") return;
    event.preventDefault();
    event.stopPropagation();
    // With no field to open, the keys select a driven dimension instead.
    if (driven) store.select([id]);
    else setOpened(true);
  };
  const text = labelText(dimension, lengthUnit);
  return (
    <button
      type="button"
      className="kor-sketch-label"
      data-dimension={name}
      data-state={driven ? `${state} driven` : state}
      style={style}
      aria-label={`Dimension ${name}: ${text}, ${driven ? "reference" : "double-click to edit"}`}
      onPointerDown={press}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={() => {
        // A cancelled pointer drops the drag without storing it, and the label returns to its
        // place in the sketch.
        pressed.current = null;
        letGo();
      }}
      onDoubleClick={(event) => {
        event.stopPropagation();
        setOpened(!driven);
      }}
      onKeyDown={takeKey}
    >
      {text}
    </button>
  );
});

/**
 * Labels outside the view are not rendered, so a dragged one is held a pixel inside the edges: in
 * a view 800 wide, x = 850 becomes 799.
 */
const withinView = ([x, y]: Vec2, { width, height }: PlaneView): Vec2 => [
  Math.min(Math.max(x, 1), width - 1),
  Math.min(Math.max(y, 1), height - 1),
];
