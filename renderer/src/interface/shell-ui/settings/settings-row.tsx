/*
 * Provides the rows that the settings sections are built from, and the two helpers that connect
 * them to the preferences store. A switch or choice row takes the name of a preference, reads its
 * value, picks the hint that suits it and writes changes back. Both wrap their control in
 * `SettingsRow`, which decides how the hint appears. The types let a row accept just preferences
 * whose values its control can handle.
 */
import Info from "lucide-react/icons/info";
import { useEffect, useState, type ReactNode } from "react";

import type { Preferences } from "#foundation/viewing/preferences/preferences.ts";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";
import { Select } from "#interface/kit/choices/select.tsx";
import { FormRow } from "#interface/kit/fields/form.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

/**
 * The key fixes the type of the result, so `usePreference("keepZUp")` is a boolean without a cast.
 */
export const usePreference = <Key extends keyof Preferences>(key: Key): Preferences[Key] =>
  useSelected(preferencesStore, (preferences): Preferences[Key] => preferences[key]);

/**
 * No hook, so event handlers may call it.
 */
export const setPreference = <Key extends keyof Preferences>(key: Key, value: Preferences[Key]): void =>
  preferencesStore.getState().setPreference(key, value);

interface RowProps {
  readonly label: string;
  readonly hint?: string | undefined;
}

/** The hint is the label's tooltip, also while the keys are on the control. For fingers it is written out. */
export function SettingsRow({ label, hint, children }: RowProps & { readonly children: ReactNode }): ReactNode {
  const isWrittenOut = useSelected(inputEnvironmentStore, (state) => state.tablet);
  // True while the hint is held open by the focus, which can end before the focus does: a turn of
  // the wheel hides it until the next focus event.
  const [isFocused, setFocused] = useState(false);
  useEffect(() => {
    if (!isFocused) return undefined;
    // The row may be scrolled out of sight.
    const hide = (): void => setFocused(false);
    // Listens just while a hint is held open; the cleanup removes the listener on blur and on
    // unmounting.
    window.addEventListener("wheel", hide);
    return () => window.removeEventListener("wheel", hide);
  }, [isFocused]);
  // Spreading `false` adds no props, so without focus the tooltip keeps its own opening and the
  // right side. With focus it is forced open, on the left.
  const withTooltip = (
    // At the right it would cover the control that is being used.
    <Tooltip content={hint} side="right" {...(isFocused && { open: true, side: "left" })} contents>
      <span className="kor-setting-label">
        {label}
        {hint !== undefined && <Info size={14} />}
      </span>
    </Tooltip>
  );
  // React's focus events bubble, so this wrapper hears whatever control the row holds.
  // `:focus-visible` leaves out most mouse clicks; a slider counts however it got the focus.
  return (
    <div
      onFocus={({ target }) => setFocused(target.matches(":focus-visible, [type=range]"))}
      onBlur={() => setFocused(false)}
    >
      <FormRow label={isWrittenOut ? label : withTooltip} hint={isWrittenOut && hint}>
        {children}
      </FormRow>
    </div>
  );
}

/**
 * Maps each key to itself or to `never`, then joins the results: `KeyOf<boolean>` contains
 * "keepZUp" but not "fov", which is a number.
 */
type KeyOf<Value> = { [Key in keyof Preferences]: Preferences[Key] extends Value ? Key : never }[keyof Preferences];

interface SwitchRowProps extends RowProps {
  readonly preference: KeyOf<boolean>;
  readonly ariaLabel?: string;
  /** Takes the hint's place while it is off. */
  readonly offHint?: string;
  readonly disabled?: boolean;
}

export function SwitchRow({
  preference,
  label,
  ariaLabel = label,
  hint,
  offHint,
  disabled,
}: SwitchRowProps): ReactNode {
  const isOn = usePreference(preference);
  // `offHint` is optional; without it the hint stays the same in both positions.
  const shownHint = isOn ? hint : (offHint ?? hint);
  return (
    <SettingsRow label={label} hint={shownHint}>
      <Checkbox
        label=""
        aria-label={ariaLabel}
        aria-description={shownHint}
        checked={isOn}
        disabled={disabled}
        onChange={() => setPreference(preference, !isOn)}
      />
    </SettingsRow>
  );
}

/** A choice with a hint of its own shows that while it is chosen. */
type Choice<Value extends string> = SelectOption<Value> & { readonly hint?: string };

interface ChoiceRowProps<Key extends KeyOf<string>> extends RowProps {
  readonly preference: Key;
  readonly ariaLabel?: string;
  /**
   * `NoInfer` leaves `Key` to be inferred from `preference` alone, so a value that this preference
   * can't hold is a type error here.
   */
  readonly choices: readonly Choice<NoInfer<Preferences[Key]>>[];
}

export function ChoiceRow<Key extends KeyOf<string>>(props: ChoiceRowProps<Key>): ReactNode {
  const { preference, label, ariaLabel = label, hint, choices } = props;
  const value = usePreference(preference);
  // The chosen option's hint wins over the row's. "Orbit around" set to "centre" shows "The middle
  // of the view"; an option without a hint falls back to the row's text.
  return (
    <SettingsRow label={label} hint={choices.find((choice) => choice.value === value)?.hint ?? hint}>
      <Select
        aria-label={ariaLabel}
        options={choices}
        value={value}
        onChange={({ target }) => setPreference(preference, target.value)}
      />
    </SettingsRow>
  );
}
