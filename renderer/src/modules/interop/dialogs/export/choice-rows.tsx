/*
 * Builds the rows for units and bodies that export dialogs share, and settles the scope a dialog
 * opens with. The opening scope and the row put the same question to the selection, so what is
 * preset and what can be chosen rest on one rule.
 */
import type { ReactNode } from "react";

import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { ChoiceRow, type Choice } from "#interface/kit/choices/choice-row.tsx";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";
import type { ExportScope } from "#interface/model-export/export-scope.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { unitChoiceOptions } from "../unit-choice-options.ts";

export const UnitRow = (props: Choice<DisplayUnit> & { readonly name: string }): ReactNode => (
  <ChoiceRow label="Units" options={unitChoiceOptions} {...props} />
);

/** What an export takes: only exact solids, reference meshes too, or whatever its own module decides. */
type Subjects = "solids" | "meshes" | "own";

/**
 * A selected face or step doesn't count as a body. A selected mesh counts only for exports that
 * take meshes, so for a STEP file it is as if nothing were selected.
 */
const hasSelected = (subjects: Subjects): boolean =>
  documentStore.getState().selection.some(({ kind }) => kind === "body" || (kind === "mesh" && subjects === "meshes"));

/** The settings as a dialog opens with them: what is selected is what people mean. */
export function withOpeningScope<Settings extends { readonly scope: ExportScope }>(
  settings: Settings,
  subjects: Subjects,
): Settings {
  // A selection wins over the remembered scope. Without one, a remembered `selected` would leave
  // nothing to export and gives way to `all`, while `visible` is kept.
  if (hasSelected(subjects)) return { ...settings, scope: "selected" };
  return settings.scope === "selected" ? { ...settings, scope: "all" } : settings;
}

export function ScopeRow({ subjects, ...choice }: Choice<ExportScope> & { readonly subjects: Subjects }): ReactNode {
  // Counts bodies that exist and are hidden, not the hidden ids: with ids for `pin` and for a body
  // that is gone, this gives 1.
  const hidden = useSelected(
    documentStore,
    ({ evaluation, hiddenBodyIds }) => evaluation.bodies.filter(({ id }) => hiddenBodyIds.includes(id)).length,
  );
  // The state handed over is ignored because `hasSelected` reads the same store itself.
  const disabled = useSelected(documentStore, () => !hasSelected(subjects));
  const ifHidden = (text: string): string => (hidden > 0 ? text : "Nothing is hidden.");
  const options: SelectOption<ExportScope>[] = [
    {
      value: "all",
      label: "All bodies",
      description: subjects === "solids" ? undefined : ifHidden(`Hidden ones too (${hidden})`),
    },
    { value: "visible", label: "Visible bodies only", description: ifHidden(`${hidden} hidden`) },
  ];
  // Exporters that decide for themselves what they take aren't offered the selection as a scope.
  if (subjects !== "own") {
    options.push({
      value: "selected",
      label: "Selected bodies",
      disabled,
      description: disabled ? "Select bodies first." : undefined,
    });
  }
  return <ChoiceRow label="Bodies" name="Bodies to export" options={options} {...choice} />;
}
