import { useEffect, useState, type ReactNode } from "react";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { formatLength, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { formatRounded } from "#interface/kit/fields/number-text.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { ValueChip } from "../tools/sketch-tool-preview.ts";

import { isUnderPointer, placeValueChip } from "./chip-placement.ts";
import { giveToolValue, unitOf } from "./input/tool-input.ts";
import { labelStyle } from "./label-style.ts";
import type { PlaneView } from "./plane-view.ts";
import type { SketchSurface } from "./sketch-surface.ts";
import { TypedLengthInput } from "./typed-length-input.tsx";

const TOOL_FIELD_LABELS: Readonly<Record<string, string>> = {
  length: "Length",
  radius: "Radius",
  diameter: "Diameter",
  width: "Width",
  height: "Height",
  distance: "Offset distance",
  count: "Count",
  count2: "Count 2",
  spacing: "Spacing",
  angle: "Angle",
  major: "First radius",
  minor: "Second radius",
  size: "Size",
};
const PREFIXES: Readonly<Record<string, string>> = { diameter: "Ø ", radius: "R " };

function chipText({ field, value }: ValueChip, lengthUnit: DisplayUnit): string {
  const unit = unitOf(field);
  if (unit === "") return `× ${Math.round(value)}`;
  if (unit === "°") return `${formatRounded(value, 2)}°`;
  return (PREFIXES[field] ?? "") + (lengthUnit === "mm" ? formatRounded(value, 2) : formatLength(value, lengthUnit));
}

interface ValueChipsProps {
  readonly chips: readonly ValueChip[];
  /** In pixels of the view. */
  readonly pointer: Vec2 | null;
  readonly view: PlaneView;
  readonly surface: SketchSurface;
}

/** The sizes of what the tool is about to make; each of them can be typed instead. */
export function ValueChips({ chips, pointer, view, surface }: ValueChipsProps): ReactNode {
  const { marks } = surface;
  const typing = useSelected(marks, (state) => state.typing);
  const touch = useSelected(inputEnvironmentStore, ({ tablet }) => tablet);
  const lengthUnit = useLengthUnit();
  // The chip that the pointer has come to stays there to be clicked, while what is drawn goes on following the pointer.
  // The click puts that back to where the pointer came from: the way to the chip is not meant as a direction.
  const [reached, setReached] = useState<{
    readonly field: string;
    readonly place: Vec2;
    readonly from: Vec2 | null;
  } | null>(null);
  const open = typing?.field === null ? null : typing;
  const isStale = open !== null && !chips.some(({ field, at }) => field === open.field && view.toScreen(at));
  useEffect(() => {
    if (isStale) marks.setState({ typing: null });
  }, [isStale, marks]);
  // With another tool.
  useEffect(
    () => () => {
      if (open && marks.getState().typing === open) marks.setState({ typing: null });
    },
    [open, marks],
  );

  const openFieldOf = (chip: ValueChip | undefined): void =>
    marks.setState({ typing: chip ? { field: chip.field, text: "" } : null });
  return chips.map((chip, index) => {
    const { field } = chip;
    const anchor = view.toScreen(chip.at);
    if (!anchor) return null;
    const [label, unit, text] = [TOOL_FIELD_LABELS[field] ?? field, unitOf(field), chipText(chip, lengthUnit)];
    const isReached = reached?.field === field && isUnderPointer(reached.place, pointer, touch);
    const place = isReached ? reached.place : placeValueChip(anchor, pointer, index, touch);
    const style = labelStyle(place, view);
    const others = [...chips.slice(index + 1), ...chips.slice(0, index)];
    return open?.field === field ? (
      <TypedLengthInput
        key={field}
        {...{ label, unit, style }}
        awaitsClick={chip.awaitsClick ?? false}
        initialText={open.text}
        placeholder={text}
        onCommit={(typed) => giveToolValue(surface, typed, field)}
        onClose={() => openFieldOf(undefined)}
        onNext={(wasTyped) => openFieldOf(wasTyped ? others.find(({ typed }) => !typed) : others[0])}
      />
    ) : (
      <button
        key={field}
        type="button"
        className="kor-sketch-label"
        data-state={`chip ${Math.abs(chip.value) < 1e-9 ? "empty" : ""} ${chip.typed ? "typed" : ""}`}
        style={style}
        aria-label={`${label}: ${text}, click to type a value`}
        onPointerDown={keepToItself}
        onPointerEnter={() => setReached({ field, place, from: marks.getState().pointer })}
        onClick={() => {
          if (isReached && reached.from) marks.setState({ pointer: reached.from });
          openFieldOf(chip);
        }}
      >
        {text}
      </button>
    );
  });
}
