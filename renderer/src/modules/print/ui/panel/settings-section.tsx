/*
 * Lets the user edit the thresholds, material, price, printer and overlay switches, folded away
 * until asked for. The controls keep no settings of their own: they show the values passed in and
 * send a patch to the store, which comes back as new settings. The tables above the component
 * drive the repeated rows, so a further threshold or switch of the same sort needs only a new
 * entry.
 */
import type { ReactNode } from "react";

import { withComponent } from "#foundation/basics/math/vec3.ts";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { LabelledSelect } from "#interface/kit/choices/labelled-select.tsx";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";
import { UnitValueField } from "#interface/kit/fields/unit-value-field.tsx";

import { printMaterials, type PrintMaterialId } from "../../settings/print-materials.ts";
import type { PrintSettings } from "../../settings/print-settings.ts";
import { printerVolumes, type BuildVolumeChoice } from "../../settings/printer-volumes.ts";
import { setMaterial, updateSettings } from "../../store/print-mode.ts";

import { FoldOut } from "./fold-out.tsx";

/**
 * Each entry is a settings key, a label, a unit and the decimals shown. The const assertion keeps
 * the keys as literal types, so that indexing the settings with them gives a number and a misspelt
 * key fails to compile.
 */
const THRESHOLDS = [
  ["overhangAngleDeg", "Overhang angle", "°", 1],
  ["minWallMm", "Min. wall", "mm", 2],
  ["minHoleMm", "Min. hole Ø", "mm", 2],
  ["minPinMm", "Min. pin Ø", "mm", 2],
  ["minClearanceMm", "Min. clearance", "mm", 2],
] as const;

/**
 * Keys of boolean settings, paired with the label of their checkbox.
 */
const SWITCHES = [
  ["showOverhangs", "Show overhangs"],
  ["showThinWalls", "Show thin walls"],
  ["showBuildVolume", "Show build volume"],
  ["checkClearance", "Check clearance between bodies"],
] as const;

/**
 * The custom entry has no density in its label, since its density is whatever the field below
 * holds.
 */
const MATERIALS: readonly SelectOption<PrintMaterialId>[] = [
  ...printMaterials.map(({ id, label, density }) => ({ value: id, label: `${label} (${density} g/cm³)` })),
  { value: "custom", label: "Custom" },
];
const CURRENCIES = ["EUR", "USD", "GBP", "CHF"].map((value) => ({ value, label: value }));
/**
 * The first and last entries aren't printers: "none" stands for no build volume, and "custom"
 * opens the three size fields.
 */
const PRINTERS: readonly SelectOption<BuildVolumeChoice>[] = [
  { value: "none", label: "None" },
  ...printerVolumes.map(({ id, label, size }) => ({ value: id, label: `${label} ${size.join("×")}` })),
  { value: "custom", label: "Custom…" },
];

/**
 * Most controls patch one setting, but some carry a rule. A clearance below zero is raised to
 * zero, so -0.2 is stored as 0, while the other thresholds are passed on as entered. Editing the
 * density also switches the material to custom, because the number no longer belongs to the named
 * material. Choosing a material goes through its own action instead of a plain patch.
 */
export function PrintSettingsSection({ settings }: { readonly settings: PrintSettings }): ReactNode {
  // The custom volume is edited one axis at a time and stored whole: with [200, 200, 200],
  // entering 250 for Z (axis 2) stores [200, 200, 250].
  const { material, density, costPerKg, currency, buildVolume, customVolume } = settings;
  return (
    <FoldOut name="Print settings" title="Thresholds, material and printer">
      {THRESHOLDS.map(([key, label, unit, precision]) => (
        <UnitValueField
          key={key}
          label={label}
          unit={unit}
          precision={precision}
          value={settings[key]}
          onCommit={(value) => updateSettings({ [key]: key === "minClearanceMm" ? Math.max(0, value) : value })}
        />
      ))}
      <LabelledSelect
        label="Material"
        ariaLabel="Material"
        options={MATERIALS}
        value={material}
        onChoose={setMaterial}
      />
      <UnitValueField
        label="Density"
        unit="g/cm³"
        value={density}
        onCommit={(value) => updateSettings({ density: value, material: "custom" })}
      />
      <UnitValueField
        label="Price per kg"
        unit={currency}
        precision={2}
        value={costPerKg}
        onCommit={(value) => updateSettings({ costPerKg: value })}
      />
      <LabelledSelect
        label="Currency"
        ariaLabel="Currency"
        options={CURRENCIES}
        value={currency}
        onChoose={(value) => updateSettings({ currency: value })}
      />
      <LabelledSelect
        label="Printer"
        ariaLabel="Printer build volume"
        options={PRINTERS}
        value={buildVolume}
        onChoose={(value) => updateSettings({ buildVolume: value })}
      />
      {buildVolume === "custom" &&
        ([0, 1, 2] as const).map((axis) => (
          <UnitValueField
            key={axis}
            label={`Volume ${"XYZ".charAt(axis)}`}
            unit="mm"
            precision={1}
            value={customVolume[axis]}
            onCommit={(value) => updateSettings({ customVolume: withComponent(customVolume, axis, value) })}
          />
        ))}
      {SWITCHES.map(([key, label]) => (
        <Checkbox
          key={key}
          label={label}
          checked={settings[key]}
          onChange={({ target }) => updateSettings({ [key]: target.checked })}
        />
      ))}
    </FoldOut>
  );
}
