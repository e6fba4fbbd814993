import { memo, type ReactNode } from "react";

import { panelsInSlot, type PanelSpec } from "#interface/ui-modules/panels.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

/** The open panels of a slot. They render by their own subscriptions, never because the layout did. */
export const ModulePanels = memo(function ModulePanels({ slot }: Pick<PanelSpec, "slot">): ReactNode {
  return panelsInSlot(slot).map((panel) => <PanelWhileOpen key={panel.id} panel={panel} />);
});

function PanelWhileOpen({ panel: { isOpen, component: Panel } }: { readonly panel: PanelSpec }): ReactNode {
  return useSelected(documentStore, (state) => isOpen?.(state) ?? true) && <Panel />;
}
