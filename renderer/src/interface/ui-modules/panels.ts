import type { ComponentType } from "react";

import type { DocumentState } from "#store/document/document-state.ts";
import { extensionRegistry } from "#view/extensions/extension-registry.ts";

export interface PanelSpec {
  readonly id: string;
  /** In the dock, anywhere over the view, or among the messages above the bottom row. */
  readonly slot: "rightStack" | "overlay" | "notices";
  readonly order: number;
  /** Always, without it. */
  readonly isOpen?: (state: DocumentState) => boolean;
  /** Subscribes to what it shows: handing it the whole state would render it with every move of the pointer. */
  readonly component: ComponentType;
}

const panels = extensionRegistry<PanelSpec>("Panel");

export const registerPanel = panels.register;

export const hasPanel = (id: string): boolean => panels.all().some((panel) => panel.id === id);

export const panelsInSlot = (slot: PanelSpec["slot"]): readonly PanelSpec[] =>
  panels.all().filter((panel) => panel.slot === slot);
