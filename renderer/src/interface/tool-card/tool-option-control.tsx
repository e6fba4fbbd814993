/*
 * Turns one tool option into the control that edits it. `ToolOptionControl` picks the control by
 * the option's `kind`, and the control shows the value held in the option and sends changes to the
 * option's own callbacks, so the value itself stays with whoever built the option. The text input
 * and the action button are exported too, so that they can be drawn without going through that
 * switch. Accessible names come from the option, since the visible label is drawn elsewhere.
 */
import ArrowLeftRight from "lucide-react/icons/arrow-left-right";
import ArrowRight from "lucide-react/icons/arrow-right";
import Check from "lucide-react/icons/check";
import FlipVertical2 from "lucide-react/icons/flip-vertical-2";
import RotateCcw from "lucide-react/icons/rotate-ccw";
import TextAlignCenter from "lucide-react/icons/text-align-center";
import TextAlignEnd from "lucide-react/icons/text-align-end";
import TextAlignStart from "lucide-react/icons/text-align-start";
import X from "lucide-react/icons/x";
import { useEffect, useRef, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { SegmentedControl } from "#interface/kit/choices/segmented-control.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { blurAfterPointerClick } from "#interface/kit/focus.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { spokenName } from "#interface/kit/spoken-name.ts";
import type { Icon } from "#interface/ui-modules/icons.ts";
import type {
  ActionIconName,
  ActionOption,
  ChoiceOption,
  NoteOption,
  NumberOption,
  RefsOption,
  SegmentIconName,
  TextOption,
  ToolOption,
} from "#interface/ui-modules/tool-option.ts";

import { optionPresentation } from "./option-rows.ts";
import { ToolNumberInput } from "./tool-number-input.tsx";

/**
 * Holds components, which the button draws at its own size; the record type asks for an entry for
 * every `ActionIconName`.
 */
const TOOL_ACTION_ICONS: Readonly<Record<ActionIconName, Icon>> = {
  swap: ArrowLeftRight,
  flip: FlipVertical2,
  next: ArrowRight,
  reset: RotateCcw,
  check: Check,
  close: X,
};

/**
 * Unlike the action icons these are finished elements, because a segment takes its label as ready
 * content.
 */
const SEGMENT_ICONS: Readonly<Record<SegmentIconName, ReactNode>> = {
  alignLeft: <TextAlignStart size={15} />,
  alignCenter: <TextAlignCenter size={15} />,
  alignRight: <TextAlignEnd size={15} />,
};

interface Of<Option> {
  readonly option: Option;
}

/**
 * An `ariaLabel` is used even when it is an empty string; just null or undefined falls back to
 * `label`.
 */
const nameOf = ({ ariaLabel, label }: ToolOption): string => ariaLabel ?? label;

/**
 * Notes are excluded because they have nothing to operate; the row component draws them itself.
 */
interface ControlProps extends Of<Exclude<ToolOption, NoteOption>> {
  /** By which the label beside a tick box ticks it too. */
  readonly inputId: string;
}

/**
 * `inputId` reaches the checkbox alone, as the other kinds have no label element pointing at them.
 */
export function ToolOptionControl({ option, inputId }: ControlProps): ReactNode {
  switch (option.kind) {
    case "choice":
      return <Choice option={option} />;
    case "number":
      return <NumberWithPresets option={option} />;
    case "toggle":
      return (
        <Checkbox
          id={inputId}
          aria-label={nameOf(option)}
          checked={option.value}
          disabled={option.disabled}
          onChange={({ currentTarget }) => option.onChange(currentTarget.checked)}
        />
      );
    case "text":
      return <ToolTextInput option={option} />;
    case "action":
      return <ToolActionButton option={option} />;
    // Steps are identified by their index from 0 but numbered from 1 on screen: the first step,
    // say "Profile", reads "1 Profile", and choosing it calls `onGo` with 0.
    case "steps":
      return (
        <SegmentedControl
          fill
          aria-label={nameOf(option)}
          value={option.current}
          options={option.steps.map((step, index) => ({ value: index, label: `${index + 1} ${step}` }))}
          onChange={option.onGo}
        />
      );
    case "refs":
      return <Picks option={option} />;
  }
}

/**
 * `optionPresentation` decides between a menu and segments. The two report differently, so the
 * menu's change event is unwrapped to its value while the segments hand the value over directly.
 */
function Choice({ option }: Of<ChoiceOption>): ReactNode {
  const { value, options, disabled, repeats, onChange } = option;
  const shared = { value, disabled, "aria-label": nameOf(option) };
  if (optionPresentation(option) === "menu") {
    return <Select {...shared} options={options} onChange={({ target }) => onChange(target.value)} />;
  }
  // A segment with an icon loses its visible text, so its label moves to the accessible name and
  // the tip. One without an icon keeps the label in view and uses the tip for its description.
  const segments = options.map(({ icon, label, description, ...choice }) => ({
    value: choice.value,
    disabled: choice.disabled,
    label: icon ? SEGMENT_ICONS[icon] : label,
    ariaLabel: icon && label,
    tip: icon ? label : description,
  }));
  return <SegmentedControl fill {...shared} repeats={repeats} options={segments} onChange={onChange} />;
}

/**
 * Presets and the field share one value and one `onCommit`, so choosing a preset also changes what
 * the field shows. A preset is passed on as it is; `min`, `max` and `integer` act on typed input.
 */
function NumberWithPresets({ option }: Of<NumberOption>): ReactNode {
  const { value, unit, min, max, integer, disabled, presets = [], onCommit } = option;
  return (
    <>
      {presets.length > 0 && (
        <SegmentedControl
          fill
          aria-label={`${nameOf(option)} presets`}
          {...{ value, disabled }}
          options={presets.map((preset) => ({ value: preset, label: String(preset) }))}
          onChange={onCommit}
        />
      )}
      <ToolNumberInput aria-label={nameOf(option)} {...{ value, unit, min, max, integer, disabled, onCommit }} />
    </>
  );
}

export function ToolTextInput({ option }: Of<TextOption>): ReactNode {
  const { value, disabled, onChange, onSubmit, focusKey } = option;
  const field = useRef<HTMLInputElement>(null);
  // Runs on mount and whenever `focusKey` changes, so a new key brings the focus back and selects
  // the text for overtyping. An undefined key leaves the focus where it is.
  useEffect(() => {
    if (focusKey === undefined) return;
    field.current?.focus();
    field.current?.select();
  }, [focusKey]);
  return (
    <TextField
      ref={field}
      aria-label={nameOf(option)}
      data-written-text=""
      {...{ value, disabled }}
      onChange={({ currentTarget }) => onChange(currentTarget.value)}
      onKeyDown={(event) => {
        // An Enter that ends an input method's composition belongs to the text, and without
        // `onSubmit` the key is left for others to handle.
        if (event.key !== "Enter" || event.nativeEvent.isComposing || !onSubmit) return;
        // Marks the key as used, which the Enter handling in `useEnterAndEscape` checks, so one
        // press doesn't submit the text and confirm as well.
        event.preventDefault();
        event.stopPropagation();
        // The next key is a shortcut, also while this one's work is done.
        event.currentTarget.blur();
        onSubmit();
      }}
    />
  );
}

export function ToolActionButton({ option }: Of<ActionOption>): ReactNode {
  const { id, text, ariaLabel, icon, primary, disabled, onRun } = option;
  // Capitalised because JSX takes a lower-case name for an HTML tag; without an `icon` it is
  // undefined and the button gets none.
  const Glyph = icon && TOOL_ACTION_ICONS[icon];
  return (
    <Button
      size="small"
      variant={primary ? "primary" : "secondary"}
      icon={Glyph && <Glyph size={14} />}
      aria-label={spokenName(text, ariaLabel)}
      disabled={disabled}
      data-option={id}
      onClick={(event) => {
        onRun();
        blurAfterPointerClick(event);
      }}
    >
      {text}
    </Button>
  );
}

/**
 * The placeholder has two homes while nothing is picked: plain hint text when picking is under way
 * or can't be started here, otherwise the content of the button that starts it. Once there are
 * picks that button stays, without text. Two picks for "Edges" are announced as "Edges: 2 picked",
 * and none where some are required as "Edges: 0 picked, needed". The data attributes become
 * undefined instead of false, so that they are absent and not written out as "false".
 */
const Picks = ({ option: { label, picks, current, missing, placeholder, onChoose } }: Of<RefsOption>): ReactNode => (
  <div
    className="kor-picks"
    role="group"
    aria-label={`${label}: ${picks.length} picked${missing ? ", needed" : ""}`}
    data-current={current || undefined}
    data-missing={missing || undefined}
  >
    {picks.length === 0 && (current || !onChoose) && <span className="ov-hint">{placeholder}</span>}
    {picks.map((pick, index) => (
      // oxlint-disable-next-line react/no-array-index-key -- picks have no ids, and their labels repeat
      <Tooltip key={index} content="Remove" contents>
        <button type="button" aria-label={`Remove ${pick.label} from ${label}`} onClick={() => pick.onRemove()}>
          <span className="ov-truncate">{pick.label}</span>
          <X size={12} />
        </button>
      </Tooltip>
    ))}
    {onChoose && !current && (
      <button type="button" className="kor-picks-choose" aria-label={`Pick ${label}`} onClick={onChoose}>
        {picks.length === 0 && placeholder}
      </button>
    )}
  </div>
);
