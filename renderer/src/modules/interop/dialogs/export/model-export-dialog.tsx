/*
 * Lets the user export the model either in a built-in mesh format or through a registered file
 * exporter, both offered in one Format list. The chosen exporter and its options are held here,
 * apart from the settings copy that useSettings keeps, and a null exporter means a mesh format.
 * That distinction decides which controls appear and which export function runs. What is shown
 * comes largely from settingsInEffect, which works out the settings that apply to the current
 * document from the ones chosen.
 */
import { useState, type ReactNode } from "react";

import { recordName } from "#foundation/formats/gltf/build-export-animation.ts";
import { isMeshFormat, meshExportFormats } from "#foundation/formats/mesh-files/mesh-formats.ts";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";
import { Select } from "#interface/kit/choices/select.tsx";
import { FormRow } from "#interface/kit/fields/form.tsx";
import { resolutionOptions } from "#interface/model-export/resolution-options.ts";
import { documentStore } from "#store/document/document-store.ts";
import { fileExporter, listFileExporters, type FileExporter } from "#store/exports/file-exporters.ts";
import { useSelected } from "#store/use-selected.ts";

import { exportMeshes, runFileExporter, settingsInEffect, takesArrangement } from "../../exports/export-meshes.ts";
import { exportStore } from "../../exports/export-store.ts";

import { ScopeRow, UnitRow, withOpeningScope } from "./choice-rows.tsx";
import { ExportDialog } from "./export-dialog.tsx";
import { useSettings } from "./use-settings.ts";

/**
 * Marks the list values that stand for exporters, so that they share one list with the mesh format
 * names. An exporter with the id "abc" is listed as "exporter:abc", and chooseFormat cuts the
 * prefix off again to look it up.
 */
const EXPORTER_OPTION_PREFIX = "exporter:";

const RESOLUTIONS = resolutionOptions("As shown (display mesh)");

const formatOptions = (): readonly SelectOption[] => [
  ...Object.entries(meshExportFormats).map(([value, { label }]) => ({ value, label })),
  ...listFileExporters().map((exporter) => {
    // Null means the exporter can be used. Otherwise its entry is disabled, and the reason takes
    // the place of the description.
    const reason = exporter.unavailableReason();
    const value = EXPORTER_OPTION_PREFIX + exporter.id;
    return { value, label: exporter.label, disabled: reason !== null, description: reason ?? exporter.description };
  }),
];

export function ModelExportDialog(): ReactNode {
  const [chosen, control] = useSettings(() => withOpeningScope(exportStore.getState().modelExportSettings, "meshes"));
  const [exporter, setExporter] = useState<FileExporter | null>(null);
  const [options, setOptions] = useState<Readonly<Record<string, string>>>({});
  const assemblyDocument = useSelected(documentStore, (state) => state.assemblyDocument);
  // The selector ignores the state passed to it. Going through the document store has the exporter
  // asked again when the document changes, so Export can be disabled while the dialog is open.
  const isUnavailable = useSelected(documentStore, () => exporter !== null && exporter.unavailableReason() !== null);
  const { format, scope, resolution, explodeView, animate, perItem } = settingsInEffect(chosen, { assemblyDocument });

  const chooseFormat = (value: string): void => {
    const next = isMeshFormat(value) ? null : fileExporter(value.slice(EXPORTER_OPTION_PREFIX.length));
    setExporter(next);
    // Starts the new exporter at its own initial values and drops those of the one before. A mesh
    // format has no such options and leaves an empty record.
    setOptions(Object.fromEntries((next?.options ?? []).map(({ key, initial }) => [key, initial])));
    // An exporter leaves the stored format alone. It is told only whether to take visible bodies,
    // so "selected" could not be passed on and would go out as everything; the scope is therefore
    // moved to "all" openly.
    if (isMeshFormat(value)) control("format").onChange(value);
    else if (scope === "selected") control("scope").onChange("all");
  };
  const run = (signal: AbortSignal): Promise<boolean> =>
    exporter
      ? runFileExporter(exporter, { resolution, visibleOnly: scope === "visible", options }, signal)
      : exportMeshes(chosen, signal);
  // The arrangement list puts an entry with an empty value before these, which is turned back into
  // null when chosen.
  const views = assemblyDocument.explodeViews.map((view) => ({
    value: view.id,
    label: `Exploded: ${recordName(view)}`,
    description: "Every part where the exploded view puts it",
  }));

  return (
    <ExportDialog title="Export Model" disabled={isUnavailable} onExport={run}>
      <FormRow label="Format">
        <Select
          aria-label="Model format"
          options={formatOptions()}
          value={exporter ? EXPORTER_OPTION_PREFIX + exporter.id : format}
          onChange={({ target }) => chooseFormat(target.value)}
        />
      </FormRow>
      {exporter && <p className="ov-hint">{exporter.unavailableReason() ?? exporter.description}</p>}
      <ScopeRow subjects={exporter ? "own" : "meshes"} {...control("scope")} />
      <ChoiceRow label="Resolution" name="Mesh resolution" options={RESOLUTIONS} {...control("resolution")} />
      {exporter?.options?.map(({ key, label, initial, choices }) => (
        <ChoiceRow
          key={key}
          label={label}
          name={label}
          options={choices}
          value={options[key] ?? initial}
          onChange={(value) => setOptions({ ...options, [key]: value })}
        />
      ))}
      {!exporter && (
        <>
          {format !== "glb" && <UnitRow name="Model unit" {...control("unit")} />}
          {views.length > 0 && takesArrangement(format) && (
            <ChoiceRow
              label="Arrangement"
              name="Arrangement"
              options={[{ value: "", label: "As modelled" }, ...views]}
              value={explodeView ?? ""}
              onChange={(id) => control("explodeView").onChange(id || null)}
            />
          )}
          {explodeView !== null && format === "glb" && (
            <Checkbox
              label="Animate the explode (glTF animation)"
              checked={animate}
              onChange={({ target }) => control("animate").onChange(target.checked)}
            />
          )}
          <Checkbox
            label="Each body as its own file, in one ZIP"
            checked={perItem}
            disabled={animate}
            onChange={({ target }) => control("perItem").onChange(target.checked)}
          />
        </>
      )}
    </ExportDialog>
  );
}
