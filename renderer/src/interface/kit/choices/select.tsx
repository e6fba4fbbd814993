/*
 * Draws a button that shows the chosen option and, while open, a list box to pick another from.
 * One state, `active`, says both whether the list is open and which option the keys are on. The
 * button handles the keys and points to that option by `aria-activedescendant`. Enter, Space, a
 * click on an option and a dismissal all end in `pick`, which closes the list and reports a usable
 * choice.
 */
import Check from "lucide-react/icons/check";
import ChevronDown from "lucide-react/icons/chevron-down";
import { useId, useRef, useState, type KeyboardEvent, type ReactNode, type RefObject } from "react";

import { classNames } from "../class-names.ts";
import { useDismissal } from "../layers/dismissal.ts";

import { ListBox, ListBoxOption } from "./list-box.tsx";
import { optionAfterKey, optionsIn, type SelectOption } from "./select-options.ts";

import "../fields/field.css";

/** Shaped like the change event of a native select. */
type SelectChange<Value> = Readonly<
  Record<"target" | "currentTarget", { readonly value: Value; readonly name: string }>
>;

interface SelectProps<Value extends string> {
  readonly options?: readonly SelectOption<Value>[];
  /** `option` elements, when there are no `options`. */
  readonly children?: ReactNode;
  readonly value?: Value;
  readonly defaultValue?: Value;
  readonly disabled?: boolean | undefined;
  readonly onChange?: (change: SelectChange<Value>) => void;
  readonly "aria-label"?: string;
  readonly id?: string;
  /**
   * With a name, a hidden input carries the value into a surrounding form.
   */
  readonly name?: string;
  readonly title?: string | undefined;
  readonly wrapClassName?: string;
}

/**
 * The outer signature ties `onChange` to the caller's own set of values, while the body works with
 * plain strings. A caller that passes children vouches for their values itself.
 */
export function Select<Value extends string = string>(props: SelectProps<Value>): ReactNode;
export function Select(props: SelectProps<string>): ReactNode {
  const { disabled = false, onChange, "aria-label": label, id, name = "", title, wrapClassName } = props;
  // An empty `options` array counts as none, so the children are read then.
  const options = props.options?.length ? props.options : optionsIn(props.children);
  const [ownValue, setOwnValue] = useState(props.defaultValue ?? "");
  /** The option that the keys are on; null while the list is closed. */
  const [active, setActive] = useState<number | null>(null);
  const trigger = useRef<HTMLButtonElement>(null);
  const listId = useId();
  // A given `value` wins over the own state, so a controlled select shows a pick only once the
  // parent passes it back.
  const value = props.value ?? ownValue;
  const position = options.findIndex((option) => option.value === value);
  // A value that no option has gives -1; the first option then stands in, as the place where the
  // keys start and normally as the text on the button.
  const shown = Math.max(0, position);
  const isNoneChosen = props.value === "" && position < 0;
  const isOpen = active !== null && !disabled;

  // Closes before it looks at the option, so a missing or disabled one closes the list and reports
  // nothing. Picking the value that is already chosen is reported again.
  const pick = (option: SelectOption | undefined): void => {
    setActive(null);
    if (!option || option.disabled) return;
    setOwnValue(option.value);
    const target = { value: option.value, name };
    onChange?.({ target, currentTarget: target });
  };
  const takeKey = (event: KeyboardEvent): void => {
    const { key } = event;
    // Tab keeps its default action, so the focus moves on while the list closes without a pick.
    if (key === "Tab") return setActive(null);
    // While closed, Enter and Space are left to the button, whose own click opens the list.
    if (!isOpen && key !== "ArrowDown" && key !== "ArrowUp") return;
    // Without this, Enter would also click the button and toggle the list a second time. While the
    // list is open, keys without a use here are stopped as well, so handlers further up the tree
    // don't act on them.
    event.preventDefault();
    event.stopPropagation();
    // The first arrow only opens the list, at the shown option; the next one moves.
    if (!isOpen) setActive(shown);
    else if (key !== "Enter" && key !== " ") setActive(optionAfterKey(key, options, active) ?? active);
    else if (options.some((option) => !option.disabled)) pick(options[active]);
  };
  return (
    <span className={classNames("ov-select", wrapClassName)} data-open={isOpen} data-disabled={disabled}>
      <button
        ref={trigger}
        id={id}
        type="button"
        className="ov-field"
        role="combobox"
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        aria-activedescendant={isOpen && options[active] ? `${listId}-${active}` : undefined}
        aria-label={label}
        title={title}
        disabled={disabled}
        onClick={() => setActive(isOpen ? null : shown)}
        onKeyDown={takeKey}
      >
        <span className="ov-truncate">{(!isNoneChosen && options[shown]?.label) || value || "—"}</span>
        <ChevronDown size={14} />
      </button>
      {name !== "" && <input type="hidden" name={name} value={value} />}
      {isOpen && <OptionList id={listId} {...{ label, trigger, options, value, active }} onPick={pick} />}
    </span>
  );
}

interface OptionListProps {
  readonly id: string;
  readonly label: string | undefined;
  readonly trigger: RefObject<HTMLElement | null>;
  readonly options: readonly SelectOption[];
  readonly value: string;
  /**
   * An index into `options`, disabled ones included.
   */
  readonly active: number;
  /** Without an option the list only closes. */
  readonly onPick: (option: SelectOption | undefined) => void;
}

/**
 * Mounted only while the list is open, and its dismissal hook with it. The ids it gives the
 * options must match what the button builds for `aria-activedescendant`.
 */
function OptionList({ id, label = "Options", trigger, options, value, active, onPick }: OptionListProps): ReactNode {
  const list = useRef<HTMLDivElement>(null);
  useDismissal(list, trigger, () => onPick(undefined));
  return (
    <ListBox id={id} label={label} anchor={trigger} activeIndex={active} listRef={list}>
      {options.map((option, index) => (
        <ListBoxOption
          key={option.value}
          id={`${id}-${index}`}
          isActive={index === active}
          aria-selected={option.value === value}
          disabled={option.disabled}
          title={option.disabled ? option.description : undefined}
          onClick={() => onPick(option)}
        >
          <span className="ov-menu-mark">{option.value === value && <Check size={14} />}</span>
          <span className="ov-truncate">{option.label}</span>
        </ListBoxOption>
      ))}
      {options.length === 0 && <p className="ov-menu-heading">No options</p>}
    </ListBox>
  );
}
