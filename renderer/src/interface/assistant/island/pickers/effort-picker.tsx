/*
 * Lets the user choose how much the model reasons, from the efforts that the catalog gives for the
 * chosen model. A choice goes to the store through `assistantActions.setEffort` and comes back as
 * `choice.effort`, which marks the checked entry. Where the context window is known, a note below
 * tells its size.
 */
import Gauge from "lucide-react/icons/gauge";
import type { ReactNode } from "react";

import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuHeading, MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { useSelected } from "#store/use-selected.ts";

import { effortsForModel, modelContextWindow } from "../../providers/model-catalog.ts";
import { contextWindowLabel, effortButtonLabel, effortLabel } from "../../providers/model-labels.ts";
import { assistantActions } from "../../runtime/assistant-actions.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";

import { MenuNote, PickerButton } from "./picker-button.tsx";

export function EffortPicker(): ReactNode {
  const provider = useSelected(assistantStore, (state) => state.provider);
  const catalog = useSelected(assistantStore, (state) => state.catalog);
  const choice = useSelected(assistantStore, (state) => state.choice);
  const efforts = effortsForModel(catalog, choice.model);
  // With no program chosen, or a model without efforts, the whole picker disappears.
  if (provider === null || efforts.length === 0) return null;
  // Undefined while the catalog is missing or doesn't list the model; the default entry then reads
  // just "CLI default", without an effort in brackets.
  const usual = catalog?.models.find(({ id }) => id === choice.model)?.defaultEffort;
  const contextWindow = contextWindowLabel(modelContextWindow(catalog, choice.model));
  // Null stands for the CLI's own default and is compared like any other effort, so exactly that
  // entry is checked when nothing was chosen.
  const entry = (effort: string | null, label: string): ReactNode => (
    <MenuItem
      key={effort}
      radio
      checked={effort === choice.effort}
      aria-current={effort === choice.effort || undefined}
      onSelect={() => assistantActions.setEffort(effort)}
    >
      {label}
    </MenuItem>
  );
  return (
    <PickerButton
      label={`Reasoning effort: ${choice.effort === null ? "CLI default" : effortLabel(choice.effort)}`}
      tip="How long the model thinks before it acts (for the next turns)"
      icon={<Gauge size={14} />}
      text={effortButtonLabel(catalog, choice)}
      menuLabel="Reasoning effort"
    >
      <MenuHeading>Reasoning effort</MenuHeading>
      {entry(null, `CLI default${usual === undefined ? "" : ` (${effortLabel(usual)})`}`)}
      {efforts.map((effort) => entry(effort, effortLabel(effort)))}
      {contextWindow !== "" && (
        <>
          <MenuSeparator />
          <MenuNote>Context window: {contextWindow} tokens (set by the model, listed by the CLI).</MenuNote>
        </>
      )}
    </PickerButton>
  );
}
