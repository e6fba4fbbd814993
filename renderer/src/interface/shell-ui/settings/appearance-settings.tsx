/*
 * Renders the appearance, grid and rendering sections of the settings. The controls keep no draft:
 * each shows the value in the preferences store and writes a change straight back, so the sections
 * follow changes made elsewhere, such as a reset. Plain choices and switches name their preference
 * and leave reading and writing to the shared rows. Theme, grid step and render quality do both by
 * hand, because they need another control or a conversion.
 */
import type { ReactNode } from "react";

import { DISPLAY_UNITS, UNIT_LABELS } from "#foundation/basics/text/display-units.ts";
import { ACCENTS, THEMES } from "#foundation/viewing/preferences/preferences.ts";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { SegmentedControl } from "#interface/kit/choices/segmented-control.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { FormSection } from "#interface/kit/fields/form.tsx";

import { gridStepOptions } from "./grid-step-options.ts";
import { ChoiceRow, setPreference, SettingsRow, SwitchRow, usePreference } from "./settings-row.tsx";

/**
 * The lists of themes and accents carry `id` and `label`, while the controls expect `value` and
 * `label`, hence the mapping. Units are bare strings and get their labels from `UNIT_LABELS`.
 */
export function AppearanceSettings(): ReactNode {
  const theme = usePreference("theme");
  return (
    <FormSection title="Appearance">
      <SettingsRow label="Theme">
        <SegmentedControl
          fill
          aria-label="Theme"
          options={THEMES.map(({ id, label }) => ({ value: id, label }))}
          value={theme}
          onChange={(id) => setPreference("theme", id)}
        />
      </SettingsRow>
      <ChoiceRow
        preference="accent"
        label="Accent colour"
        hint="Buttons, focus rings and sketch outlines"
        choices={ACCENTS.map(({ id, label }) => ({ value: id, label }))}
      />
      <ChoiceRow
        preference="labels"
        label="Toolbar labels"
        hint="Icon names in the side toolbars"
        choices={[
          { value: "icons", label: "Icons only" },
          { value: "hover", label: "On hover" },
          { value: "always", label: "Always" },
        ]}
      />
      <ChoiceRow
        preference="undoRedoPlacement"
        label="Undo and Redo"
        ariaLabel="Undo and Redo buttons"
        hint="Buttons in the title bar or below the tools"
        choices={[
          { value: "titleBar", label: "Title bar" },
          { value: "bottomBar", label: "Bottom left" },
        ]}
      />
      <SwitchRow
        preference="showHomeOnStartup"
        label="Home at start"
        ariaLabel="Show Home at start"
        hint="Recent projects and templates when the app opens"
      />
      <SwitchRow
        preference="reopenAsLeft"
        label="Reopen projects as left"
        hint="Each project keeps its camera, display mode, section, Isolate, Select Through, rollback, grid, panels, pins and saved views. Settings here are for this device."
        offHint="Projects keep display mode, grid, panels, pins and saved views; the camera fits the model and Section, Isolate, Select Through and rollback start off."
      />
      <ChoiceRow
        preference="units"
        label="Units"
        ariaLabel="Display units"
        hint="Values show and are typed in this unit; projects are stored in millimetres. Formulas with names stay in mm; add a unit (2 in)."
        choices={DISPLAY_UNITS.map((unit) => ({ value: unit, label: UNIT_LABELS[unit] }))}
      />
    </FormSection>
  );
}

/**
 * A select deals in strings, but the step is stored as a number of millimetres, so it is converted
 * on the way in and out. Choosing 0.125 in picks the value "3.175" and stores 3.175.
 */
export function GridSettings(): ReactNode {
  // The unit changes just the presets and labels. A stored step of 5 stays 5 after switching to
  // inches and then reads 0.197 in.
  const units = usePreference("units");
  // `String(step)` has to equal the value of an option for the select to show it.
  // `gridStepOptions` sees to that by adding a step that is not among the presets.
  const step = usePreference("gridStep");
  return (
    <FormSection title="Grid">
      <SwitchRow preference="gridVisible" label="Show grid" />
      <SettingsRow label="Grid step" hint="Default for new sessions">
        <Select
          aria-label="Grid step"
          options={gridStepOptions(units, step)}
          value={String(step)}
          onChange={({ target }) => setPreference("gridStep", Number(target.value))}
        />
      </SettingsRow>
    </FormSection>
  );
}

export function RenderingSettings(): ReactNode {
  // The preference is a word, not a boolean, so the checkbox is on for "high" and off for whatever
  // else is stored. A change writes the opposite of what was rendered: "standard" from "high",
  // otherwise "high".
  const isHigh = usePreference("renderQuality") === "high";
  return (
    <FormSection title="Rendering">
      <SettingsRow label="High quality" hint="Ambient occlusion and contact shadow; turn off on slow GPUs">
        <Checkbox
          label=""
          aria-label="High quality rendering"
          checked={isHigh}
          onChange={() => setPreference("renderQuality", isHigh ? "standard" : "high")}
        />
      </SettingsRow>
    </FormSection>
  );
}
