/*
 * Lists the models of one program as radio entries, with the CLI's default first and a way to type
 * another id last. Choosing an entry sends both the program and the model to the store, so it can
 * switch programs too.
 */
import type { ReactNode } from "react";

import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import type { ModelCatalog } from "../../runtime/assistant-state.ts";

import { MenuNote } from "./picker-button.tsx";

interface ModelChoicesProps {
  readonly provider: AgentProvider;
  /** Null while it loads. */
  readonly catalog: ModelCatalog | null;
  /** Null is the program's default; absent where another program is the chosen one. */
  readonly current?: string | null;
  /**
   * Asks the owner of the menu to open the field for an id.
   */
  readonly onOther: () => void;
}

export function ModelChoices({ provider, catalog, current, onOther }: ModelChoicesProps): ReactNode {
  const models = catalog?.models ?? [];
  // A typed id may be missing from the catalog; it then gets an entry of its own below, so the
  // choice stays visible.
  const isListed = models.some(({ id }) => id === current);
  // When `current` is absent it is undefined, which equals neither null nor an id, so no entry is
  // checked.
  const choice = (id: string | null, label: string): ReactNode => (
    <MenuItem
      key={id}
      radio
      checked={id === current}
      aria-current={id === current || undefined}
      onSelect={() => assistantActions.chooseModel(provider, id)}
    >
      {label}
    </MenuItem>
  );
  return (
    <>
      {choice(null, "CLI default")}
      {catalog === null && <MenuNote>Loading the models…</MenuNote>}
      {models.map(({ id, label }) => choice(id, label))}
      {typeof current === "string" && !isListed && choice(current, current)}
      <MenuItem onSelect={onOther}>Other model…</MenuItem>
    </>
  );
}
