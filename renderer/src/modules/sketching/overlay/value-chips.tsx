/*
 * Draws the sizes reported by the running tool as chips over the view and swaps the chip being
 * edited for a text input. Which field is open is not local state: it lives as `typing` in the
 * marks store of the surface, and clicking, closing and moving on all work by rewriting that
 * entry. Committed text goes to `giveToolValue`, and the chips change only when the caller passes
 * new ones. Two effects keep `typing` from outliving the chip or the component it belongs to.
 */
import { useEffect, type ReactNode } from "react";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { formatLength, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { formatRounded } from "#interface/kit/fields/number-text.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { ValueChip } from "../tools/sketch-tool-preview.ts";

import { placeValueChip } from "./chip-placement.ts";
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

/**
 * The unit of the field picks the format: no unit means a count, so 2.6 reads "× 3", and angles
 * keep up to two decimals. Lengths get a prefix where one exists, as in "R " for a radius, and
 * only units other than mm go through `formatLength`.
 */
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
  // An entry whose field is null is not shown by any chip, so it counts as closed here and the
  // effects below leave it in the store.
  const open = typing?.field === null ? null : typing;
  // Stale means that no chip has this field any more, or that its place no longer projects onto
  // the screen. The entry would then stay in the store with no input to close it.
  const isStale = open !== null && !chips.some(({ field, at }) => field === open.field && view.toScreen(at));
  useEffect(() => {
    if (isStale) marks.setState({ typing: null });
  }, [isStale, marks]);
  // With another tool.
  useEffect(
    () => () => {
      // This cleanup also runs whenever `open` changes, when the store may already hold the next
      // field. Comparing by identity clears only the entry this effect was made for.
      if (open && marks.getState().typing === open) marks.setState({ typing: null });
    },
    [open, marks],
  );

  const openFieldOf = (chip: ValueChip | undefined): void =>
    marks.setState({ typing: chip ? { field: chip.field, text: "" } : null });
  return chips.map((chip, index) => {
    const { field } = chip;
    const anchor = view.toScreen(chip.at);
    // A chip that is skipped still uses up its index, so the placement of the later ones does not
    // depend on whether it is visible.
    if (!anchor) return null;
    const [label, unit, text] = [TOOL_FIELD_LABELS[field] ?? field, unitOf(field), chipText(chip, lengthUnit)];
    const style = labelStyle(placeValueChip(anchor, pointer, index, touch), view);
    // The other chips in cyclic order from this one: for the second of a, b, c that is c, a. After
    // a typed value `onNext` opens the first of them not yet typed, otherwise simply the first.
    // With nothing left it gets undefined, which closes the input.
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
        data-state={chip.typed ? "chip typed" : "chip"}
        style={style}
        aria-label={`${label}: ${text}, click to type a value`}
        onPointerDown={keepToItself}
        // Or it would step aside as a pen comes to tap it.
        onPointerMove={keepToItself}
        onClick={() => openFieldOf(chip)}
      >
        {text}
      </button>
    );
  });
}
