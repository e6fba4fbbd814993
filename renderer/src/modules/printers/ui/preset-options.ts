/*
 * Makes the options of the preset selects from the lists in the slice store. A list that is null
 * is still loading, and an empty one has nothing to offer.
 */
import type { SelectOption } from "#interface/kit/choices/select-options.ts";

import type { Presets } from "../slice-store.ts";

/**
 * Applied after the filter, so typing more brings printers beyond the limit into reach.
 */
const MOST_PRINTERS = 150;

/** The chosen name is always among them, so that a stored choice stays in sight. */
export function presetOptions(presets: Presets, chosen: string): readonly SelectOption[] {
  const options = (presets ?? []).map(({ name, origin }) => ({
    value: name,
    label: origin === "user" ? `${name} (yours)` : name,
  }));
  if (chosen !== "" && !options.some(({ value }) => value === chosen))
    options.unshift({ value: chosen, label: chosen });
  return options.length > 0 ? options : [{ value: "", label: presets ? "None" : "Loading…" }];
}

/** The user's own always pass. */
export function filterPrinters(printers: Presets, text: string): Presets {
  // Each word may match the name or the vendor: "x1 bbl" finds the X1 Carbon of BBL.
  const words = text.toLowerCase().split(/\s+/u);
  const passing = printers?.filter(
    ({ name, origin, vendor }) =>
      origin === "user" || words.every((word) => `${name} ${vendor ?? ""}`.toLowerCase().includes(word)),
  );
  return passing?.slice(0, MOST_PRINTERS) ?? null;
}

export function printerOptions(printers: Presets, filter: string, chosen: string): readonly SelectOption[] {
  // Filtering comes first, so the chosen printer is put back even if the filter or the limit left
  // it out.
  const options = presetOptions(filterPrinters(printers, filter), chosen);
  if (chosen !== "") return options;
  // The None or Loading entry gives way to the prompt.
  return [{ value: "", label: "Choose a printer…" }, ...options.filter(({ value }) => value !== "")];
}
