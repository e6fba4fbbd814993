import type { ComponentType } from "react";

import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { extensionRegistry } from "#view/extensions/extension-registry.ts";

/** What a module adds to rows of the Items panel, such as a button or a slider. */
export interface ItemRowPart {
  readonly id: string;
  readonly order: number;
  /** Before the row's buttons, or on a line of its own. */
  readonly place: "beside" | "below";
  /** Is drawn for every row, and draws nothing for those that aren't its business. */
  readonly component: ComponentType<{ readonly item: SelectionItem; readonly name: string }>;
}

const parts = extensionRegistry<ItemRowPart>("Item row part");

export const registerItemRowPart = parts.register;

export const itemRowParts = (place: ItemRowPart["place"]): readonly ItemRowPart[] =>
  parts.all().filter((part) => part.place === place);
