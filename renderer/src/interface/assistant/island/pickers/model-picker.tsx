/*
 * Shows the chosen agent CLI and its model on a button, and opens a menu to change either. The
 * chosen program's models stand directly in the menu, while each other program gets a submenu, or
 * a plain note if it isn't available. Choices go to the store through `assistantActions` and come
 * back as `provider` and `choice`. The only state kept here is the id being typed, which puts a
 * field in the button's props.
 */
import { useState, type ReactNode } from "react";

import { CloseMenuContext } from "#interface/kit/menus/menu-context.ts";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuHeading, MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { Submenu } from "#interface/kit/menus/submenu.tsx";
import { useSelected } from "#store/use-selected.ts";

import { modelLabel, pickerLabel } from "../../providers/model-labels.ts";
import type { ProviderStatusRow } from "../../providers/provider-status.ts";
import { assistantActions } from "../../runtime/assistant-actions.ts";
import type { ModelCatalog } from "../../runtime/assistant-state.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";

import { ModelChoices } from "./model-choices.tsx";
import { ModelIdField } from "./model-id-field.tsx";
import { MenuNote, PickerButton } from "./picker-button.tsx";
import { StatusDot } from "./status-dot.tsx";
import { useStatusRows } from "./use-status-rows.ts";

/** A choice in a submenu leaves the menu around it open, which shows the choice. */
const keepOpen = (): void => undefined;

export function ModelPicker(): ReactNode {
  const { provider, catalog, catalogs, choice, busy, discovering } = useSelected(assistantStore, (state) => state);
  const rows = useStatusRows();
  /** The text of the field for an id that the list lacks; null while there is no field. */
  const [modelId, setModelId] = useState<string | null>(null);
  // Undefined when no program is chosen or its row is missing. The menu then tells how to get a
  // CLI, and every row is listed among the others.
  const current = rows.find((row) => row.provider === provider);
  // While a turn runs, the button's text is the model's label alone; this one is still used for
  // `label`.
  const label = pickerLabel(provider, catalog, choice);
  // Opens the field for an id, from the chosen program's list or from another's.
  const typeOther = (row: ProviderStatusRow): void => {
    const isCurrent = row.provider === provider;
    // The field works on the chosen program and sets only a model, so another program has to be
    // chosen first, with its default model.
    if (!isCurrent) assistantActions.chooseModel(row.provider, null);
    // Starts from the present id if there is one. An empty string still opens the field, because
    // only null means that there is none.
    setModelId((isCurrent && choice.model) || "");
  };
  return (
    <PickerButton
      label={`Model: ${label}`}
      tip={
        current
          ? `${current.name} ${current.version ?? ""} · ${current.status} — the model for the next turns`
          : "Choose an agent CLI and its model"
      }
      icon={current && <StatusDot tone={current.tone} />}
      text={busy && provider !== null ? modelLabel(catalog, choice.model) : label}
      shrinks
      menuLabel="Agent and model"
      field={
        modelId !== null &&
        provider !== null && <ModelIdField provider={provider} initial={modelId} onClose={() => setModelId(null)} />
      }
    >
      {current ? (
        <>
          <MenuHeading>
            <StatusDot tone={current.tone} /> {current.name} {current.version}
          </MenuHeading>
          {current.hint !== null && <MenuNote>{current.hint}</MenuNote>}
          <ModelChoices
            provider={current.provider}
            catalog={catalogs.get(current.provider) ?? catalog}
            current={choice.model}
            onOther={() => typeOther(current)}
          />
        </>
      ) : (
        <MenuNote>
          No agent CLI found. Install Claude Code, Codex or OpenCode and sign in with your own account, then look again.
        </MenuNote>
      )}
      {rows.length > (current ? 1 : 0) && <MenuSeparator />}
      {rows.map(
        (row) =>
          row !== current && (
            <OtherProvider
              key={row.provider}
              row={row}
              catalog={catalogs.get(row.provider) ?? null}
              busy={busy}
              onOther={() => typeOther(row)}
            />
          ),
      )}
      <MenuSeparator />
      <MenuItem disabled={discovering || busy} onSelect={() => void assistantActions.refresh()}>
        Look for CLIs again
      </MenuItem>
      <MenuItem onSelect={() => assistantActions.openSettings("general")}>Assistant settings…</MenuItem>
    </PickerButton>
  );
}

interface OtherProviderProps {
  readonly row: ProviderStatusRow;
  /**
   * Null until the catalog of this program is there, which `ModelChoices` shows as loading.
   */
  readonly catalog: ModelCatalog | null;
  readonly busy: boolean;
  readonly onOther: () => void;
}

/**
 * One program besides the chosen one. It passes no `current` to `ModelChoices`, so none of its
 * models looks chosen, and picking one switches to this program.
 */
function OtherProvider({ row, catalog, busy, onOther }: OtherProviderProps): ReactNode {
  const { provider, name, tone, status, hint, version } = row;
  // An unavailable program offers nothing to pick: only its status and, if there is one, a hint.
  if (!row.available) {
    return (
      <MenuNote>
        <StatusDot tone={tone} /> {name} — {status}
        {hint !== null && <div>{hint}</div>}
      </MenuNote>
    );
  }
  // During a turn the submenu still opens, but holds a note in place of the models, so the program
  // can't be switched from here until the turn is over.
  return (
    <CloseMenuContext value={keepOpen}>
      <Submenu
        label={name}
        ariaLabel={`${name} models`}
        className="kor-chat-menu"
        icon={<StatusDot tone={tone} />}
        detail={tone === "warn" ? "not signed in" : version}
      >
        {busy ? (
          <MenuNote>Another CLI can be chosen when the running turn has finished.</MenuNote>
        ) : (
          <>
            {hint !== null && <MenuNote>{hint}</MenuNote>}
            <ModelChoices {...{ provider, catalog, onOther }} />
          </>
        )}
      </Submenu>
    </CloseMenuContext>
  );
}
